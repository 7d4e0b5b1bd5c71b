#pragma once

#include "QarosBase.h"

QAR_INTERFACE(QarosParameter, QarosBase);

// A parameter as scripts see it. Numbers are in storage units; an unset one is VT_EMPTY.
class QarosParameter : public virtual QarosBase
{
    QAR_INTERFACE_CLASS(QarosParameter)

    virtual HRESULT get_Value(VARIANT& value) = 0;
    // A text may carry a unit.
    virtual HRESULT put_Value(const VARIANT& value) = 0;
    // As a user types it.
    virtual HRESULT Valuate(BSTR text) = 0;
    virtual HRESULT Rename(BSTR name) = 0;
    virtual HRESULT put_Comment(BSTR comment) = 0;
    virtual HRESULT get_Hidden(short& hidden) = 0;
    virtual HRESULT put_Hidden(short hidden) = 0;
};
using QarIAParameter = QarosParameter;
using QarIAParameter_var = QarosParameter_var;
