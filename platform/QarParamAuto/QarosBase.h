#pragma once

#include "QarBaseDispatch.h"

QAR_INTERFACE(QarosBase, QarBaseDispatch);

// What scripts find in most objects. A text or object that is handed out belongs to the caller, and is null after a
// failure. After DISP_E_EXCEPTION, QarError::QarGetLastError tells why.
class QarosBase : public virtual QarBaseDispatch
{
    QAR_INTERFACE_CLASS(QarosBase)

    virtual HRESULT get_Application(QarBaseDispatch*& application) = 0;
    // The next object above that scripts can reach.
    virtual HRESULT get_Parent(QarBaseDispatch*& parent) = 0;
    // As the user sees it.
    virtual HRESULT get_Name(BSTR& name) = 0;
    virtual HRESULT put_Name(BSTR name) = 0;
    virtual HRESULT GetItem(BSTR name, QarBaseDispatch*& item) = 0;
};
