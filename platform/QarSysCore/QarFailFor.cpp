/*
 * Wraps the reason in a new QarError and returns the status unchanged.
 */
#include "QarFailFor.h"

#include "QarError.h"

HRESULT QarFailFor(HRESULT status, const QarUnicodeString& reason)
{
    const auto error = QarMake<QarError>();
    QarError::QarSetLastError(status, error->Setup(reason, 0));
    return status;
}
