#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by features that tell which others they read.
class QarIInputDescription : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIInputDescription)

    virtual void ListInputs(QarListValQarBaseUnknown_var& inputs) = 0;
};
