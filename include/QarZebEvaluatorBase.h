#pragma once

#include "QarZebEvaluator.h"

struct QarZebOperation;

// Runs the operators of the language and the methods of texts: one object for each signature, which holds its row of
// their tables.
class QarZebEvaluatorBase : public QarZebEvaluator
{
    QAR_CLASS(QarZebEvaluatorBase, QarZebEvaluator)
  public:
    // Only operations for which signatures are made on demand, for any types. The tables have all others.
    enum Id : int {
        Assign = 0,
        AssignCast = 1, // "set": turns the value into the target's type
        Equal = 14,
        Different = 15,
    };

    explicit QarZebEvaluatorBase(Id id);
    explicit QarZebEvaluatorBase(const QarZebOperation& operation);

    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    QarZeb::Boolean DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context) override;
    const QarZebPlainOperation* PlainOperation() const override;
    bool TakesAnyValue() const override;

  protected:
    void Run(QarZebFctExpr& node, const QarZebEvalContext* context) override;

  private:
    const QarZebOperation& operation_;
};
