#pragma once

#include "QarKnowledgeInterfaces.h"

// Anything callable: signatures, expression objects, laws, actions, VB scripts, methods.
class QarIZebFunction : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebFunction)

    // Null for VB scripts.
    virtual QarIZebSignature_var GetDescription() = 0;
    virtual QarZeb::Boolean IsRunnable() = 0;
    // Result and context may be null.
    virtual void Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                     const QarZebEvalContext* context) const = 0;
};
