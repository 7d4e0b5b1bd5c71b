#pragma once

#include "QarKnowledgeInterfaces.h"

struct QarZebPlainOperation;

// An evaluator as the node sees it that is being evaluated: the control forms reach their operands through it.
class QarIZebEvalTerm : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebEvalTerm)

    virtual void EvalSubTerm(int i, const QarZebEvalContext* context) = 0;
    virtual int NbTerms() const = 0;
    virtual void Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context) = 0;
    virtual QarZeb::Boolean CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context) = 0;
    // The short way for plain numbers, or null.
    virtual const QarZebPlainOperation* PlainOperation() const { return nullptr; }
};
