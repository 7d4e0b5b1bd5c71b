#pragma once

#include "QarKnowledgeInterfaces.h"

// Gives the knowledge type of a feature, which may be null. No plain parameter answers it.
class QarIZebFeature : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebFeature)

    virtual QarIZebType_var GetType() = 0;
};
