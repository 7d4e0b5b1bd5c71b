/*
 * Turns a variant into a text such as "int 4" or "real 0.025000", so that tests can compare kind
 * and content at once.
 */
#pragma once

#include "any.h"

#include <string>

// Kind and content of a value, for a table of results.
inline std::string Shown(const any& value)
{
    // Kinds without a case are read as text through bstrVal, so another kind needs its own case.
    switch (value->vt) {
    case VT_EMPTY:
        return "empty";
    case VT_NULL:
        return "null";
    case VT_I2:
        return "short " + std::to_string(value->iVal);
    case VT_I4:
        return "int " + std::to_string(value->lVal);
    case VT_R8:
        return std::string("real ") + QarUnicodeString::BuildFromNum(value->dblVal, "%lf").CastToCharPtr();
    case VT_BOOL:
        return value->boolVal == VARIANT_TRUE ? "true" : "false";
    case VT_DISPATCH:
        return "object";
    default:
        return std::string("text ") + QarUnicodeString(QarUnitsOf(value->bstrVal)).CastToCharPtr();
    }
}
