#pragma once

#include "QarKnowledgeInterfaces.h"

// Tells a debug session about an object whose evaluation is a step of it.
class QarIDebugEvaluation : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDebugEvaluation)

    // Appends; flags 1 step opened, 2 closed.
    virtual HRESULT GetTrace(QarUnicodeString& trace, unsigned int flags, const QarIZebExpression_var& expression) = 0;
    virtual HRESULT IsManagedByDebugEvaluation(int& managed) = 0;
    virtual HRESULT SetDebugEvaluationActivity(const int& active) = 0;
};
