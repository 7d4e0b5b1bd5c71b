#pragma once

#include "QarZebFctExpr.h"

// A condition or a loop. Its form function decides when, and how often, each operand is evaluated.
class QarZebInstr : public QarZebFctExpr
{
    QAR_CLASS(QarZebInstr, QarZebFctExpr)
  public:
    QarZebInstr(const QarIZebSignature_var& signature, const QarIZebType_var& kind);

    void AddSubExpr(const QarIZebTerm_var& term) override;
    QarIZebParm_var Parameter(int i) const override { return Part(i).ResultVariable().CurrentParameter(); }
    void Eval(const QarZebEvalContext* context) override { EvalItself(context); }
    void EvalSubTerm(int i, const QarZebEvalContext* context) override { Part(i).Eval(context); }
    bool EvaluatesOperands() const override { return false; }

  private:
    // Raises where there is none.
    QarZebTerm& Part(int i) const;

    std::vector<QarZebTerm*> parts_; // the operands, which loops evaluate again and again
};
