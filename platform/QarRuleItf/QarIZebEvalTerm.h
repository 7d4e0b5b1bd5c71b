#pragma once

#include "QarKnowledgeInterfaces.h"

struct QarZebPlainOperation;

// What an evaluator offers to the node that it evaluates, and to functions that evaluate its operands themselves.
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
