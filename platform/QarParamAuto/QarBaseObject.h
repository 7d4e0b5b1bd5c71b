#pragma once

#include "QarosBase.h"

// Base of the extensions through which scripts see features.
class QarBaseObject : public virtual QarosBase
{
    QAR_CLASS(QarBaseObject, QarBaseUnknown)
  public:
    HRESULT get_Application(QarBaseDispatch*& application) override;
    HRESULT get_Parent(QarBaseDispatch*& parent) override;
    HRESULT get_Name(BSTR& name) override;
    HRESULT put_Name(BSTR name) override;
    HRESULT GetItem(BSTR name, QarBaseDispatch*& item) override;
};
