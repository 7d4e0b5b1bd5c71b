/*
 * Reads the text by the first kind that fits the type: magnitude, enumeration, Boolean, integer,
 * then real. A magnitude or enumeration that can't read the text ends the matter, so no later rule
 * gets a try.
 */
#include "QarZebReadValue.h"

#include "QarIEnumere.h"
#include "QarIZebMagnitude.h"
#include "QarZebContext.h"

#include <limits>
#include <string_view>

static std::optional<double> ReadBoolean(QarUnicodeString text)
{
    text.ToLower();
    if (text == "true") return 1;
    if (text == "false") return 0;
    return std::nullopt;
}

// "10.0" is a real, as is what doesn't fit an int.
static std::optional<double> ReadInteger(const QarUnicodeString& text)
{
    double value = 0;
    // Convert gives a double, which no longer shows how the number was written. So the text itself
    // is searched: "1e3" is refused although its value is whole.
    const bool isWhole = std::string_view(text.CastToCharPtr()).find_first_of(".eE") == std::string_view::npos;
    if (!isWhole || !QarZebContext::Convert(text, value)) return std::nullopt;
    using Limits = std::numeric_limits<int>;
    // "3000000000" converts well as a double but lies above 2147483647, so it gives nothing
    // instead of overflowing later.
    return value >= Limits::min() && value <= Limits::max() ? std::optional(value) : std::nullopt;
}

std::optional<double> QarZebReadValue(const QarIZebType_var& type, const QarUnicodeString& text)
{
    double value = 0;
    if (const QarIZebMagnitude_var magnitude = type)
        return magnitude->ReadText(text, value) ? std::optional(value) : std::nullopt;
    if (const QarIEnumere_var enumeration = type) {
        const int number = enumeration->GetNumber(text);
        // Number 0 counts as a text that the enumeration doesn't know, so this branch never gives
        // 0 as a value.
        return number ? std::optional<double>(number) : std::nullopt;
    }
    if (type->IsaBoolean()) return ReadBoolean(text);
    if (type->IsaInteger()) return ReadInteger(text);
    if (type->IsaReal() && QarZebContext::Convert(text, value)) return value;
    return std::nullopt;
}
