#pragma once

#include "QarZebChanges.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebStep.h"
#include "QarZebSteps.h"
#include "QarZebTerm.h"
#include "QarZebWatch.h"

#include <vector>

class QarZebFctExpr;

// A tree as one row of steps, operands first, which runs without recursion.
class QarZebStepRow
{
  public:
    explicit QarZebStepRow(const QarZebFctExpr& root);
    QarZebStepRow(const QarZebStepRow&) = delete;
    ~QarZebStepRow() { QarZebValuePlaces::Change(); } // evaluators remember rows

    // Evaluates a tree in the same way, but without a row: most trees are evaluated only once.
    static void RunWithoutRow(const QarZebFctExpr& root, const QarZebEvalContext* context);

    // Whether the tree is still as it was listed.
    bool IsCurrent() const { return listedAt_ == QarZebChanges::Version(); }
    bool IsRunning() const { return running_ > 0; }

    void Run(const QarZebEvalContext* context) { RunFrom(RunPlainly(Steps(), context), context); }
    // The same in two parts. The first one computes with plain numbers, as far as that goes, and calls nobody. It gives
    // the step from which the second one goes on.
    static QarZebStep* RunPlainly(const QarZebSteps& steps, const QarZebEvalContext* context)
    {
        if (!MayRunPlainly(context)) return steps.first;
        // The last line at once: nobody could ask for it between the steps.
        static_cast<const QarZebEvalContextSimple*>(context)->SetLineno(steps.line);
        return steps.first->Run();
    }
    void RunFrom(QarZebStep* step, const QarZebEvalContext* context);

    QarZebSteps Steps() { return {&steps_.front(), &steps_.back(), line_, steps_[steps_.size() - 2].Result()}; }

    // Some functions do nothing without a context, and statements hear of what has failed before them.
    static bool MayRunPlainly(const QarZebEvalContext* context)
    {
        return context && !QarZebIsWatched() && !static_cast<const QarZebEvalContextSimple*>(context)->HasFailed();
    }

  private:
    bool IsEnd(const QarZebStep* step) const { return step == &steps_.back(); }

    std::vector<QarZebStepNode> nodes_;
    std::vector<QarZebStep> steps_; // one for each node, with a rest at the end, and here and there
    std::uint64_t listedAt_;
    int line_; // of the root
    int running_ = 0;
};
