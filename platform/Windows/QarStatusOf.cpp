/*
 * Turns a caught exception into a status with a last error, and such a status back into an
 * exception.
 */
#include "QarStatusOf.h"

#include "CException.h"
#include "QarBaseDispatch.h"
#include "QarError.h"
#include "QarFailFor.h"

#include <stdexcept>

HRESULT QarStatusOfCaught()
{
    try {
        // Needs an exception being handled: without one, a bare throw ends the program through
        // std::terminate.
        throw;
    } catch (const CException& error) {
        return QarFailFor(DISP_E_EXCEPTION, error.GetErrorMessage());
    } catch (const std::runtime_error& error) {
        return QarFailFor(DISP_E_EXCEPTION, error.what());
    } catch (...) {
        const QarVar<QarError> error = QarError::Caught();
        if (error->IsAKindOf("QarZebStopEvaluationError")) throw; // the class is the engine's
        QarError::QarSetLastError(DISP_E_EXCEPTION, error);
        return DISP_E_EXCEPTION;
    }
}

HRESULT QarRethrow(HRESULT status)
{
    if (status != DISP_E_EXCEPTION) return status;
    QarError* error = QarError::QarGetLastError(status);
    QarError::QarCleanLastError(); // it is thrown instead
    if (error) error->raise();
    return status;
}
