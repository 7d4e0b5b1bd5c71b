#include "QarJUXDuvValueError.h"

#include "QarKernelText.h"

QarJUXDuvValueError::QarJUXDuvValueError(const QarIZebParm_var& parameter, const QarUnicodeString& value)
    : QarDuvError(QarKernelText(ClassName(), {value, parameter->Name()}), parameter, QarJUXErrorSeverity::Error, " ",
                  " ")
{
}
