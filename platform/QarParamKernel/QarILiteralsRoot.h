#pragma once

#include "QarKnowledgeInterfaces.h"

// Root containers and documents: their parameter root, the same object at each call and a feature, too. Without it
// new relations get no automatic names.
class QarILiteralsRoot : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarILiteralsRoot)

    virtual QarIParmPublisher_var GetLiteralsRoot() = 0;
};
