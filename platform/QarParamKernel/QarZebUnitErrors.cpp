#include "QarZebUnitErrors.h"

#include "QarErrorScope.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"

// The name of the quantity that plain numbers measure. Users read "PlainNumber" of the catalog instead.
static constexpr const char* plain = "Nothing";

static QarUnicodeString Shown(const QarUnicodeString& unit)
{
    return unit == plain ? QarGetNlsString("QarParamKernel", "PlainNumber") : unit;
}

// As an example, in the unit in which such quantities are stored.
static QarUnicodeString Five(const QarUnicodeString& unit)
{
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(unit);
    return "5" + (magnitude ? magnitude->MKSUnit()->Symbol() : unit == plain ? QarUnicodeString() : unit);
}

// Says that the text is used all the same. Only relations take a text whose units don't fit; elsewhere it is refused.
static QarUnicodeString Consequence(const QarUnicodeString& unit, const QarUnicodeString& other)
{
    if (!QarErrorScope::Relation()) return {};
    return QarGetNlsString("QarParamKernel", "UsedAllTheSame", {Five(unit), Five(other)}) + " ";
}

static QarUnicodeString Text(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    return QarErrorScope::InLine(QarGetNlsString("QarParamKernel", key, parameters));
}

QarZebAssignMKS::QarZebAssignMKS(const QarUnicodeString& unit, const QarUnicodeString& other,
                                 const QarUnicodeString& function)
    : QarDuvError(Text(ClassName(), {Shown(unit), Shown(other), Consequence(unit, other) + function}),
                  QarErrorScope::Relation(), QarJUXErrorSeverity::Warning, " ", " ")
{
}

QarZebCompareMKS::QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation,
                                   const QarUnicodeString& other, const QarUnicodeString& advice)
    : QarDuvError(Text(ClassName(), {Shown(unit), operation, Shown(other), Consequence(unit, other) + advice}),
                  QarErrorScope::Relation(), QarJUXErrorSeverity::Warning, " ", " ")
{
}
