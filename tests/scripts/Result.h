#pragma once

#include "QarBaseDispatch.h"
#include "any.h"

// What scripts of the tests set: an object with a value, which is its default member.
class Result : public QarBaseDispatch
{
    QAR_CLASS(Result, QarBaseUnknown, QarBaseDispatch)
  public:
    HRESULT InvokeByName(const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
                         VARIANT* result) override
    {
        QarUnicodeString member = name;
        member.ToLower();
        if (member != "value") return DISP_E_MEMBERNOTFOUND;
        const bool isPut = kind & DISPATCH_PROPERTYPUT;
        if (count != (isPut ? 1 : 0)) return DISP_E_BADPARAMCOUNT;
        if (isPut && arguments[0].vt == VT_DISPATCH) return DISP_E_TYPEMISMATCH; // perhaps this very object
        if (isPut)
            value = any(arguments[0]);
        else if (result)
            ConvertAnyToVariant(value, *result);
        return S_OK;
    }

    any value;
};
