#pragma once

#include "QarKnowledgeInterfaces.h"

class QarINavigateObject;

// Whether the document's tree shows an object.
class QarINavigateFilter : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarINavigateFilter)

    // 0 hides it.
    virtual unsigned char IsShown(QarINavigateObject* object) = 0;
};
