#pragma once

#include "QarBaseUnknown.h"

class QarISAXAttributes;
class QarUnicodeString;

QAR_INTERFACE(QarISAXDocumentHandler);

// Hears what an XML text contains while it is read.
class QarISAXDocumentHandler : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISAXDocumentHandler)
    virtual void StartDocument() = 0;
    virtual void StartElement(const QarUnicodeString& name, const QarISAXAttributes& attributes) = 0;
};
