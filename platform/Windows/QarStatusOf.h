#pragma once

#include "QarError.h"

// In a handler: leaves what was thrown as last error, and gives DISP_E_EXCEPTION.
HRESULT QarStatusOfCaught();

// Hosts and scripts expect a status from the operations of automation objects, and no exception. So each operation runs
// in here:
//
//     HRESULT QarosCheckExt::get_Diagnosis(short& satisfied)
//     {
//         return QarStatusOf([&] {
//             ...
//             return S_OK;
//         });
//     }
//
// Only QarZebStopEvaluationError passes through, which ends all that runs. After a failure without a reason there is no
// last error: that of an earlier one would mislead.
template <class Operation>
HRESULT QarStatusOf(const Operation& operation)
{
    const auto lastError = [] { return QarTake(QarError::QarGetLastError(E_FAIL)); };
    const QarVar<QarError> former = lastError();
    try {
        const HRESULT status = operation();
        if (FAILED(status) && former == lastError()) QarError::QarCleanLastError();
        return status;
    } catch (...) {
        return QarStatusOfCaught();
    }
}

// The same for an operation that hands out an object or a text, which is null when it fails.
template <class Out, class Operation>
HRESULT QarStatusOf(Out*& out, const Operation& operation)
{
    out = nullptr;
    return QarStatusOf(operation);
}

// For code that calls such an operation and whose own callers expect the exception: throws it again. Hands on every
// other status.
HRESULT QarRethrow(HRESULT status);
