#pragma once

#include "QarBaseDispatch.h"

QAR_INTERFACE(QarosCollection, QarBaseDispatch);

// Several objects, as scripts see them. What is handed out belongs to the caller, as in QarosBase.
class QarosCollection : public virtual QarBaseDispatch
{
    QAR_INTERFACE_CLASS(QarosCollection)

    virtual HRESULT get_Application(QarBaseDispatch*& application) = 0;
    virtual HRESULT get_Parent(QarBaseDispatch*& parent) = 0;
    virtual HRESULT GetItem(BSTR name, QarBaseDispatch*& item) = 0;
    virtual HRESULT get_Name(BSTR& name) = 0;
    virtual HRESULT get_Count(int& count) = 0;
    // What "For Each" goes through: an IEnumVARIANT.
    virtual HRESULT get__NewEnum(IUnknown*& items) = 0;
};
