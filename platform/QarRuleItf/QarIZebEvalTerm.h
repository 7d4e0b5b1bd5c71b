#pragma once

#include "QarKnowledgeInterfaces.h"

// The same evaluator seen from the node that it evaluates; the control forms reach their operands through it. A node
// whose evaluator does not answer it evaluates to nothing.
class QarIZebEvalTerm : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebEvalTerm)

    virtual void EvalSubTerm(int i, const QarZebEvalContext* context) = 0;
    virtual int NbTerms() const = 0;
    virtual void Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context) = 0;
    virtual QarZeb::Boolean CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context) = 0;
};
