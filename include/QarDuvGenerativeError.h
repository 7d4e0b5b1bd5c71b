#pragma once

#include "QarDuvError.h"
#include "QarISpecObject.h"

// A generative script can't be read. The feature is its source.
class QarDuvGenerativeError : public QarDuvError
{
    QAR_ERROR(QarDuvGenerativeError, QarDuvError)
  public:
    // The first text isn't shown.
    QarDuvGenerativeError(const QarUnicodeString&, const QarISpecObject_var& feature, const QarUnicodeString& key);
};
