#include "QarZebUnitErrors.h"

#include "QarKernelText.h"

QarZebAssignMKS::QarZebAssignMKS(const QarUnicodeString& unit, const QarUnicodeString& other,
                                 const QarUnicodeString& function)
    : QarDuvError(QarKernelText(ClassName(), {unit, other, function}), NULL_var, QarJUXErrorSeverity::Warning, " ", " ")
{
}

QarZebCompareMKS::QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation,
                                   const QarUnicodeString& other)
    : QarDuvError(QarKernelText(ClassName(), {unit, operation, other}), NULL_var, QarJUXErrorSeverity::Warning, " ",
                  " ")
{
}
