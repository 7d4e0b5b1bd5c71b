#pragma once

#include "QarKnowledgeInterfaces.h"

// A feature that names another parameter by its path from a publisher. Null when the path leads nowhere.
class QarIRelativeParameter : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIRelativeParameter)

    virtual void SetContext(const QarIParmPublisher_var& publisher) = 0;
    virtual QarIZebParm_var GetParameter() = 0;
};
