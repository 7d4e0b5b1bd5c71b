#include "QarZebReportFailure.h"

#include "QarDuvEvaluationError.h"
#include "QarMsgCatalog.h"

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
