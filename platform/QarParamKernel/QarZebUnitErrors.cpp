#include "QarZebUnitErrors.h"

#include "QarErrorScope.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"

// What a plain number measures is called so, which tells a user little.
static constexpr const char* plain = "Nothing";

static QarUnicodeString Shown(const QarUnicodeString& unit)
{
    return unit == plain ? QarGetNlsString("QarParamKernel", "PlainNumber") : unit;
}

static QarUnicodeString Text(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    return QarErrorScope::InLine(QarGetNlsString("QarParamKernel", key, parameters));
}

QarUnicodeString QarZebTellMissingUnit(const QarUnicodeString& unit, const QarUnicodeString& other)
{
    if ((unit == plain) == (other == plain)) return {};
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(unit == plain ? other : unit);
    return magnitude ? QarGetNlsString("QarParamKernel", "UnitNeeded", {magnitude->Unit()->Symbol()})
                     : QarUnicodeString();
}

QarZebAssignMKS::QarZebAssignMKS(const QarUnicodeString& unit, const QarUnicodeString& other,
                                 const QarUnicodeString& function)
    : QarDuvError(Text(ClassName(), {Shown(unit), Shown(other), function}), QarErrorScope::Relation(),
                  QarJUXErrorSeverity::Warning, " ", " ")
{
}

QarZebCompareMKS::QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation,
                                   const QarUnicodeString& other)
    : QarDuvError(Text(ClassName(), {Shown(unit), operation, Shown(other), QarZebTellMissingUnit(unit, other)}),
                  QarErrorScope::Relation(), QarJUXErrorSeverity::Warning, " ", " ")
{
}
