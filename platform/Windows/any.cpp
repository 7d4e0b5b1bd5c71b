#include "any.h"

any::any(QarBaseDispatch* object) : value_{VT_DISPATCH, {.pdispVal = object}}
{
    if (object) object->AddRef();
}

any::any(const VARIANT& value) : value_(value)
{
    if (value.vt == VT_BSTR) value_.bstrVal = SysAllocStringLen(value.bstrVal, SysStringLen(value.bstrVal));
    if (value.vt == VT_DISPATCH && value.pdispVal) value.pdispVal->AddRef();
}

any any::Null()
{
    any null;
    null.value_.vt = VT_NULL;
    return null;
}

void BuildAnyFromVariant(any& to, const VARIANT& from) { to = any(from); }

void ConvertAnyToVariant(const any& from, VARIANT& to) { to = any(from).Detach(); }
