#include "QarJUXDuvValueError.h"

#include "QarMsgCatalog.h"

QarJUXDuvValueError::QarJUXDuvValueError(const QarIZebParm_var& parameter, const QarUnicodeString& value)
    : QarDuvError(QarGetNlsString("QarParamKernel", ClassName(), {value, parameter->Name()}), parameter,
                  QarJUXErrorSeverity::Error, " ", " ")
{
}
