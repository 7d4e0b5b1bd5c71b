#pragma once

#include "QarKnowledgeInterfaces.h"

class QarZebInst;

// Computes a node from the values of its one or two operands where they lie; a single operand stands for both. The
// result already holds a number of the kind that the signature declares. False when the values ask for more than that;
// then nothing has changed, and the node is evaluated in full.
using QarZebPlainOperation = bool (*)(const QarZebInst& first, const QarZebInst& second, QarZebInst& result);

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
