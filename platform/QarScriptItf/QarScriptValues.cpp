/*
 * Turns script values into numbers, truth values and texts, and makes script values from results.
 * The conversions share one template, which explains a failed conversion by a script error.
 * Numbers that leave a calculation are checked apart from that, for being finite or for fitting an
 * int.
 */
#include "QarScriptValues.h"

#include "QarScriptError.h"
#include "QarScriptMeasure.h"

#include <cmath>
#include <limits>

template <class Type, class... Flags>
static Type Read(const any& value, const char* needed, Flags... flags)
{
    Type read{};
    const HRESULT status = ReadVariant(*value, read, flags...);
    if (status == DISP_E_TYPEMISMATCH) {
        const auto measure = std::is_same_v<Type, bool> ? std::nullopt : QarScriptMeasure::Read(value);
        const QarUnicodeString shown = QarScriptError::ShowArguments({&value, 1});
        // The special explanations are tried before the general one: a text that begins with &H
        // gets the advice to use Val, then comes a measure with its unit.
        const bool isHexadecimal = shown.Units().starts_with(u"\"&H");
        if (isHexadecimal) QarScriptError::Fail("ForeignWord", {QarScriptToText(value), "Val(" + shown + ")"});
        if (measure) measure->FailAsNumber(QarScriptError::ShowArguments({&value, 1}), false);
        QarScriptError::FailValue(value, needed);
    }
    if (FAILED(status)) QarScriptError::FailMember("Value", status); // that of an object
    return read;
}

any QarScriptValueOf(const any& value) { return Read<any>(value, "APlainValue"); }
int QarScriptToInteger(const any& value) { return Read<int>(value, "ANumber"); }
double QarScriptToReal(const any& value) { return Read<double>(value, "ANumber"); }
bool QarScriptIsTrue(const any& value) { return Read<bool>(value, "ATruthValue"); }
QarUnicodeString QarScriptToText(const any& value)
{
    return Read<QarUnicodeString>(value, "AText", VARIANT_ALPHABOOL | VARIANT_SHORTREAL);
}
any QarScriptTextOf(std::u16string_view units)
{
    return any::Own({VT_BSTR, {.bstrVal = SysAllocStringLen(units.data(), static_cast<unsigned>(units.size()))}});
}
QarUnicodeString QarScriptLiteral(double number) { return Read<QarUnicodeString>(number, "AText"); }

QarScriptUnits::QarScriptUnits(const any& value)
{
    if (value->vt != VT_BSTR) text_ = QarScriptToText(value);
    // A text is viewed where it lies, so the value has to outlive this object.
    units_ = value->vt == VT_BSTR ? QarUnitsOf(value->bstrVal) : text_.Units();
}

any QarScriptReal(double value)
{
    if (std::isnan(value)) QarScriptError::Fail("TypeMismatch");
    if (std::isinf(value)) QarScriptError::Fail("Overflow");
    // -0.0 equals 0 too, and so loses its sign.
    return value == 0 ? 0.0 : value;
}

any QarScriptNumber(double value)
{
    using Limits = std::numeric_limits<int>;
    // 3.0 becomes the integer 3, while 2.5 and 2147483648 stay real. The range is checked before
    // the cast, which is undefined outside it.
    const bool isInteger = value == std::trunc(value) && value >= Limits::min() && value <= Limits::max();
    return isInteger ? any(static_cast<int>(value)) : any(value);
}
