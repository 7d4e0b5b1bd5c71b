#include "QarPossibleValues.h"

#include "QarIEnumere.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"

QarUnicodeString QarTellPossibleValues(const QarListValQarUnicodeString& values)
{
    constexpr int most = 20;

    QarUnicodeString told;
    for (int i = 1; i <= values.Size() && i <= most; ++i) told += (i > 1 ? ", " : "") + values[i];
    if (values.Size() > most) told += ", ...";
    return QarGetNlsString("QarParamKernel", "PossibleValues", {told});
}

QarUnicodeString QarTellPossibleValues(const QarIZebType_var& type)
{
    if (type == QarParmDictionary::BooleanType) return QarTellPossibleValues({"true", "false"});
    const QarIEnumere_var enumeration = type;
    if (!enumeration) return {};
    QarListValQarUnicodeString texts;
    for (int number = 1; number <= enumeration->Size(); ++number) texts.Append(enumeration->GetText(number));
    return QarTellPossibleValues(texts);
}
