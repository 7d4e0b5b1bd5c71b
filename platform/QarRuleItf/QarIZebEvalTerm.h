#pragma once

#include "QarKnowledgeInterfaces.h"

// Computes a node from the numbers of its one or two operands; a single operand stands for both. NaN when they ask for
// more than that: the node is then evaluated in full. That of an assignment gives its first operand the number.
using QarZebPlainOperation = double (*)(double first, double second);

// An evaluator as the node sees it that is being evaluated: the control forms reach their operands through it.
class QarIZebEvalTerm : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebEvalTerm)

    virtual void EvalSubTerm(int i, const QarZebEvalContext* context) = 0;
    virtual int NbTerms() const = 0;
    virtual void Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context) = 0;
    virtual QarZeb::Boolean CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context) = 0;
    // The short way for plain numbers, or null.
    virtual QarZebPlainOperation PlainOperation() const { return nullptr; }
};
