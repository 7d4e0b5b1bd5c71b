#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarISAXInputSource);

// An XML text to be read.
class QarISAXInputSource : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISAXInputSource)
    virtual const QarUnicodeString& GetText() const = 0;
};
