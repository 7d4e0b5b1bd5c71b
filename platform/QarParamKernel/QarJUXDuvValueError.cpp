#include "QarJUXDuvValueError.h"

#include "QarErrorScope.h"
#include "QarMsgCatalog.h"
#include "QarZebFindSlip.h"
#include "QarZebParmLimits.h"

// The object that the error is about: the relation that gives the value, or the parameter when the user gives it.
static QarBaseUnknown_var SourceOf(const QarIZebParm_var& parameter)
{
    const QarBaseUnknown_var relation = QarErrorScope::Relation();
    return relation ? relation : QarBaseUnknown_var(parameter);
}

static QarUnicodeString Message(const QarIZebParm_var& parameter, const QarUnicodeString& value)
{
    const QarUnicodeString allowed = QarZebParmLimits::Of(parameter->Manipulator()).TellAllowed(parameter->Type()),
                           reason = allowed.GetLengthInChar() ? allowed : QarZebFindSlip(parameter, value);
    return QarGetNlsString("QarParamKernel", QarJUXDuvValueError::ClassName(), {value, parameter->Name(), reason});
}

QarJUXDuvValueError::QarJUXDuvValueError(const QarIZebParm_var& parameter, const QarUnicodeString& value)
    : QarDuvError(QarErrorScope::InLine(Message(parameter, value)), SourceOf(parameter), QarJUXErrorSeverity::Error,
                  " ", " ")
{
}
