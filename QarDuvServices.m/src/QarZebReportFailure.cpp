/*
 * Reports what went wrong with an object: either the error that was just caught, or an evaluation
 * cycle, which becomes a delayed message for the object's container.
 */
#include "QarZebReportFailure.h"

#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarMsgCatalog.h"
#include "QarTellOfFailure.h"
#include "QarZebParmFunctions.h"
#include "QarZebValueServices.h"

void QarZebReportFailure(const QarBaseUnknown_var& object)
{
    QarTellOfFailure([&] {
        const QarVar<QarError> error = QarError::Caught();
        // Whoever reported the error first has the last word, so it isn't told twice.
        if (error->IsReported()) return;
        // Throws a new error with the old message, since this one also carries the object.
        QarDuvError(error->GetNLSMessage(), object, QarJUXErrorSeverity::Error, "", " ").Throw();
    });
}

void QarZebReportCycle(const QarBaseUnknown_var& object)
{
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EvaluationCycle");
    QarZebValueServices::AddDelayedMessage(QarZeb_GetFeatContainer(object), QarAliasOf(object), text, text, "E", 0, "",
                                           0, 0);
}
