#pragma once

#include "QarDuvError.h"

// Something that a relation uses was deleted, and a placeholder stands for it.
class QarJUXDuvInParamWarning : public QarDuvError
{
    QAR_ERROR(QarJUXDuvInParamWarning, QarDuvError)
  public:
    QarJUXDuvInParamWarning(const QarUnicodeString& text, const QarBaseUnknown_var& source, int severity,
                            const QarUnicodeString& summary)
        : QarDuvError(text, source, severity, " ", summary)
    {
    }
};
