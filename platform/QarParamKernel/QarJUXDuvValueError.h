#pragma once

#include "QarDuvError.h"
#include "QarIZebParm.h"

// A parameter refuses a value: the text doesn't read, or it is outside the range or the authorised values. Raised with
// ErrorThrow, so that Valuate returns. Names the line when a text of the language sets the value.
class QarJUXDuvValueError : public QarDuvError
{
    QAR_ERROR(QarJUXDuvValueError, QarDuvError)
  public:
    QarJUXDuvValueError(const QarIZebParm_var& parameter, const QarUnicodeString& value);

    bool IsOfEvaluation() const override { return true; }
};
