#pragma once

#include "QarKnowledgeInterfaces.h"

// Knowledge type of a feature; may be null. Asked by kernel and language of objects that are no instances; who answers
// it is a feature, not a plain parameter. Mostly through a class built on QarZebFeature.
class QarIZebFeature : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebFeature)

    virtual QarIZebType_var GetType() = 0;
};
