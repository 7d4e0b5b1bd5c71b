#include "QarZebFindSlip.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarPossibleValues.h"
#include "QarTypeRegistry.h"
#include "QarZebDecodeValue.h"
#include "QarZebFindMeant.h"
#include "QarZebMKSUnit.h"
#include "QarZebMeasure.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebParmLimits.h"
#include "QarZebValueServices.h"

static bool IsNumber(const QarUnicodeString& value)
{
    return QarZebValueServices::TypeOfValue(value) != QarParmDictionary::StringType;
}

// Behind the first number stand a unit and, behind a sign, another number.
static bool IsCalculation(std::u16string_view rest)
{
    constexpr std::u16string_view signs = u"+-*/";
    const QarUnicodeString word(rest.substr(0, rest.find_first_of(u" +-*/")));
    if (!QarTypeRegistry::Get().FindUnit(word)) return false;
    for (std::size_t i = rest.find_first_of(signs); i != rest.npos; i = rest.find_first_of(signs, i + 1)) {
        const std::size_t operand = rest.find_first_not_of(u' ', i + 1);
        if (operand != rest.npos && rest[operand] >= u'0' && rest[operand] <= u'9') return true;
    }
    return false;
}

QarUnicodeString QarZebFindSlip(const QarUnicodeString& value)
{
    if (IsNumber(value)) return {};
    QarUnicodeString withPoint = value;
    QarZebValueServices::ConvertFrenchDoubleToEnglish(withPoint);
    if (IsNumber(withPoint)) return QarGetNlsString("QarParamKernel", "DecimalComma", {withPoint});
    const auto measure = QarZebMeasure::Read(value);
    if (!measure) return {};
    const QarUnicodeString& symbol = measure->symbol;
    const QarUnicodeString meant = QarZebFindMeantUnit(symbol);
    if (meant.GetLengthInChar()) return QarGetNlsString("QarParamKernel", "ForeignUnit", {symbol, meant});
    if (IsCalculation(symbol.Units())) return QarGetNlsString("QarParamKernel", "Calculation");
    const bool isWord = symbol[0] >= 'A' && symbol.SearchSubString(" ") < 0; // signs and digits come before letters
    return isWord ? QarGetNlsString("QarParamKernel", "MissingUnit", {symbol}) : QarUnicodeString();
}

QarUnicodeString QarZebFindSlip(const QarIZebType_var& type, const QarUnicodeString& value)
{
    const QarUnicodeString possible = QarTellPossibleValues(type);
    if (possible.GetLengthInChar()) return possible;
    const QarIZebType_var given = QarZebValueServices::TypeOfValue(value);
    if (given == QarParmDictionary::StringType) return QarZebFindSlip(value);
    const QarIZebMagnitude_var measured = given;
    const bool isPlain =
        type == QarParmDictionary::RealType && measured && measured->MKS()->IsEqual(QarZebMKSUnit::Plain());
    if (!isPlain) return QarGetNlsString("QarParamKernel", "OtherType", {given->UserName()});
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
