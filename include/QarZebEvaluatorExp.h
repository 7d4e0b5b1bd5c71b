#pragma once

#include "QarSysWeakRef.h"
#include "QarZebEvaluator.h"

class QarZebTerm;

// Runs a whole expression: binds parameters to the variables of its arguments and walks the tree. The tree holds the
// signature, which holds this evaluator, so the tree itself is not held.
class QarZebEvaluatorExp : public QarZebEvaluator
{
    QAR_CLASS(QarZebEvaluatorExp, QarZebEvaluator)
  public:
    explicit QarZebEvaluatorExp(QarZebTerm* root);

    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    void Evaluate(const QarZebEvalContext* context) override;
    QarZeb::Boolean CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context) override;
    // The expression as the function that a node calls.
    void Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context) override;
    QarZeb::Boolean CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context) override;

  protected:
    QarIZebTerm_var Expr() const override;

  private:
    // The root, held for as long as it is used. Raises when the tree is gone.
    QarIZebTerm_var Root(int line) const;

    QarIZebTerm* root_;
    QarBaseUnknown_WR life_; // tells whether the tree still exists
};
