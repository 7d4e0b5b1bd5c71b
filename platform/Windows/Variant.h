#pragma once

#include "Bstr.h"
#include "QarStatus.h"

class QarBaseDispatch;
class QarUnicodeString;

// A value as it crosses automation calls. Its functions tell who owns the text or object; `any` is the guard for it.
using VARTYPE = unsigned short;
inline constexpr VARTYPE VT_EMPTY = 0, VT_NULL = 1; // nothing; an argument that isn't given
inline constexpr VARTYPE VT_I2 = 2, VT_I4 = 3, VT_R8 = 5, VT_BSTR = 8, VT_DISPATCH = 9, VT_BOOL = 11;
inline constexpr VARTYPE VT_ARRAY = 10; // of a script (QarScriptArray), which hands it to no object

struct VARIANT {
    VARTYPE vt;
    union {
        short iVal;
        int lVal;
        double dblVal;
        BSTR bstrVal;
        QarBaseDispatch* pdispVal; // null is "no object"
        short boolVal;
    };
};
inline constexpr short VARIANT_TRUE = -1, VARIANT_FALSE = 0;

inline constexpr HRESULT DISP_E_TYPEMISMATCH = static_cast<HRESULT>(0x80020005u);
inline constexpr HRESULT DISP_E_OVERFLOW = static_cast<HRESULT>(0x8002000Au);
// A success: where an integer is needed, the nearest one was taken.
inline constexpr HRESULT DISP_S_ROUNDED = 0x00020001;

// Makes it empty without looking at the old content.
inline void VariantInit(VARIANT* value) { *value = {VT_EMPTY, {}}; }
HRESULT VariantClear(VARIANT* value);
// How values become texts: Booleans as "True" and "False" instead of "-1" and "0"; reals with 15 digits, since further
// ones behind the point are remains of a calculation.
inline constexpr unsigned short VARIANT_ALPHABOOL = 2, VARIANT_SHORTREAL = 0x100;
// `to` may be `from`, and stays as it was after a failure.
HRESULT VariantChangeType(VARIANT* to, const VARIANT* from, unsigned short flags, VARTYPE type);
// Argument for a collection; the caller clears it.
VARIANT BuildVariant(int index);

// The value as that type, by the same conversions. An object counts as its "Value".
HRESULT ReadVariant(const VARIANT& from, short& value);
HRESULT ReadVariant(const VARIANT& from, int& value);
HRESULT ReadVariant(const VARIANT& from, double& value);
HRESULT ReadVariant(const VARIANT& from, bool& value);
HRESULT ReadVariant(const VARIANT& from, QarUnicodeString& value, unsigned short flags = 0);
