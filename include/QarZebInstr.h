#pragma once

#include "QarZebFctExpr.h"

// A condition or a loop. Its form function decides when, and how often, each operand is evaluated.
class QarZebInstr : public QarZebFctExpr
{
    QAR_CLASS(QarZebInstr, QarZebFctExpr)
  public:
    QarZebInstr(const QarIZebSignature_var& signature, const QarIZebType_var& kind);

    void Eval(const QarZebEvalContext* context) override { EvalItself(context); }
    bool EvaluatesOperands() const override { return false; }
};
