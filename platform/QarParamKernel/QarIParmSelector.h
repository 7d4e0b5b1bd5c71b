#pragma once

#include "QarKnowledgeInterfaces.h"

// The parameter that a selected object stands for.
class QarIParmSelector : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmSelector)

    virtual QarIZebParm_var SelectedLiteral() = 0;
};
