#pragma once

#include "QarKnowledgeInterfaces.h"

// On the top feature of a part: shows what has changed so far, during long loops.
class QarIMuiPartModelEventManagement : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIMuiPartModelEventManagement)

    virtual void CommitEvents() = 0;
};
