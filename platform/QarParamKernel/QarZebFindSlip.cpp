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

static bool IsNumber(const QarUnicodeString& value)
{
    return QarZebValueServices::TypeOfValue(value) != QarParmDictionary::StringType;
}

// Whether three digits follow a sign that may separate thousands.
static bool SeparatesThousands(std::u16string_view text, std::size_t place)
{
    if (!QarIsBlank(text[place]) && std::u16string_view(u".,'’").find(text[place]) == text.npos) return false;
    const std::u16string_view behind = text.substr(place + 1);
    return std::ranges::find_if_not(behind, QarIsDigit) - behind.begin() == 3;
}

// Whether the first comma or point can be that of a fraction or of thousands, as in 1,250.
static bool MayHaveThousands(std::u16string_view value, char16_t sign)
{
    const std::size_t first = std::min(value.find_first_not_of(u" +-"), value.size()), place = value.find(sign, first);
    const bool isBehindGroup = place != value.npos && place - first <= 3 && value[first] != u'0';
    return isBehindGroup && SeparatesThousands(value, place);
}

// A number as others write it: "−5", "1 000,5", "1.000.000" or "2·10⁵". Other texts may come back changed, too.
static QarUnicodeString InOwnNotation(const QarUnicodeString& value)
{
    std::u16string text(QarTrimmed(value.Units()));
    if (text.starts_with(u'−') || text.starts_with(u'–')) text[0] = u'-';
    std::size_t end = text.find_first_not_of(u"+-");
    while (end < text.size() && QarIsDigit(text[end])) ++end;
    const char16_t separator = end < text.size() ? text[end] : u'\0';
    std::size_t rest = end;
    while (rest < text.size() && text[rest] == separator && SeparatesThousands(text, rest)) rest += 4;
    const auto behind = text.begin() + rest,
               fraction = text.erase(std::remove(text.begin() + end, behind, separator), behind);
    if (fraction != text.end() && *fraction == u',') *fraction = u'.';
    if (const auto power = QarZebPowerOfTen::Read(text)) text.replace(0, power->length, power->own.Units());
    return QarUnicodeString(text);
}

// 9.525 for 0.375in in millimetres. Without a unit, the value as it is.
static QarUnicodeString InUnit(const QarUnicodeString& value, const QarIZebUnit_var& unit)
{
    double stored = 0;
    QarIZebMagnitude_var quantity;
    const bool isQuantity = unit && SUCCEEDED(QarZebDecodeValue(value, stored, quantity)) && quantity;
    return isQuantity ? QarZebNumbersDisplay::Text(unit->ConvertFromMKS(stored)) : value;
}

QarUnicodeString QarZebFindSlip(const QarUnicodeString& value, const QarIZebUnit_var& unit)
{
    if (IsNumber(value)) return {};
    QarUnicodeString withPoint = value;
    QarZebValueServices::ConvertFrenchDoubleToEnglish(withPoint);
    if (IsNumber(withPoint)) {
        QarUnicodeString withoutComma = value;
        withoutComma.ReplaceSubString(",", "");
        const QarUnicodeString meant = InUnit(withPoint, unit);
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
    return comma && comma != std::u16string_view::npos && !MayHaveThousands(value.Units(), u',') &&
           QarZebFindSlip(value).GetLengthInChar();
}

QarUnicodeString QarZebWithoutThousands(const QarUnicodeString& value)
{
    if (!MayHaveThousands(value.Units(), u'.')) return {};
    const QarUnicodeString own = InOwnNotation(value);
    if (IsNumber(value)) return own;
    const auto measure = QarZebMeasure::Read(own);
    const QarUnicodeString unit = measure ? QarZebFindMeantUnit(measure->symbol) : "";
    return unit.GetLengthInChar() ? QarZebNumbersDisplay::Text(measure->number) + unit : "";
}

QarUnicodeString QarZebTellUnknownUnit(const QarUnicodeString& symbol)
{
    const QarUnicodeString meant = QarZebFindTypedUnit(symbol);
    return QarGetNlsString("QarParamKernel", meant.GetLengthInChar() ? "ForeignUnit" : "MissingUnit", {symbol, meant});
}

// 15min for a time of day, such as "00:15:00", which spreadsheet programs make of "0:15". Empty for other texts.
static QarUnicodeString AsDuration(const QarUnicodeString& value)
{
    if (value.Units().find_first_not_of(u"0123456789:") != std::u16string_view::npos) return {};
    unsigned hours = 0, minutes = 0, seconds = 0;
    if (std::sscanf(value.CastToCharPtr(), "%4u:%2u:%2u", &hours, &minutes, &seconds) < 2) return {};
    return QarZebNumbersDisplay::Text(hours * 60 + minutes + seconds / 60.) + "min";
}

// 1450rpm for 1450/min. Empty for other texts.
static QarUnicodeString AsRotation(const QarUnicodeString& value)
{
    const auto measure = QarZebMeasure::Read(value);
    const QarUnicodeString unit = measure ? QarZebFindMeantRotation(measure->symbol) : "";
    return unit.GetLengthInChar() ? QarZebNumbersDisplay::Text(measure->number) + unit : "";
}

QarUnicodeString QarZebFindSlip(const QarIZebType_var& type, const QarUnicodeString& value, const QarIZebUnit_var& unit)
{
    const QarUnicodeString possible = QarTellPossibleValues(type);
    if (possible.GetLengthInChar()) return possible;
    const QarIZebType_var given = QarZebValueServices::TypeOfValue(value);
    if (const QarUnicodeString duration = type->Name() == "Time" ? AsDuration(value) : ""; duration.GetLengthInChar()) {
        const bool isOfWorkbook = std::ranges::count(value.Units(), u':') == 2; // which shows the seconds, too
        return QarGetNlsString("QarParamKernel", isOfWorkbook ? "Duration" : "PlainValue", {InUnit(duration, unit)});
    }
    if (const QarUnicodeString speed = type->Name() == "AngularSpeed" ? AsRotation(value) : ""; speed.GetLengthInChar())
        return QarGetNlsString("QarParamKernel", "PlainValue", {InUnit(speed, unit)});
    if (given == QarParmDictionary::StringType) return QarZebFindSlip(value, unit);
    const QarIZebMagnitude_var measured = given;
    const bool isPlain = !measured || measured->MKS()->IsEqual(QarZebMKSUnit::Plain());
    if (isPlain && type == QarParmDictionary::IntegerType) {
        double number = 0;
        const bool isNumber = QarZebContext::AtoR(value, number);
        const bool isTooLarge = isNumber && !QarZebInst::IsInRange(number);
        const bool isWhole = isNumber && !isTooLarge && number == std::trunc(number); // "1e3"
        if (isWhole) return QarGetNlsString("QarParamKernel", "PlainValue", {QarNumberText(static_cast<int>(number))});
        return QarGetNlsString("QarParamKernel", isTooLarge ? "LargestInteger" : "WholeNumbers");
    }
    if (!isPlain || type != QarParmDictionary::RealType)
        return QarGetNlsString("QarParamKernel", "OtherType", {value, given->UserName()});
    double number = 0; // of a share such as 8%
    QarIZebMagnitude_var magnitude;
    QarZebDecodeValue(value, number, magnitude);
    return QarGetNlsString("QarParamKernel", "PlainValue", {QarZebNumbersDisplay::Text(number)});
}

QarUnicodeString QarZebFindSlip(const QarIZebParm_var& parameter, const QarUnicodeString& value,
                                const QarIZebUnit_var& unit)
{
    const QarIZebType_var type = parameter->Type();
    if (!QarZebValueServices::TypeIsCompliant(type, value)) return QarZebFindSlip(type, value, unit);
    return QarZebParmLimits::Of(parameter->Manipulator()).TellAllowed(type);
}
