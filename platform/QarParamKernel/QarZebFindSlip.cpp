#include "QarZebFindSlip.h"

#include "QarAscii.h"
#include "QarIZebMagnitude.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarPossibleValues.h"
#include "QarZebContext.h"
#include "QarZebDecodeValue.h"
#include "QarZebFindMeant.h"
#include "QarZebMKSUnit.h"
#include "QarZebMeasure.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebParmLimits.h"
#include "QarZebValueServices.h"

#include <algorithm>

static bool IsNumber(const QarUnicodeString& value)
{
    return QarZebValueServices::TypeOfValue(value) != QarParmDictionary::StringType;
}

// Three digits behind a comma can be a fraction or thousands.
static bool MayHaveThousands(std::u16string_view value)
{
    const std::u16string_view behind = value.substr(value.find(u',') + 1);
    return value[0] != '0' && std::ranges::find_if_not(behind, QarIsDigit) - behind.begin() == 3;
}

QarUnicodeString QarZebFindSlip(const QarUnicodeString& value)
{
    if (IsNumber(value)) return {};
    QarUnicodeString withPoint = value;
    QarZebValueServices::ConvertFrenchDoubleToEnglish(withPoint);
    if (IsNumber(withPoint)) {
        QarUnicodeString withoutComma = value;
        withoutComma.ReplaceSubString(",", "");
        return QarGetNlsString("QarParamKernel", MayHaveThousands(value.Units()) ? "Comma" : "DecimalComma",
                               {withPoint, withoutComma});
    }
    const auto measure = QarZebMeasure::Read(value);
    if (!measure) return {};
    const QarUnicodeString& symbol = measure->symbol;
    // Signs and digits come before letters.
    const bool isWord = symbol[0] >= 'A' && symbol.Units().find_first_of(u" +-*/") == std::u16string_view::npos;
    return isWord || QarZebFindMeantUnit(symbol).GetLengthInChar() ? "; " + QarZebTellUnknownUnit(symbol) : "";
}

QarUnicodeString QarZebTellUnknownUnit(const QarUnicodeString& symbol)
{
    const QarUnicodeString meant = QarZebFindMeantUnit(symbol);
    return QarGetNlsString("QarParamKernel", meant.GetLengthInChar() ? "ForeignUnit" : "MissingUnit", {symbol, meant});
}

QarUnicodeString QarZebFindSlip(const QarIZebType_var& type, const QarUnicodeString& value)
{
    const QarUnicodeString possible = QarTellPossibleValues(type);
    if (possible.GetLengthInChar()) return possible;
    const QarIZebType_var given = QarZebValueServices::TypeOfValue(value);
    if (given == QarParmDictionary::StringType) return QarZebFindSlip(value);
    const QarIZebMagnitude_var measured = given;
    const bool isPlain = !measured || measured->MKS()->IsEqual(QarZebMKSUnit::Plain());
    if (isPlain && type == QarParmDictionary::IntegerType) {
        double number = 0;
        const bool isTooLarge = QarZebContext::AtoR(value, number) && !QarZebInst::IsInRange(number);
        return QarGetNlsString("QarParamKernel", isTooLarge ? "LargestInteger" : "WholeNumbers");
    }
    if (!isPlain || type != QarParmDictionary::RealType)
        return QarGetNlsString("QarParamKernel", "OtherType", {value, given->UserName()});
    double number = 0; // of a share such as 8%
    QarIZebMagnitude_var magnitude;
    QarZebDecodeValue(value, number, magnitude);
    return QarGetNlsString("QarParamKernel", "PlainValue", {QarZebNumbersDisplay::Text(number)});
}

QarUnicodeString QarZebFindSlip(const QarIZebParm_var& parameter, const QarUnicodeString& value)
{
    const QarIZebType_var type = parameter->Type();
    if (!QarZebValueServices::TypeIsCompliant(type, value)) return QarZebFindSlip(type, value);
    return QarZebParmLimits::Of(parameter->Manipulator()).TellAllowed(type);
}
