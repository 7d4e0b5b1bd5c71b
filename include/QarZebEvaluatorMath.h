#pragma once

#include "QarZebEvaluator.h"

struct QarZebOperation;

// Runs the mathematical functions of the language: one object for each signature, which holds its row of their table.
// Angles are in radians, quantities in storage units.
class QarZebEvaluatorMath : public QarZebEvaluator
{
    QAR_CLASS(QarZebEvaluatorMath, QarZebEvaluator)
  public:
    enum Id : int { Floor = 16 }; // the table tells the others

    explicit QarZebEvaluatorMath(Id id);
    explicit QarZebEvaluatorMath(const QarZebOperation& function);

    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    QarZeb::Boolean DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context) override;
    const QarZebPlainOperation* PlainOperation() const override;

  private:
    const QarZebOperation& function_;
};
