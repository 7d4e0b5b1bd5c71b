#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIInsertedObject);

// The link to a workbook as part of a document.
class QarIInsertedObject : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIInsertedObject)

    // After the document was loaded, and for each new source.
    virtual void Restore() = 0;
};
