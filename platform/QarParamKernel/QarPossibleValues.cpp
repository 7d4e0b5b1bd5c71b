/*
 * Lists possible values for messages. QarNameValues joins the texts, and the other functions put
 * that list into the catalog's sentence, with the values of a type taken from the type itself.
 */
#include "QarPossibleValues.h"

#include "QarIEnumere.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"

QarUnicodeString QarNameValues(int count, const std::function<QarUnicodeString(int number)>& show)
{
    constexpr int most = 20;

    QarUnicodeString told;
    // Of 25 values it names 1 to 20 and then adds ", ..."; exactly 20 are named without it, and a
    // count of 0 gives an empty text.
    for (int i = 1; i <= count && i <= most; ++i) told += (i > 1 ? ", " : "") + show(i);
    return count > most ? told + ", ..." : told;
}

QarUnicodeString QarTellPossibleValues(int count, const std::function<QarUnicodeString(int number)>& show)
{
    return QarGetNlsString("QarParamKernel", "PossibleValues", {QarNameValues(count, show)});
}

QarUnicodeString QarTellPossibleValues(const QarIZebType_var& type)
{
    // Boolean is a plain type and no enumeration, so its two values are spelled out here.
    if (type == QarParmDictionary::BooleanType)
        return QarTellPossibleValues(2, [](int number) { return number == 1 ? "true" : "false"; });
    const QarIEnumere_var enumeration = type;
    if (!enumeration) return {};
    return QarTellPossibleValues(enumeration->Size(), [&](int number) { return enumeration->GetText(number); });
}
