#pragma once

#include "QarBaseDispatch.h"
#include "QarKnowledgeInterfaces.h"

// A script with its entry point and the names of its arguments. Answering it makes a feature a VB script.
class QarIJuxVBScript : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxVBScript)

    virtual HRESULT Run(int unused) = 0;
    // The statements and the closing "End Sub".
    virtual HRESULT GetScriptText(QarUnicodeString& text) = 0;
    virtual HRESULT SetScriptText(const QarUnicodeString& text) = 0;
    // With its heading.
    virtual HRESULT GetCompleteScriptText(QarUnicodeString& text) = 0;
    virtual HRESULT GetEntryPoint(QarUnicodeString& name) = 0;
    virtual HRESULT SetEntryPoint(const QarUnicodeString& name) = 0;
    virtual HRESULT GetArgumentsString(QarUnicodeString& arguments) = 0;
    virtual HRESULT SetArgumentsString(const QarUnicodeString& arguments) = 0;
    // A new array, which the caller clears and frees.
    virtual HRESULT GetParameters(VARIANT*& values, int& count) = 0;
    // Copies them.
    virtual HRESULT SetParameters(VARIANT* values, int count) = 0;
    // With one reference; E_FAIL and null after a good run.
    virtual HRESULT GetErrorInfo(QarIJuxVBScriptError*& error) = 0;
    virtual const char* GetScriptStartNotification() const = 0;
    virtual const char* GetScriptStopNotification() const = 0;
    virtual const char* GetScriptErrorNotification() const = 0;
    virtual HRESULT RegisterObject(QarBaseDispatch* object, QarUnicodeString& name) = 0;
    virtual HRESULT UnregisterObject(QarBaseDispatch* object) = 0;
    virtual HRESULT GetRegisteredObjects(QarBaseDispatch**& objects, QarUnicodeString*& names, unsigned int& count) = 0;
};
