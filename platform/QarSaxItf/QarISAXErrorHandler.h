#pragma once

#include "QarBaseUnknown.h"

class QarUnicodeString;

QAR_INTERFACE(QarISAXErrorHandler);

// Hears why an XML text can't be read.
class QarISAXErrorHandler : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISAXErrorHandler)
    virtual void FatalError(const QarUnicodeString& reason, int line) = 0;
};
