/*
 * Stops a real number with decimals from reaching an integer parameter when the type of the
 * expression is undefined: the target is unset, an error is raised and true is returned.
 */
#include "QarZebLosesDecimals.h"

#include "QarDuvEvaluationError.h"
#include "QarIZebInst.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebFvar.h"
#include "QarZebSourceText.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

#include <cmath>

bool QarZebLosesDecimals(const QarIZebParm_var& target, QarZebTerm& value, const QarZebEvalContext* context)
{
    if (!target->Type()->IsaInteger() || !(value.ValueType() == QarZebContext::UndefinedType)) return false;
    const QarIZebParm_var item = value.Result();
    const QarIZebInst_var given = item ? item->Value() : QarIZebInst_var();
    // A missing or non-real result counts as 0, which passes the next test.
    const double number = given && given->Type()->IsaReal() ? given->AsReal() : 0;
    // 3.0 equals its rounded value and passes, 2.5 differs from 3 and goes on to the error.
    if (QarZebValueServices::AreEqual(number, std::round(number))) return false;

    QarUnicodeString text = QarGetNlsString("QarJuxParseErrors", "QarZebBadKindOfArg4", {"Integer", "Real"}) +
                            QarGetNlsString("QarZebErrors", "Truncation");
    // The advice to declare a "Real" needs a variable to name.
    if (const QarZebFvar* variable = QarZebOwnVariableWith(target, context))
        text += " " + QarGetNlsString("QarParamKernel", "DeclareType",
                                      {QarZebValueServices::AsWritten(variable->Name()), "Real"});
    target->Unset();
    QarDuvEvaluationError::RaiseInContext(text, context);
    return true;
}
