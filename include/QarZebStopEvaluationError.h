#pragma once

#include "QarError.h"

// Ends an evaluation because the user or a pattern wants it. It passes through everything that reports or catches
// errors on its way to whoever started the evaluation. Whoever raises it has told why, or will.
class QarZebStopEvaluationError : public QarError
{
    QAR_ERROR(QarZebStopEvaluationError, QarError)
  public:
    using QarError::QarError;
    explicit QarZebStopEvaluationError(int interactiveStop) : interactiveStop_(interactiveStop) { SetReported(); }

    int GetInteractiveStop() const { return interactiveStop_; }

  private:
    int interactiveStop_ = 0;
};

// Whether something raises no error. One that stops the evaluation passes through.
template <class Run>
bool QarZebSucceeds(const Run& run)
{
    try {
        run();
        return true;
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        throw;
    } catch (const QarError::ThrowSmartPtr&) {
        return false;
    }
}
