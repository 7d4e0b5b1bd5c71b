#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by the relation factory.
class QarIJuxInteractiveFunctionFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxInteractiveFunctionFactory)

    // A method without declaration and body, which answers QarIJuxInteractiveFunction.
    virtual QarIZebExpression_var CreateInteractiveFunction(const QarUnicodeString& name) = 0;
};
