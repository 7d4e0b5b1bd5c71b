#pragma once

#include "QarKnowledgeInterfaces.h"

// Asked of the source of each step; called by the engine's controller and by debugging tools.
class QarIDebugEvaluation : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDebugEvaluation)

    // Appends; flags 1 step opened, 2 closed.
    virtual HRESULT GetTrace(QarUnicodeString& trace, unsigned int flags, const QarIZebExpression_var& expression) = 0;
    virtual HRESULT IsManagedByDebugEvaluation(int& managed) = 0;
    virtual HRESULT SetDebugEvaluationActivity(const int& active) = 0;
};
