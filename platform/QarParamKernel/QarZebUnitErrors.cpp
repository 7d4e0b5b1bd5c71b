#include "QarZebUnitErrors.h"

#include "QarErrorScope.h"
#include "QarMsgCatalog.h"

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

QarZebAssignMKS::QarZebAssignMKS(const QarUnicodeString& unit, const QarUnicodeString& other,
                                 const QarUnicodeString& function)
    : QarDuvError(Text(ClassName(), {Shown(unit), Shown(other), function}), QarErrorScope::Relation(),
                  QarJUXErrorSeverity::Warning, " ", " ")
{
}

QarZebCompareMKS::QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation,
                                   const QarUnicodeString& other, const QarUnicodeString& advice)
    : QarDuvError(Text(ClassName(), {Shown(unit), operation, Shown(other), advice}), QarErrorScope::Relation(),
                  QarJUXErrorSeverity::Warning, " ", " ")
{
}
