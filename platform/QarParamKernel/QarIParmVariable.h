#pragma once

#include "QarKnowledgeInterfaces.h"

// Variable parameters only: the declared type, which replaces Type. None by default.
class QarIParmVariable : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmVariable)

    virtual QarIZebType_var GetVariableType() const = 0;
};
