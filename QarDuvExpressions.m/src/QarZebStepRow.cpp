#include "QarZebStepRow.h"

#include "QarUndoneSince.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebFctExpr.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebTreeWalk.h"

namespace
{
// The nodes of a tree that an evaluation of its root passes, operands first. Variables have values.
template <class Visit>
void ForEachEvaluated(const QarZebFctExpr& root, const Visit& visit)
{
    const auto evaluatesOperands = [](const QarZebFctExpr& node) { return node.EvaluatesOperands(); };
    for (QarZebTreeWalk walk(root, evaluatesOperands); QarZebTerm* term = walk.Next();)
        if (!term->AsVariable()) visit(*term);
}

// One run over the steps of a tree.
class Evaluation
{
  public:
    explicit Evaluation(const QarZebEvalContext* context)
        : context_(context), undone_(context ? static_cast<const QarZebEvalContextSimple*>(context)->Undone() : nullptr)
    {
        LookForWatchers();
    }

    // Does the step, and those behind it as far as they compute with plain numbers. Gives the next one.
    QarZebStep* Do(QarZebStep* step)
    {
        if (step->IsRest()) return step + 1;
        if (undone_ && *undone_) QarError::Throw(new QarZebStopEvaluationError(0));
        if (mayRunPlainly_)
            if (QarZebStep* next = step->FindAndRun(); next != step) return next;
        step->Node().EvalItself(context_);
        LookForWatchers(); // a function may have begun or ended a debug session
        return step + 1;
    }

  private:
    void LookForWatchers() { mayRunPlainly_ = QarZebStepRow::MayRunPlainly(context_); }

    const QarZebEvalContext* context_;
    const QarUndoneSince* undone_;
    bool mayRunPlainly_ = false;
};
} // namespace

void QarZebStepRow::RunWithoutRow(const QarZebFctExpr& root, const QarZebEvalContext* context)
{
    Evaluation evaluation(context);
    ForEachEvaluated(root, [&](QarZebTerm& term) {
        const QarZebStepNode node(term);
        QarZebStep stepAndRest[] = {QarZebStep(node), {}};
        evaluation.Do(stepAndRest);
    });
    if (context) context->SetLineno(root.GetLineno());
}

QarZebStepRow::QarZebStepRow(const QarZebFctExpr& root) : listedAt_(QarZebChanges::Version()), line_(root.GetLineno())
{
    constexpr std::size_t most = 200; // without a rest
    ForEachEvaluated(root, [&](QarZebTerm& term) {
        nodes_.emplace_back(term);
        if (QarZebFctExpr* call = term.AsCall()) call->EnterRow();
    });
    steps_.reserve(nodes_.size() + nodes_.size() / (most - 1) + 1);
    for (const QarZebStepNode& node : nodes_) {
        if (steps_.size() % most == most - 1) steps_.emplace_back();
        steps_.emplace_back(node);
    }
    steps_.emplace_back();
}

void QarZebStepRow::RunFrom(QarZebStep* step, const QarZebEvalContext* context)
{
    if (IsEnd(step)) return;
    struct Running {
        explicit Running(int& count) : count(count) { ++count; }
        ~Running() { --count; }
        int& count;
    };
    const Running running(running_);

    Evaluation evaluation(context);
    while (!IsEnd(step)) step = evaluation.Do(step);
    if (context) context->SetLineno(line_);
}
