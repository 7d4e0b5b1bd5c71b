#include "QarZebUnitErrors.h"

#include "QarMsgCatalog.h"

// What a plain number measures is called "Nothing", which tells a user little.
static QarUnicodeString Shown(const QarUnicodeString& unit)
{
    return unit == "Nothing" ? QarGetNlsString("QarParamKernel", "PlainNumber") : unit;
}

QarZebAssignMKS::QarZebAssignMKS(const QarUnicodeString& unit, const QarUnicodeString& other,
                                 const QarUnicodeString& function)
    : QarDuvError(QarGetNlsString("QarParamKernel", ClassName(), {Shown(unit), Shown(other), function}), NULL_var,
                  QarJUXErrorSeverity::Warning, " ", " ")
{
}

QarZebCompareMKS::QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation,
                                   const QarUnicodeString& other)
    : QarDuvError(QarGetNlsString("QarParamKernel", ClassName(), {Shown(unit), operation, Shown(other)}), NULL_var,
                  QarJUXErrorSeverity::Warning, " ", " ")
{
}
