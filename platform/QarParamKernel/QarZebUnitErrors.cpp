#include "QarZebUnitErrors.h"

#include "QarMsgCatalog.h"

QarZebAssignMKS::QarZebAssignMKS(const QarUnicodeString& unit, const QarUnicodeString& other,
                                 const QarUnicodeString& function)
    : QarDuvError(QarGetNlsString("QarParamKernel", ClassName(), {unit, other, function}), NULL_var,
                  QarJUXErrorSeverity::Warning, " ", " ")
{
}

QarZebCompareMKS::QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation,
                                   const QarUnicodeString& other)
    : QarDuvError(QarGetNlsString("QarParamKernel", ClassName(), {unit, operation, other}), NULL_var,
                  QarJUXErrorSeverity::Warning, " ", " ")
{
}
