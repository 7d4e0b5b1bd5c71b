/*
 * Reads and writes the texts of values, units and names. A text is tried as a plain number first,
 * then as a number with a unit, whose magnitude supplies the type. Names go through a small parser
 * that cuts a path at its backslashes and checks the segments; a name that it rejects, or that is
 * a reserved word, is put in back quotes. AsWritten builds on ValidPathname, which fills its
 * second argument only when it returns False.
 */
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebDecodeValue.h"
#include "QarZebMeasure.h"
#include "QarZebReadValue.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <string_view>

QarZeb::Boolean QarZebValueServices::IsNumerical(const QarUnicodeString& text, double& value)
{
    // The conversion works in place, so it gets a copy and the caller's text keeps its comma.
    QarUnicodeString english = text;
    ConvertFrenchDoubleToEnglish(english);
    QarIZebMagnitude_var magnitude;
    return QarZebContext::AtoR(english, value) || SUCCEEDED(QarZebDecodeValue(english, value, magnitude));
}

QarZeb::Boolean QarZebValueServices::TypeIsCompliant(const QarIZebType_var& type, const QarUnicodeString& text)
{
    // The empty text is settled before the type is used.
    return !text.GetLengthInChar() || type->IsaString() || QarZebReadValue(type, text).has_value();
}

QarIZebType_var QarZebValueServices::TypeOfValue(const QarUnicodeString& text)
{
    double value = 0;
    QarIZebMagnitude_var magnitude;
    // Goes first because a whole number such as "10" also reads as a real.
    if (QarZebReadValue(QarParmDictionary::IntegerType, text)) return QarParmDictionary::IntegerType;
    if (QarZebContext::Convert(text, value)) return QarParmDictionary::RealType;
    if (SUCCEEDED(QarZebDecodeValue(text, value, magnitude))) return magnitude;
    return QarParmDictionary::StringType;
}

// A value with a unit of its own is none then: "0.5m" and "m" aren't 0.5mm.
QarUnicodeString QarZebValueServices::AddUnitExtension(const QarUnicodeString& value, const QarUnicodeString& unit)
{
    if (!value.GetLengthInChar() || !unit.GetLengthInChar()) return value;
    const auto measure = QarZebMeasure::Read(value);
    return measure && measure->symbol.GetLengthInChar() ? value + " " + unit : value + unit;
}

QarUnicodeString QarZebValueServices::ExtractUnitExtension(QarUnicodeString& text, QarZeb::Boolean takeOut)
{
    const QarUnicodeString trimmed = QarTrimmedBehind(text);
    const int last = trimmed.GetLengthInChar() - 1;
    const int open = trimmed.SearchSubString("(", last, 2);
    if (open < 0 || trimmed[last] != ')') return {};
    // For "Length (mm)" last is 10 and open is 7, so SubString(8, 2) gives "mm". With takeOut the
    // text keeps its first 7 characters, "Length ".
    if (!takeOut) return trimmed.SubString(open + 1, last - open - 1);
    text = trimmed.SubString(0, open);
    return trimmed.SubString(open, -1);
}

void QarZebValueServices::ConvertFrenchDoubleToEnglish(QarUnicodeString& text) { text.ReplaceSubString(",", "."); }

QarUnicodeString QarZebValueServices::SuppressBackQuote(const QarUnicodeString& text)
{
    return text.Strip(4, QarZeb::encadreKanji_);
}

void QarZebValueServices::RemoveBackQuotes(QarUnicodeString& text) { text = SuppressBackQuote(text); }

namespace
{
constexpr std::string_view reservedWords[] = {"and", "else", "false", "for",  "if",   "inside",
                                              "let", "or",   "set",   "then", "true", "while"};

std::size_t CountDigits(std::string_view text)
{
    return std::find_if_not(text.begin(), text.end(), QarIsDigit) - text.begin();
}

// A letter, then letters, digits and "_", then numbers behind points: Item_a.1.2
bool IsSegment(std::string_view text)
{
    // "Item_a.1.2" loses "Item_a", then ".1", then ".2", and passes. "Item." fails for want of
    // digits, "Item.1a" because "a" stands where only a point may follow.
    if (text.empty() || !QarIsLetter(text.front())) return false;
    text.remove_prefix(std::find_if_not(text.begin(), text.end(), QarIsOfName) - text.begin());
    while (!text.empty()) {
        if (text.front() != '.') return false;
        const std::size_t digits = CountDigits(text.substr(1));
        if (digits == 0) return false;
        text.remove_prefix(1 + digits);
    }
    return true;
}

// Segments between backslashes; the first one of several can be a number.
bool IsPath(std::string_view text)
{
    for (bool isFirst = true;; isFirst = false) {
        const std::size_t end = text.find('\\');
        const bool isLast = end == std::string_view::npos;
        const std::string_view segment = text.substr(0, end);
        // "12\Item" passes this way, but "12" alone doesn't, since its first segment is also the
        // last.
        const bool isNumber = isFirst && !isLast && !segment.empty() && CountDigits(segment) == segment.size();
        if (!isNumber && !IsSegment(segment)) return false;
        if (isLast) return true;
        // After a backslash at the end an empty segment remains, which IsSegment rejects.
        text.remove_prefix(end + 1);
    }
}

// Takes a copy to lower it, so "If" and "IF" are reserved as well.
bool IsReserved(QarUnicodeString name)
{
    name.ToLower();
    return std::ranges::find(reservedWords, std::string_view(name.CastToCharPtr())) != std::end(reservedWords);
}
} // namespace

QarZeb::Boolean QarZebValueServices::ValidPathname(const QarUnicodeString& name, QarUnicodeString& corrected)
{
    // An empty name passes as it is and gets no quotes.
    if (!name.GetLengthInChar() || (IsPath(name.CastToCharPtr()) && !IsReserved(name))) return QarZeb::True;
    const char quote[] = {QarZeb::encadreKanji_, 0};
    corrected = quote + SuppressBackQuote(name) + quote;
    return QarZeb::False;
}

QarUnicodeString QarZebValueServices::AsWritten(const QarUnicodeString& name)
{
    QarUnicodeString quoted;
    return ValidPathname(name, quoted) ? name : quoted;
}
