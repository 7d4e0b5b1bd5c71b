/*
 * Explains why a value isn't taken, and mends it where its meaning can be told. Both ways try a
 * decimal point for the comma before InOwnNotation, and that before QarZebFindMeantValue; the
 * first reading that is a number wins. QarZebFindSlip returns a message with values in the given
 * unit, whereas QarZebMendValue returns the value itself and stays empty where a comma or a clock
 * time can be read in two ways. When a type is given, clock times and speeds of rotation are tried
 * before the general notation, since they depend on it.
 */
#include "QarZebFindSlip.h"

#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarIZebMagnitude.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarPossibleValues.h"
#include "QarZebContext.h"
#include "QarZebDecodeValue.h"
#include "QarZebFindMeant.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebMKSUnit.h"
#include "QarZebMeasure.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebParmLimits.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

// Whatever isn't taken for a String counts, so a value with a known unit does, too.
static bool IsNumber(const QarUnicodeString& value)
{
    return QarZebValueServices::TypeOfValue(value) != QarParmDictionary::StringType;
}

// Whether three digits follow a sign that may separate thousands.
static bool SeparatesThousands(std::u16string_view text, std::size_t place)
{
    if (!QarIsBlank(text[place]) && std::u16string_view(u".,'’").find(text[place]) == text.npos) return false;
    const std::u16string_view behind = text.substr(place + 1);
    // Exactly three: "1,2500" isn't grouped, while "1,250.5" is, as its point ends the count.
    return std::ranges::find_if_not(behind, QarIsDigit) - behind.begin() == 3;
}

// Whether the first comma or point can be that of a fraction or of thousands, as in 1,250.
static bool MayHaveThousands(std::u16string_view value, char16_t sign)
{
    const std::size_t first = std::min(value.find_first_not_of(u" +-"), value.size()), place = value.find(sign, first);
    // At most three digits may stand before the sign, and no leading 0: "0,125" and "1250,125" can
    // only be fractions.
    const bool isBehindGroup = place != value.npos && place - first <= 3 && value[first] != u'0';
    return isBehindGroup && SeparatesThousands(value, place);
}

// A number as others write it: "−5", "1 000,5", "1.000.000" or "2·10⁵". Other texts may come back changed, too.
static QarUnicodeString InOwnNotation(const QarUnicodeString& value)
{
    std::u16string text(QarTrimmed(value.Units()));
    if (text.starts_with(u'−') || text.starts_with(u'–')) text[0] = u'-';
    if (text.starts_with(u'-') && text.size() > 1 && QarIsBlank(text[1])) text.erase(1, 1);
    std::size_t end = text.find_first_not_of(u"+-");
    while (end < text.size() && QarIsDigit(text[end])) ++end;
    // Only the sign right behind the first digits is taken for a separator. In "1 000,5" that is
    // the blank, so the comma is kept for the fraction.
    const char16_t separator = end < text.size() ? text[end] : u'\0';
    // Moves by four, a separator and its three digits: from 1 to 5 and 9 in "1.000.000".
    std::size_t rest = end;
    while (rest < text.size() && text[rest] == separator && SeparatesThousands(text, rest)) rest += 4;
    // Takes the separators out and gets the place behind them, where a decimal comma may stand: "1
    // 000,5" becomes "1000,5" and then "1000.5". A lone "1.250" becomes 1250, so whoever wants the
    // fraction has to try the value as it is first.
    const auto behind = text.begin() + rest,
               fraction = text.erase(std::remove(text.begin() + end, behind, separator), behind);
    if (fraction != text.end() && *fraction == u',') *fraction = u'.';
    // Comes after the comma has been replaced, for Read knows only the point: "2,1·10⁵" becomes
    // "2.1e5".
    if (const auto power = QarZebPowerOfTen::Read(text)) text.replace(0, power->length, power->own.Units());
    return QarUnicodeString(text);
}

static QarUnicodeString WithPoint(QarUnicodeString value)
{
    // Changes the text in place, which is why this function takes a copy.
    QarZebValueServices::ConvertFrenchDoubleToEnglish(value);
    return value;
}

// 9.525 for 0.375in in millimetres. Without a unit, the value as it is.
static QarUnicodeString InUnit(const QarUnicodeString& value, const QarIZebUnit_var& unit)
{
    double stored = 0;
    QarIZebMagnitude_var quantity;
    // `stored` is in the MKS unit, and the converted number comes back without a symbol. What
    // can't be decoded or has no quantity stays unchanged.
    const bool isQuantity = unit && SUCCEEDED(QarZebDecodeValue(value, stored, quantity)) && quantity;
    return isQuantity ? QarZebNumbersDisplay::Text(unit->ConvertFromMKS(stored)) : value;
}

QarUnicodeString QarZebFindSlip(const QarUnicodeString& value, const QarIZebUnit_var& unit)
{
    if (IsNumber(value)) return {};
    if (const QarUnicodeString withPoint = WithPoint(value); IsNumber(withPoint)) {
        QarUnicodeString withoutComma = value;
        withoutComma.ReplaceSubString(",", "");
        const QarUnicodeString meant = InUnit(withPoint, unit);
        // For "1,250" both readings are handed over, 1.250 and 1250. Otherwise the comma is a
        // decimal one; the last key is for a value that the conversion to `unit` has changed as
        // well.
        const char* key = MayHaveThousands(value.Units(), u',') ? "Comma"
                          : meant == withPoint                  ? "DecimalComma"
                                                                : "PlainValue";
        return QarGetNlsString("QarParamKernel", key, {meant, InUnit(withoutComma, unit)});
    }
    const QarUnicodeString own = InOwnNotation(value);
    if (IsNumber(own)) return QarGetNlsString("QarParamKernel", "PlainValue", {InUnit(own, unit)});
    if (const QarUnicodeString meant = QarZebFindMeantValue(own); meant.GetLengthInChar())
        return QarGetNlsString("QarParamKernel", "PlainValue", {InUnit(meant, unit)});
    const auto measure = QarZebMeasure::Read(own);
    if (!measure) return {};
    const QarUnicodeString& symbol = measure->symbol;
    // Signs and digits come before letters.
    const bool isWord = symbol[0] >= 'A' && symbol.Units().find_first_of(u" +-*/") == std::u16string_view::npos;
    return isWord || QarZebFindMeantUnit(symbol).GetLengthInChar() ? "; " + QarZebTellUnknownUnit(symbol) : "";
}

bool QarZebHasDecimalComma(const QarUnicodeString& value)
{
    const std::size_t comma = value.Units().find(u',');
    // A comma in the first place doesn't count, nor does that of "1,250", which may part
    // thousands. The last test asks whether the value can be explained at all.
    return comma && comma != std::u16string_view::npos && !MayHaveThousands(value.Units(), u',') &&
           QarZebFindSlip(value).GetLengthInChar();
}

QarUnicodeString QarZebWithoutThousands(const QarUnicodeString& value)
{
    if (!MayHaveThousands(value.Units(), u'.')) return {};
    const QarUnicodeString own = InOwnNotation(value);
    if (IsNumber(value)) return own;
    const auto measure = QarZebMeasure::Read(own);
    // A foreign unit keeps "1.250 µm" from being a number, so number and unit are mended apart, to
    // 1250micron. Without a unit that can be told, the result is empty.
    const QarUnicodeString unit = measure ? QarZebFindMeantUnit(measure->symbol) : "";
    return unit.GetLengthInChar() ? QarZebNumbersDisplay::Text(measure->number) + unit : "";
}

QarUnicodeString QarZebTellUnknownUnit(const QarUnicodeString& symbol)
{
    // The typed form is asked because a number stands before the symbol, so "l" gives L here.
    const QarUnicodeString meant = QarZebFindTypedUnit(symbol);
    return QarGetNlsString("QarParamKernel", meant.GetLengthInChar() ? "ForeignUnit" : "MissingUnit", {symbol, meant});
}

// Durations

namespace
{
// "00:15:00", a time of day that spreadsheet programs make of "0:15", or that itself.
struct ClockTime {
    // Hours, minutes and seconds. Without the seconds, `first` and `second` may also be minutes
    // and seconds.
    int first = 0, second = 0, seconds = 0;
    bool hasSeconds = false;

    static std::optional<ClockTime> Read(const QarUnicodeString& text);
    QarUnicodeString InOwnNotation() const;
};
} // namespace

std::optional<ClockTime> ClockTime::Read(const QarUnicodeString& text)
{
    // Keeps out the blanks and signs that `%d` would accept, as in "-1:30".
    if (text.Units().find_first_not_of(u"0123456789:") != std::u16string_view::npos) return {};
    ClockTime time;
    int end = 0;
    // `%n` stores how far the text was read and doesn't count in `parts`. "2:30" gives two parts
    // and an end of 4; "2:30:" stops at 4 as well and is refused, having five characters.
    const int parts =
        std::sscanf(text.CastToCharPtr(), "%4d:%2d%n:%2d%n", &time.first, &time.second, &end, &time.seconds, &end);
    time.hasSeconds = parts == 3;
    return end == text.GetLengthInChar() ? time : std::optional<ClockTime>(); // unlike 12:30:15:16
}

// Without more decimals than are shown.
QarUnicodeString ClockTime::InOwnNotation() const
{
    const int minutes = first * 60 + second;
    // Three seconds are 0.05min, so multiples of three need two decimals at most: 0:01:30 is
    // 1.5min, but 0:01:10 is 70s.
    return seconds % 3 ? QarNumberText(minutes * 60 + seconds) + "s"
                       : QarZebNumbersDisplay::Text(minutes + seconds / 60.) + "min";
}

// Values that are meant

// 7.85 g_cm3 for "7.85 g/cm³" and "7.85 [g/cm³]". Other texts stay.
static QarUnicodeString WithOwnUnit(const QarUnicodeString& value)
{
    const auto measure = QarZebMeasure::Read(InOwnNotation(value));
    if (!measure) return value;
    const std::u16string_view symbol = measure->symbol.Units();
    const bool isInBrackets = symbol.starts_with(u'[') && symbol.ends_with(u']');
    const QarUnicodeString written(isInBrackets ? symbol.substr(1, symbol.size() - 2) : symbol),
        typed = QarZebFindTypedUnit(written);
    const QarIZebUnit_var unit = QarZebReadUnit(typed.GetLengthInChar() ? typed : written);
    if (!unit) return value;
    // Only the symbol is exchanged, by its length from the end, so the number stays as written,
    // with its comma. The value mustn't have blanks behind it; MendNumber trims it before.
    return value.SubString(0, value.GetLengthInChar() - measure->symbol.GetLengthInChar()) + unit->Symbol();
}

static QarUnicodeString MendNumber(const QarUnicodeString& written)
{
    const QarUnicodeString value = WithOwnUnit(QarTrimmed(written.Strip(3, u';'))), withPoint = WithPoint(value);
    // The unit has been exchanged by now, so "2,5 µm" passes with its point. "1,250" gives an
    // empty text, since either reading may be right.
    if (IsNumber(withPoint)) return MayHaveThousands(value.Units(), u',') ? QarUnicodeString() : withPoint;
    const QarUnicodeString own = InOwnNotation(value);
    return IsNumber(own) ? own : QarZebFindMeantValue(own);
}

static bool IsPlain(const QarUnicodeString& number)
{
    const QarIZebMagnitude_var measured = QarZebValueServices::TypeOfValue(number);
    // Holds for a type that is no magnitude, and for a magnitude without dimension.
    return !measured || measured->MKS()->IsEqual(QarZebMKSUnit::Plain());
}

// A plain number as a type without unit takes it: 1000 for the Integer "1e3", 0.08 for the Real "8%". Empty where it
// can't.
static QarUnicodeString AsPlain(const QarIZebType_var& type, const QarUnicodeString& value)
{
    double number = 0;
    if (type == QarParmDictionary::IntegerType) {
        // The range is tested before the cast, which is undefined for a number that doesn't fit
        // into an int. 2.5 isn't whole and gives an empty text.
        const bool isWhole =
            QarZebContext::AtoR(value, number) && QarZebInst::IsInRange(number) && number == std::trunc(number);
        return isWhole ? QarNumberText(static_cast<int>(number)) : QarUnicodeString();
    }
    QarIZebMagnitude_var magnitude;
    if (type != QarParmDictionary::RealType || FAILED(QarZebDecodeValue(value, number, magnitude))) return {};
    return QarZebNumbersDisplay::Text(number);
}

// 1450rpm for the angular speed 1450/min. Empty for other texts.
static QarUnicodeString AsRotation(const QarIZebType_var& type, const QarUnicodeString& value)
{
    // The type has to be asked, because "/min" alone doesn't tell a rotation from another
    // frequency.
    const auto measure = type && type->Name() == "AngularSpeed" ? QarZebMeasure::Read(value) : std::nullopt;
    const QarUnicodeString unit = measure ? QarZebFindMeantRotation(measure->symbol) : "";
    return unit.GetLengthInChar() ? QarZebNumbersDisplay::Text(measure->number) + unit : "";
}

QarUnicodeString QarZebMendValue(const QarIZebType_var& type, const QarUnicodeString& written)
{
    // Nothing has to be mended here, so an empty result doesn't mean that the value is wrong.
    if (type && QarZebValueServices::TypeIsCompliant(type, written)) return {};
    // A number that the type refuses is only rewritten if it is plain; one with a dimension is
    // left to the user.
    if (IsNumber(written)) return IsPlain(written) ? AsPlain(type, written) : QarUnicodeString();
    // Without a type, a clock time is taken for a duration, too.
    const auto time = !type || type->Name() == "Time" ? ClockTime::Read(written) : std::nullopt;
    if (time) return time->hasSeconds ? time->InOwnNotation() : QarUnicodeString(); // 2:30 may be minutes and seconds
    const QarUnicodeString speed = AsRotation(type, written);
    return speed.GetLengthInChar() ? speed : MendNumber(written);
}

QarUnicodeString QarZebFindSlip(const QarIZebType_var& type, const QarUnicodeString& value, const QarIZebUnit_var& unit)
{
    // Here the type mustn't be null, unlike in QarZebMendValue. Where it has possible values to
    // tell, they are the whole answer.
    const QarUnicodeString possible = QarTellPossibleValues(type);
    if (possible.GetLengthInChar()) return possible;
    // Hands over both readings: "2:30" is 150min as hours and minutes, and 150s as minutes and
    // seconds.
    if (const auto time = type->Name() == "Time" ? ClockTime::Read(value) : std::nullopt)
        return QarGetNlsString(
            "QarParamKernel", time->hasSeconds ? "Duration" : "HoursOrMinutes",
            {InUnit(time->InOwnNotation(), unit), InUnit(QarNumberText(time->first * 60 + time->second) + "s", unit)});
    if (const QarUnicodeString speed = AsRotation(type, value); speed.GetLengthInChar())
        return QarGetNlsString("QarParamKernel", "PlainValue", {InUnit(speed, unit)});
    if (!IsNumber(value)) return QarZebFindSlip(value, unit);
    // From here on the value is readable as a number, and only its type doesn't fit.
    const QarUnicodeString plain = IsPlain(value) ? AsPlain(type, value) : QarUnicodeString();
    if (plain.GetLengthInChar()) return QarGetNlsString("QarParamKernel", "PlainValue", {plain});
    if (!IsPlain(value) || type != QarParmDictionary::IntegerType)
        return QarGetNlsString("QarParamKernel", "OtherType",
                               {value, QarZebValueServices::TypeOfValue(value)->UserName()});
    // What is left is a plain number that Integer doesn't take: one out of range, or one with a
    // fraction, such as 2.5.
    double number = 0;
    const bool isTooLarge = QarZebContext::AtoR(value, number) && !QarZebInst::IsInRange(number);
    return QarGetNlsString("QarParamKernel", isTooLarge ? "LargestInteger" : "WholeNumbers");
}

QarUnicodeString QarZebFindSlip(const QarIZebParm_var& parameter, const QarUnicodeString& value,
                                const QarIZebUnit_var& unit)
{
    const QarIZebType_var type = parameter->Type();
    if (!QarZebValueServices::TypeIsCompliant(type, value)) return QarZebFindSlip(type, value, unit);
    // The type takes the value, so what remains to be told are the limits of this parameter.
    return QarZebParmLimits::Of(parameter->Manipulator()).TellAllowed(type);
}
