#pragma once

#include "QarZebChanges.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebPlainRun.h"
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
    ~QarZebStepRow();

    // Evaluates a tree in the same way, but without a row: most trees are evaluated only once.
    static void RunWithoutRow(const QarZebFctExpr& root, const QarZebEvalContext* context);

    // Whether the tree is still as it was listed.
    bool IsCurrent() const { return listedAt_ == QarZebChanges::Version(); }
    bool IsRunning() const { return running_ > 0; }

    void Run(const QarZebEvalContext* context)
    {
        QarZebStep* next = &steps_.front();
        if (IsPrepared() && MayRunPlainly(context)) {
            // The last line at once: nobody could ask for it between the steps.
            static_cast<const QarZebEvalContextSimple*>(context)->SetLineno(line_);
            next = next->Run();
        }
        if (isValueKept_ || !IsEnd(next)) RunFrom(next, context);
    }
    // Goes on from a step. Those before it have been done.
    void RunFrom(QarZebStep* step, const QarZebEvalContext* context);

    // For who runs the steps himself, and calls RunFrom when they stop before the end. The value stays in the last step
    // until somebody asks for it, or the row runs otherwise.
    QarZebPlainRun GivePlainRun();

    // Some functions do nothing without a context, and statements hear of what has failed before them.
    static bool MayRunPlainly(const QarZebEvalContext* context)
    {
        return context && !QarZebIsWatched() && !static_cast<const QarZebEvalContextSimple*>(context)->HasFailed();
    }

  private:
    // Whether the steps have their numbers at hand.
    bool IsPrepared() const { return preparedAt_ == QarZebValuePlaces::Version(); }
    void Prepare();
    bool IsEnd(const QarZebStep* step) const { return step == &steps_.back(); }
    QarZebStep& Last() { return steps_[steps_.size() - 2]; }
    void ShowValue();
    // Gives the nodes what the steps have kept.
    void Release();
    class Evaluation;
    // Does the step, and those behind it as far as they compute. Gives the next one.
    QarZebStep* Do(QarZebStep* step, Evaluation& evaluation);

    std::vector<QarZebStep> steps_; // with a rest at the end, and here and there
    std::uint64_t preparedAt_ = 0;  // version of QarZebValuePlaces
    std::vector<QarZebStepNode> nodes_;
    std::uint64_t listedAt_;
    int line_; // of the root
    int running_ = 0;
    bool isValueKept_ = false; // in the last step
};
