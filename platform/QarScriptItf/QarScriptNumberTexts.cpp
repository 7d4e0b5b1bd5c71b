/*
 * Offers the functions that turn numbers into texts and back, in a table with the least and most
 * arguments of each. They first replace objects by their values or convert them, and leave the
 * digits of a format to QarScriptNumberFormat.
 */
#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptMeasure.h"
#include "QarScriptNumberFormat.h"
#include "QarScriptValues.h"

#include <charconv>

// Functions that write numbers as texts, or find one in a text.
namespace
{
using Arguments = std::span<const any>;
using Text = QarUnicodeString;

any Hex(Arguments a)
{
    Text digits = Text::BuildFromNum(QarScriptToInteger(a[0]), "%x");
    digits.ToUpper();
    return digits;
}

// With a blank in place of the sign "+".
any Str(Arguments a)
{
    const any value = QarScriptValueOf(a[0]);
    // Leaves before a number is read from it, so that a truth value gets no blank in front.
    if (value->vt == VT_BOOL) return QarScriptToText(value);
    const double number = QarScriptToReal(value);
    return (number < 0 ? "" : " ") + QarScriptToText(number);
}

// The number at the beginning of a text, 0 for none. Blanks between its digits don't count.
double NumberAtBegin(Text text)
{
    text = text.Strip(4, u' ');
    const std::string_view bytes(text.CastToCharPtr(), text.GetLengthInByte());
    if (bytes.starts_with("&H") || bytes.starts_with("&h")) {
        unsigned code = 0;
        std::from_chars(bytes.data() + 2, bytes.data() + bytes.size(), code, 16);
        // Codes of 32 bits with the highest one set are negative: &HFFFFFFFF is -1. Without
        // digits, or with more than 32 bits, from_chars leaves the 0.
        return static_cast<int>(code);
    }
    double number = 0;
    text.ConvertToNum("%le", number);
    return number;
}

any Val(Arguments a)
{
    const any value = QarScriptValueOf(a[0]);
    double number = 0;
    // Only a text that isn't a number as a whole goes on to the search at its beginning. Other
    // values are converted, and fail there if they can't be.
    const bool isOther = ReadVariant(*value, number) == DISP_E_TYPEMISMATCH && value->vt == VT_BSTR;
    if (!isOther) return QarScriptToReal(value);
    // Comes before NumberAtBegin, which would take the number and drop its unit.
    if (const auto measure = QarScriptMeasure::Read(value))
        measure->FailAsNumber(QarScriptError::ShowArguments({&value, 1}), false);
    return NumberAtBegin(QarScriptToText(value));
}

any Format(Arguments a)
{
    const any value = QarScriptValueOf(a[0]);
    const Text format = QarScriptIsGiven(a, 1) ? QarScriptToText(a[1]) : Text();
    double number = 0;
    // Texts that aren't numbers come back as they are, and their format isn't even read:
    // Format("abc", "0.00") is "abc".
    const bool isWord = value->vt == VT_BSTR && FAILED(ReadVariant(*value, number));
    if (!format.GetLengthInChar() || isWord) return QarScriptToText(value);
    return QarScriptNumberFormat::Read(format).Write(QarScriptToReal(value));
}

// The number, its decimals, and whether there are a 0 before the point, brackets for "-" and groups of digits.
any FormatNumber(Arguments a)
{
    constexpr int mostDecimals = 255;
    const int given = QarScriptOptional(a, 1, -1), decimals = given < 0 ? 2 : given;
    if (decimals > mostDecimals) QarScriptError::Fail("Overflow");
    constexpr int byDefault = -2;
    const auto isWanted = [&](std::size_t index, bool otherwise) {
        const int wanted = QarScriptOptional(a, index, byDefault);
        // An argument left out, or given as -2, takes the default; 0 means no, and others such as
        // -1 mean yes.
        return wanted == byDefault ? otherwise : wanted != 0;
    };
    // The truth value becomes 1 or 0 digits before the point: FormatNumber(0.5, 2, 0) is ".50".
    const Text text = QarScriptNumberFormat{.leastWhole = isWanted(2, true),
                                            .leastDecimals = decimals,
                                            .mostDecimals = decimals,
                                            .hasGroups = isWanted(4, true)}
                          .Write(QarScriptToReal(a[0]));
    // Goes by the sign that was written, so that a number that rounds to zero gets no brackets.
    return isWanted(3, false) && text[0] == u'-' ? "(" + text.SubString(1, -1) + ")" : text;
}

constexpr QarScriptBuiltin functions[] = {
    {"Hex", 1, 1, Hex},
    {"Str", 1, 1, Str},
    {"Val", 1, 1, Val},
    {"Format", 1, 2, Format},
    {"FormatNumber", 1, 5, FormatNumber},
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptNumberTexts() { return functions; }
