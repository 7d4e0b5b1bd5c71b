#pragma once

#include "QarError.h"

// A feature could not be built.
class QarMfErrUpdate : public QarError
{
    QAR_ERROR(QarMfErrUpdate, QarError)
  public:
    using QarError::QarError;

    QarUnicodeString GetDiagnostic() const { return GetNLSMessage(); }
};
