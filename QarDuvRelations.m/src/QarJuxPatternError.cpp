/*
 * Throws the error as its base class does, then also a stop-evaluation error if the severity is
 * Error, stop_ is set and the source pattern lets errors stop.
 */
#include "QarJuxPatternError.h"

#include "QarIJuxPattern.h"
#include "QarZebStopEvaluationError.h"

// Without a pattern errors do stop; with one whose mode can't be read they don't.
static bool LetsErrorsStop(const QarIJuxPattern_var& pattern)
{
    int mode = 0;
    return !pattern || (SUCCEEDED(pattern->GetMode(mode)) && mode == 1);
}

int QarJuxPatternError::Throw()
{
    const int result = QarDuvError::Throw();
    if (GetSeverity() == QarJUXErrorSeverity::Error && stop_ && LetsErrorsStop(GetSource()))
        QarError::Throw(new QarZebStopEvaluationError(0));
    return result;
}
