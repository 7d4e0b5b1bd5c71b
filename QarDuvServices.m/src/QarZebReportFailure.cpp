#include "QarZebReportFailure.h"

#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarMemoryReserve.h"
#include "QarMsgCatalog.h"
#include "QarZebParmFunctions.h"
#include "QarZebValueServices.h"

void QarZebReportFailure(const QarBaseUnknown_var& object)
{
    const QarMemoryReserve toTellOfIt(std::nothrow);
    try {
        const QarVar<QarError> error = QarError::Caught();
        if (error->IsReported()) return;
        QarDuvError(error->GetNLSMessage(), object, QarJUXErrorSeverity::Error, "", " ").Throw();
    } catch (const std::bad_alloc&) {
        QarZebValueServices::NoteLackOfMemory();
    }
}

void QarZebReportCycle(const QarBaseUnknown_var& object)
{
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EvaluationCycle");
    QarZebValueServices::AddDelayedMessage(QarZeb_GetFeatContainer(object), QarAliasOf(object), text, text, "E", 0, "",
                                           0, 0);
}
