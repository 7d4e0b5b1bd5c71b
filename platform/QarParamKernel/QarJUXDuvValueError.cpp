#include "QarJUXDuvValueError.h"

#include "QarErrorScope.h"
#include "QarMsgCatalog.h"

QarJUXDuvValueError::QarJUXDuvValueError(const QarIZebParm_var& parameter, const QarUnicodeString& value)
    : QarDuvError(QarErrorScope::InLine(QarGetNlsString("QarParamKernel", ClassName(), {value, parameter->Name()})),
                  parameter, QarJUXErrorSeverity::Error, " ", " ")
{
}
