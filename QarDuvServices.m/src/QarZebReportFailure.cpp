#include "QarZebReportFailure.h"

#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarMsgCatalog.h"
#include "QarZebParmFunctions.h"
#include "QarZebValueServices.h"

void QarZebReportFailure(const QarBaseUnknown_var& object)
{
    const auto report = [&](const QarUnicodeString& text) {
        QarDuvError(text, object, QarJUXErrorSeverity::Error, "", " ").Throw();
    };
    try {
        throw;
    } catch (const QarError::ThrowSmartPtr& error) {
        if (!error->IsReported()) report(error->GetNLSMessage());
    } catch (...) { // from an object of another library
        report(QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                               QarDuvEvaluationError::KeyUnknownError));
    }
}

void QarZebReportCycle(const QarBaseUnknown_var& object)
{
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EvaluationCycle");
    QarZebValueServices::AddDelayedMessage(QarZeb_GetFeatContainer(object), QarAliasOf(object), text, text, "E", 0, "",
                                           0, 0);
}
