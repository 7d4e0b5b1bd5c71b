#include "QarJUXDuvValueError.h"

#include "QarErrorScope.h"
#include "QarMsgCatalog.h"

// The relation that gives the value; a user who does knows that.
static QarBaseUnknown_var SourceOf(const QarIZebParm_var& parameter)
{
    const QarBaseUnknown_var relation = QarErrorScope::Relation();
    return relation ? relation : QarBaseUnknown_var(parameter);
}

QarJUXDuvValueError::QarJUXDuvValueError(const QarIZebParm_var& parameter, const QarUnicodeString& value)
    : QarDuvError(QarErrorScope::InLine(QarGetNlsString("QarParamKernel", ClassName(), {value, parameter->Name()})),
                  SourceOf(parameter), QarJUXErrorSeverity::Error, " ", " ")
{
}
