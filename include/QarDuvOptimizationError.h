#pragma once

#include "QarDuvError.h"

// An optimisation has failed.
class QarDuvOptimizationError : public QarDuvError
{
    QAR_ERROR(QarDuvOptimizationError, QarDuvError)
  public:
    using QarDuvError::QarDuvError;
};
