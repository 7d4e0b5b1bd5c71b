#pragma once

#include "QarZebEvaluator.h"

// Runs the operators of the language: one object for each signature, which knows by its Id what to do.
class QarZebEvaluatorBase : public QarZebEvaluator
{
    QAR_CLASS(QarZebEvaluatorBase, QarZebEvaluator)
  public:
    // Each stands for the operation and the types that it reads.
    enum Id : int {
        Assign = 0,
        AssignCast = 1, // "set": turns the value into the target's type
        Equal = 14,
        Different = 15,
    };

    explicit QarZebEvaluatorBase(Id id) : QarZebEvaluator("QarZebEvaluatorBase"), id_(id) {}

    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;

  private:
    Id id_;
};
