#pragma once

#include "QarIJuxVBScript.h"
#include "QarIJuxVBScriptError.h"
#include "any.h"

#include <vector>

// Runs one piece of script text as a subroutine:
//
//     QarJuxVBScript script;
//     script.SetScriptText("p = 3\nEnd Sub");
//     script.SetEntryPoint("MySub");
//     script.SetArgumentsString("p");
//     FillArguments(&script, 1, &texts, &objects);
//     script.Run(0);
//
// It doesn't run twice at the same time. The last failure stays until a run ends well.
class QarJuxVBScript : public virtual QarIJuxVBScript
{
    QAR_CLASS(QarJuxVBScript, QarBaseUnknown, QarIJuxVBScript)
  public:
    QarJuxVBScript();

    HRESULT Run(int unused) override;
    HRESULT GetScriptText(QarUnicodeString& text) override;
    HRESULT SetScriptText(const QarUnicodeString& text) override;
    HRESULT GetCompleteScriptText(QarUnicodeString& text) override;
    HRESULT GetEntryPoint(QarUnicodeString& name) override;
    HRESULT SetEntryPoint(const QarUnicodeString& name) override;
    HRESULT GetArgumentsString(QarUnicodeString& arguments) override;
    HRESULT SetArgumentsString(const QarUnicodeString& arguments) override;
    HRESULT GetParameters(VARIANT*& values, int& count) override;
    HRESULT SetParameters(VARIANT* values, int count) override;
    // `awaited`: those, from 0, that are variables of the calling text.
    void SetArguments(std::vector<any> arguments, std::vector<int> awaited = {})
    {
        parameters_ = std::move(arguments);
        awaited_ = std::move(awaited);
    }
    HRESULT GetErrorInfo(QarIJuxVBScriptError*& error) override;
    const QarIJuxVBScriptError_var& LastError() const { return error_; }
    const char* GetScriptStartNotification() const override;
    const char* GetScriptStopNotification() const override;
    const char* GetScriptErrorNotification() const override;
    HRESULT RegisterObject(QarBaseDispatch*, QarUnicodeString&) override { return E_NOTIMPL; }
    HRESULT UnregisterObject(QarBaseDispatch*) override { return E_NOTIMPL; }
    HRESULT GetRegisteredObjects(QarBaseDispatch**&, QarUnicodeString*&, unsigned int&) override { return E_NOTIMPL; }

  protected:
    bool IsRunning() const { return isRunning_; }

  private:
    QarIJuxVBScriptError_var error_;
    QarUnicodeString text_, entryPoint_, arguments_;
    const QarUnicodeString uniqueName_;
    std::vector<any> parameters_;
    std::vector<int> awaited_;
    bool isRunning_ = false;
};
