#include "QarZebFindSlip.h"

#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebMeasure.h"
#include "QarZebValueServices.h"

static bool IsNumber(const QarUnicodeString& value)
{
    return QarZebValueServices::TypeOfValue(value) != QarParmDictionary::StringType;
}

QarUnicodeString QarZebFindSlip(const QarUnicodeString& value)
{
    if (IsNumber(value)) return {};
    QarUnicodeString withPoint = value;
    QarZebValueServices::ConvertFrenchDoubleToEnglish(withPoint);
    if (IsNumber(withPoint)) return QarGetNlsString("QarParamKernel", "DecimalComma", {withPoint});
    const auto measure = QarZebMeasure::Read(value);
    const bool endsWithWord = measure && measure->symbol[0] >= 'A'; // signs and digits come before it
    return endsWithWord ? QarGetNlsString("QarParamKernel", "MissingUnit", {measure->symbol}) : QarUnicodeString();
}
