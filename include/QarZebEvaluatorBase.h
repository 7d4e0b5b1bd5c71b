#pragma once

#include "QarZebEvaluator.h"

// Runs the operators of the language and the methods of texts: one object for each signature, which knows by its Id
// what to do.
class QarZebEvaluatorBase : public QarZebEvaluator
{
    QAR_CLASS(QarZebEvaluatorBase, QarZebEvaluator)
  public:
    // Each stands for the operation and the types that it reads.
    enum Id : int {
        Assign = 0,
        AssignCast = 1, // "set": turns the value into the target's type
        Power = 2,
        AddIntegers = 3,
        AddReals = 4,
        JoinTexts = 5,
        JoinTextAndReal = 6,
        SubtractIntegers = 7,
        SubtractReals = 8,
        NegateInteger = 9,
        NegateReal = 10,
        MultiplyIntegers = 11,
        MultiplyReals = 12,
        Divide = 13,
        Equal = 14,
        Different = 15,
        GreaterIntegers = 16,
        GreaterReals = 17,
        NotLessIntegers = 18,
        NotLessReals = 19,
        LessIntegers = 20,
        LessReals = 21,
        NotGreaterIntegers = 22,
        NotGreaterReals = 23,
        Search = 24,
        Extract = 25,
        Length = 26,
        ToString = 27,
        ToReal = 29,
        ToDimension = 30,
    };

    explicit QarZebEvaluatorBase(Id id) : QarZebEvaluator("QarZebEvaluatorBase"), id_(id) {}

    void Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context) override;
    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    QarZeb::Boolean DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context) override;
    QarZebPlainOperation PlainOperation() const override;
    bool TakesAnyValue() const override;

  protected:
    void Run(QarZebFctExpr& node, const QarZebEvalContext* context) override;

  private:
    // How many arguments have to be set.
    static int NbParameters(Id id);

    Id id_;
};
