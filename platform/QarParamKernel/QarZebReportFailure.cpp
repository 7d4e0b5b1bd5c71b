/*
 * Throws a QarDuvError with the caught error's message inside QarTellOfFailure, unless that error
 * is already reported.
 */
#include "QarZebReportFailure.h"

#include "QarDuvError.h"
#include "QarTellOfFailure.h"

void QarZebReportFailure(const QarBaseUnknown_var& object)
{
    QarTellOfFailure([&] {
        const QarVar<QarError> error = QarError::Caught();
        if (error->IsReported()) return;
        QarDuvError(error->GetNLSMessage(), object, QarJUXErrorSeverity::Error, "", " ").Throw();
    });
}
