/*
 * Converts automation values between numbers, Booleans, texts and objects. Numeric targets are
 * read as a double first, which parses texts and asks objects for their value, and integers are
 * then rounded from it. VariantChangeType picks the reader by the target type and collects the
 * result in an any, so the target is replaced only after a success.
 */
#include "Variant.h"

#include "QarBaseDispatch.h"
#include "QarBlanks.h"
#include "QarIsUtf8.h"
#include "QarUnicodeString.h"
#include "any.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace
{
// Also what is no valid text, such as a path with other bytes.
QarUnicodeString TextOf(BSTR text) { return QarUnicodeString(QarUnitsOf(text)); }

// Resolves the object down to a plain value first, then calls the reader for that. The second call
// can't meet an object again, since reading into an any fails when an object is left.
template <class Type, class... Flags>
HRESULT ReadObject(const VARIANT& object, Type& value, Flags... flags)
{
    any held;
    const HRESULT status = ReadVariant(object, held);
    return FAILED(status) ? status : ReadVariant(*held, value, flags...);
}

HRESULT ReadNumber(const QarUnicodeString& text, double& value)
{
    const QarUnicodeString trimmed = QarTrimmed(text);
    std::string_view digits = QarBytesOf(trimmed);
    // std::from_chars takes no leading plus, so "+5" loses it. "+-5" keeps it and fails, instead
    // of being read as -5.
    if (digits.size() > 1 && digits[0] == '+' && digits[1] != '-') digits.remove_prefix(1);

    double number = 0;
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), number);
    // The whole text has to be a number: "12abc" stops early, and an empty text is an invalid
    // argument.
    if (end != digits.end() || error == std::errc::invalid_argument) return DISP_E_TYPEMISMATCH;
    if (error == std::errc::result_out_of_range) return DISP_E_OVERFLOW;
    if (!std::isfinite(number)) return DISP_E_TYPEMISMATCH; // the words "inf" and "nan"
    value = number;
    return S_OK;
}

// Without a precision, std::to_chars gives the shortest text that reads back as the same double.
// With VARIANT_SHORTREAL, 0.1 + 0.2 first gives "0.30000000000000004"; rounded to 15 digits and
// read back it is 0.3, and the inner call, without flags, shows "0.3".
QarUnicodeString NumberText(double number, unsigned short flags)
{
    constexpr int most = 15;
    const double size = std::abs(number);
    // Fixed notation outside these bounds could outgrow the buffer: 1e300 has 301 digits.
    const bool isShownInFull = size == 0 || (size >= 1e-5 && size < 1e15);
    char digits[32];
    const auto end = std::to_chars(digits, std::end(digits), number + 0.0, // zero without sign
                                   isShownInFull ? std::chars_format::fixed : std::chars_format::scientific);
    // A text of at most 15 characters can't have more than 15 digits, and whole numbers keep all
    // of theirs.
    const bool mayHaveRemains = end.ptr - digits > most && std::trunc(number) != number;
    if (!(flags & VARIANT_SHORTREAL) || !mayHaveRemains) return QarUnicodeString(std::string_view(digits, end.ptr));
    const auto rounded = std::to_chars(digits, std::end(digits), number, std::chars_format::scientific, most - 1);
    std::from_chars(digits, rounded.ptr, number);
    return NumberText(number, 0);
}

template <class Integer>
HRESULT ReadInteger(const VARIANT& from, Integer& value)
{
    double number = 0;
    if (const HRESULT status = ReadVariant(from, number); FAILED(status)) return status;
    // By default halves go to the even neighbour: 2.5 gives 2, and 3.5 gives 4.
    const double nearest = std::nearbyint(number);
    using Limits = std::numeric_limits<Integer>;
    // Put as a negation so that NaN, which fails every comparison, is refused, too. The cast below
    // is undefined for what doesn't fit, such as 40000 for a short.
    if (!(nearest >= Limits::min() && nearest <= Limits::max())) return DISP_E_OVERFLOW;
    value = static_cast<Integer>(nearest);
    // 2.9999999999999996 counts as a whole 3, while 2.5 gives 2 with DISP_S_ROUNDED.
    const bool isWhole =
        std::abs(number - nearest) <= 1e-12 * std::max(1.0, std::abs(number)); // but for its last digits
    return isWhole ? S_OK : DISP_S_ROUNDED;
}

template <class Type, class... Flags>
HRESULT Convert(const VARIANT& from, any& to, Flags... flags)
{
    Type value{};
    const HRESULT status = ReadVariant(from, value, flags...);
    if (SUCCEEDED(status)) to = value;
    return status;
}

HRESULT ConvertTo(VARTYPE type, const VARIANT& from, unsigned short flags, any& to)
{
    // Has to come before the switch: types without a case, such as VT_NULL, can only be copied,
    // and an object stays an object instead of giving its "Value".
    if (type == from.vt) {
        to = any(from);
        return S_OK;
    }
    switch (type) {
    case VT_I2:
        return Convert<short>(from, to);
    case VT_I4:
        return Convert<int>(from, to);
    case VT_R8:
        return Convert<double>(from, to);
    case VT_BOOL:
        return Convert<bool>(from, to);
    case VT_BSTR:
        return Convert<QarUnicodeString>(from, to, flags);
    default:
        return DISP_E_TYPEMISMATCH;
    }
}
} // namespace

HRESULT VariantClear(VARIANT* value)
{
    const VARIANT old = *value;
    // Emptied before anything is released: should Release lead back to this value, there is
    // nothing left to free twice.
    VariantInit(value);
    if (old.vt == VT_BSTR) SysFreeString(old.bstrVal);
    if ((old.vt == VT_DISPATCH || old.vt == VT_ARRAY) && old.pdispVal) old.pdispVal->Release();
    return S_OK;
}

HRESULT VariantChangeType(VARIANT* to, const VARIANT* from, unsigned short flags, VARTYPE type)
{
    any converted;
    const HRESULT status = ConvertTo(type, *from, flags, converted);
    if (FAILED(status)) return status;
    // Clearing earlier would free the text still to be read when `to` is `from`. The old type is
    // looked at here, so `to` must have been initialized.
    VariantClear(to);
    *to = converted.Detach();
    return S_OK;
}

VARIANT BuildVariant(int index) { return any(index).Detach(); }

HRESULT ReadVariant(const VARIANT& from, short& value) { return ReadInteger(from, value); }
HRESULT ReadVariant(const VARIANT& from, int& value) { return ReadInteger(from, value); }

HRESULT ReadVariant(const VARIANT& from, double& value)
{
    switch (from.vt) {
    case VT_EMPTY:
        value = 0;
        return S_OK;
    case VT_I2:
        value = from.iVal;
        return S_OK;
    case VT_I4:
        value = from.lVal;
        return S_OK;
    case VT_R8:
        value = from.dblVal;
        return S_OK;
    case VT_BOOL:
        // True counts as -1, whatever nonzero number boolVal holds.
        value = from.boolVal ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    case VT_BSTR:
        return ReadNumber(TextOf(from.bstrVal), value);
    case VT_DISPATCH:
        return ReadObject(from, value);
    default:
        return DISP_E_TYPEMISMATCH;
    }
}

HRESULT ReadVariant(const VARIANT& from, bool& value)
{
    // Objects go first, so that one whose "Value" is the text "True" comes back here with that
    // text; the way over a double would refuse it.
    if (from.vt == VT_DISPATCH) return ReadObject(from, value);
    if (from.vt == VT_BSTR) {
        QarUnicodeString text = QarTrimmed(TextOf(from.bstrVal));
        text.ToLower();
        if (text == "true" || text == "false") {
            value = text == "true";
            return S_OK;
        }
    }
    double number = 0;
    const HRESULT status = ReadVariant(from, number);
    if (SUCCEEDED(status)) value = number != 0;
    return status;
}

HRESULT ReadVariant(const VARIANT& from, QarUnicodeString& value, unsigned short flags)
{
    switch (from.vt) {
    case VT_EMPTY:
        value = {};
        return S_OK;
    case VT_BSTR:
        value = TextOf(from.bstrVal);
        return S_OK;
    case VT_BOOL:
        if (flags & VARIANT_ALPHABOOL)
            value = from.boolVal ? "True" : "False";
        else
            value = from.boolVal ? "-1" : "0";
        return S_OK;
    case VT_DISPATCH:
        return ReadObject(from, value, flags);
    // All numeric types take the way over a double, and types that this can't read fail there.
    default: {
        double number = 0;
        const HRESULT status = ReadVariant(from, number);
        if (SUCCEEDED(status)) value = NumberText(number, flags);
        return status;
    }
    }
}

// The value of an object may be an object again, but not forever.
HRESULT ReadVariant(const VARIANT& from, any& value)
{
    // Never deleted, so it can still be used while static objects are destroyed at exit.
    static const auto& member = *new QarUnicodeString("Value");
    constexpr int deepest = 10;
    value = any(from);
    for (int i = 0; i < deepest && value->vt == VT_DISPATCH && value->pdispVal; ++i) {
        // Moved out, so that the object lives on during the call, which writes its answer to the
        // place where the object was.
        const any object = std::move(value);
        const HRESULT status = object->pdispVal->InvokeByName(member, DISPATCH_PROPERTYGET, nullptr, 0, value.Out());
        if (FAILED(status)) return status == DISP_E_MEMBERNOTFOUND ? DISP_E_TYPEMISMATCH : status;
    }
    // Still an object after ten steps, or a null one, which the loop doesn't enter.
    return value->vt == VT_DISPATCH ? DISP_E_TYPEMISMATCH : S_OK;
}
