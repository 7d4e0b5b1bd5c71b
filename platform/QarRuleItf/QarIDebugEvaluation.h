#pragma once

#include "QarKnowledgeInterfaces.h"

// Tells a debug session about an object whose evaluation is a step of it.
class QarIDebugEvaluation : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDebugEvaluation)

    // Flags of GetTrace.
    enum : unsigned int { StepOpened = 1, StepClosed = 2 };

    // Appends. The expression is the one that is being evaluated; may be null.
    virtual HRESULT GetTrace(QarUnicodeString& trace, unsigned int flags, const QarIZebExpression_var& expression) = 0;
    virtual HRESULT IsManagedByDebugEvaluation(int& managed) = 0;
    virtual HRESULT SetDebugEvaluationActivity(const int& active) = 0;
};
