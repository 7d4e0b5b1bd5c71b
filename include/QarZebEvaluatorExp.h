#pragma once

#include "QarSysWeakRef.h"
#include "QarZebEvaluator.h"
#include "QarZebLastArguments.h"
#include "QarZebNumberPlace.h"
#include "QarZebSteps.h"

class QarZebFvar;
class QarZebProc;

// Runs a whole expression: binds parameters to the variables of its arguments and walks the tree. The tree holds the
// signature, which holds this evaluator, so the tree itself is not held.
class QarZebEvaluatorExp : public QarZebEvaluator
{
    QAR_CLASS(QarZebEvaluatorExp, QarZebEvaluator)
  public:
    // The root is a QarZebProc.
    explicit QarZebEvaluatorExp(QarZebTerm* root);

    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    void Evaluate(const QarZebEvalContext* context) override;
    QarZeb::Boolean CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context) override;
    // The expression as the function that a node calls.
    void Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context) override;
    QarZeb::Boolean CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context) override;

  protected:
    QarZebTerm& Expr() const override;

  private:
    // Raises when it is gone.
    QarZebProc& Root() const;
    // Whether these are the same parameters as before: a relation runs again and again.
    bool IsBoundTo(const QarListValQarBaseUnknown_var* arguments) const;
    void Bind(const QarZebProc& root, QarListValQarBaseUnknown_var* arguments) const;
    [[gnu::noinline]] void RunInFull(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context, QarZebStep* next) const;
    void Remember(const QarZebProc& root) const;
    [[gnu::noinline]] void GiveTo(QarIZebParm& result) const;

    QarZebProc* root_;
    QarBaseUnknown_WR life_; // null once the tree is gone
    // What each evaluation touches is together.
    mutable QarZebLastArguments last_;
    mutable std::uint64_t boundAt_ = 0; // since when the tree's variables hold them, whatever their values are
    // Valid as long as the variables hold them: the steps of the tree, if they are all that an evaluation needs, the
    // parameter that got the value the last time, and its place there.
    mutable QarZebSteps steps_;
    mutable const QarIZebParm* taker_ = nullptr;
    mutable QarZebNumberPlace place_;
};
