/*
 * Tells whether a parameter may be written and raises the reason as an evaluation error if not; a
 * null parameter or an empty reason means yes.
 */
#include "QarZebMaySet.h"

#include "QarDuvEvaluationError.h"
#include "QarZebDrivers.h"

bool QarZebMaySet(const QarIZebParm_var& parameter, const QarZebEvalContext* context)
{
    const QarUnicodeString reason = parameter ? QarZebWhyNotToSet(*parameter) : QarUnicodeString();
    if (!reason.GetLengthInChar()) return true;
    QarDuvEvaluationError::RaiseInContext(reason, context);
    return false;
}

bool QarZebMaySetAttribute(const QarIZebParm_var& attribute, const QarZebEvalContext* context)
{
    // Such an attribute passes without an error.
    const bool isForNobody = attribute && attribute->UserAccess() == QarIZebParm::ParmRead;
    return isForNobody || QarZebMaySet(attribute, context);
}
