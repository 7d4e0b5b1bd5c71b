#pragma once

#include "QarJUXError.h"

// Base of the knowledge errors. May live on the stack: whoever keeps one keeps a copy.
class QarDuvError : public QarJUXError
{
    QAR_ERROR(QarDuvError, QarJUXError)
  public:
    // The source may be null.
    QarDuvError(const QarUnicodeString& message, const QarBaseUnknown_var& source, int severity, const QarString& key,
                const QarUnicodeString& summary)
        : QarJUXError(message, source, summary, severity), key_(key)
    {
    }

    // Tells an error from others of its class.
    const QarString& GetKey() const { return key_; }

    // Hands the error to the error manager and answers 1. An evaluation error outside any scope leaves as an exception
    // instead.
    virtual int Throw();

  private:
    QarString key_;
};
