#pragma once

#include "QarDuvError.h"

// An object that a pattern makes could not be updated. With the severity Error, it can also end the evaluation.
class QarJuxPatternError : public QarDuvError
{
    QAR_ERROR(QarJuxPatternError, QarDuvError)
  public:
    // About the pattern, or another object. `stop` not 0: Throw ends the evaluation, unless the pattern's mode is
    // against it.
    QarJuxPatternError(const QarBaseUnknown_var& object, const QarUnicodeString& message, const QarUnicodeString& key,
                       QarJUXErrorSeverity::Severity severity, int stop)
        : QarDuvError(message, object, severity, key, " "), stop_(stop)
    {
    }

    bool IsOfEvaluation() const override { return true; }
    int Throw() override;

  private:
    int stop_;
};
