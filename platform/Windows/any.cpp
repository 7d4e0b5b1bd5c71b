/*
 * Gives an any a text or reference of its own, so that each one frees only what it owns.
 */
#include "any.h"

any::any(QarBaseDispatch* object) : value_{VT_DISPATCH, {.pdispVal = object}}
{
    if (object) object->AddRef();
}

void any::Copy()
{
    // Called only for types that own memory, so what isn't a text has its pointer in pdispVal.
    if (value_.vt == VT_BSTR)
        value_.bstrVal = SysAllocStringLen(value_.bstrVal, SysStringLen(value_.bstrVal));
    else if (value_.pdispVal)
        value_.pdispVal->AddRef();
}

any any::Null()
{
    any null;
    null.value_.vt = VT_NULL;
    return null;
}

void BuildAnyFromVariant(any& to, const VARIANT& from) { to = any(from); }

void ConvertAnyToVariant(const any& from, VARIANT& to) { to = any(from).Detach(); }
