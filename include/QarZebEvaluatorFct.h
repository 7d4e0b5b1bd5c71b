#pragma once

#include "QarZebEvaluator.h"
#include "QarZebFunctions.h"

// A form of the language, which reaches its operands through the evaluator. Returns the value, or null for none.
using QarZebFormFunction = QarIZebInst_var (*)(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);

// Runs a native function.
class QarZebEvaluatorFct : public QarZebEvaluator
{
    QAR_CLASS(QarZebEvaluatorFct, QarZebEvaluator)
  public:
    // isControl: it takes operands of any kind and gives no value, so that nothing needs a look before it runs.
    explicit QarZebEvaluatorFct(QarZebFormFunction form, bool isControl = false);
    // Without check every unit is right.
    QarZebEvaluatorFct(QarZebEvaluationFunction function, QarZebMagnitudeFunction check);

    QarZebEvaluationFunction GetFunctEvaluator() const { return function_; }

    // Keeps the list, which the caller owns, for Evaluate.
    void SetParameters(QarListValQarBaseUnknown_var* arguments) override { inputs_ = arguments; }
    void Evaluate(const QarZebEvalContext* context) override;
    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    QarZeb::Boolean DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context) override;

  protected:
    void Run(QarZebFctExpr& node, const QarZebEvalContext* context) override;

  private:
    QarListValQarBaseUnknown_var* inputs_ = nullptr;
    QarZebFormFunction form_ = nullptr;
    const bool isControl_ = false;
    QarZebEvaluationFunction function_ = nullptr;
    QarZebMagnitudeFunction check_ = nullptr;
};
