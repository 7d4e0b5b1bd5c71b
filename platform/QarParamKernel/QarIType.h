#pragma once

#include "QarKnowledgeInterfaces.h"

// A type as dictionary and instances see it.
class QarIType : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIType)

    virtual QarUnicodeString Name() const = 0;
    virtual QarUnicodeString UserName() const = 0;
    virtual unsigned char IsaSortOf(const QarIType_var& type) const = 0;
    // With one reference for the caller; null at the top.
    virtual QarIType* SuperType() const = 0;
};
