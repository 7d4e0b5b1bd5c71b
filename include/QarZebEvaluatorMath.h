#pragma once

#include "QarZebEvaluator.h"

// Runs the mathematical functions of the language: one object for each signature, which knows by its Id what to
// compute. Angles are in radians, quantities in storage units.
class QarZebEvaluatorMath : public QarZebEvaluator
{
    QAR_CLASS(QarZebEvaluatorMath, QarZebEvaluator)
  public:
    enum Id : int {
        Cos = 0,
        Tan = 1,
        Sin = 2,
        Sqrt = 3,
        Asin = 4,
        Acos = 5,
        Atan = 6,
        Sinh = 7,
        Cosh = 8,
        Tanh = 9,
        Log = 10,
        Ln = 11,
        Exp = 12,
        Abs = 13,
        Ceil = 14,
        Round = 15,
        Floor = 16,
        Mod = 19,
        Acosh = 20,
        Asinh = 21,
        Atanh = 22,
        Not = 24,
        RoundInUnit = 25, // to a number of decimals
    };

    explicit QarZebEvaluatorMath(Id id);

    // Declares them all.
    static void AddFunctions(const char* package);

    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    QarZeb::Boolean DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context) override;
    QarZebPlainOperation PlainOperation() const override;

  private:
    struct Function;
    static const Function functions_[];

    const Function* function_; // null for an Id without function
};
