#pragma once

#include "QarKnowledgeInterfaces.h"

// Leads from an expression object to its parsed tree.
class QarIZebExpressionTree : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebExpressionTree)

    virtual QarIZebTerm_var AccessTreeRoot() = 0;
};
