#include "QarZebStepRow.h"

#include "QarZebFctExpr.h"
#include "QarZebTreeWalk.h"

#include <utility>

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
} // namespace

// One run over the nodes of a tree.
class QarZebStepRow::Evaluation
{
  public:
    explicit Evaluation(const QarZebEvalContext* context) : context_(context) { LookForWatchers(); }

    bool MayRunPlainly() const { return mayRunPlainly_; }
    // Evaluates a node whose operands have their values. True when these are plain numbers, which was all it needed.
    bool Do(QarZebStepNode& node)
    {
        if (mayRunPlainly_ && node.EvaluatePlainly()) return true;
        node.Term().EvalItself(context_);
        LookForWatchers(); // a function may have begun or ended a debug session
        return false;
    }

  private:
    void LookForWatchers() { mayRunPlainly_ = QarZebStepRow::MayRunPlainly(context_); }

    const QarZebEvalContext* context_;
    bool mayRunPlainly_ = false;
};

void QarZebStepRow::RunWithoutRow(const QarZebFctExpr& root, const QarZebEvalContext* context)
{
    Evaluation evaluation(context);
    ForEachEvaluated(root, [&](QarZebTerm& term) {
        QarZebStepNode node(term);
        evaluation.Do(node);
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
    for (QarZebStepNode& node : nodes_) {
        if (steps_.size() % most == most - 1) steps_.emplace_back();
        steps_.emplace_back(node);
    }
    steps_.emplace_back();
}

QarZebStepRow::~QarZebStepRow()
{
    Release();
    QarZebValuePlaces::Change(); // evaluators remember rows
}

// Whether somebody evaluates the node by itself, as the root of a tree, and then reads its value.
static bool HasOwnRow(const QarZebStepNode& node)
{
    const QarZebFctExpr* call = node.Term().AsCall();
    return call && call->Steps();
}

void QarZebStepRow::Prepare()
{
    for (QarZebStep& step : steps_) {
        if (step.IsRest()) continue;
        step.Prepare();
        if (!HasOwnRow(step.Node())) step.KeepResults();
    }
    preparedAt_ = QarZebValuePlaces::Version();
}

void QarZebStepRow::Release()
{
    if (std::exchange(preparedAt_, 0))
        for (QarZebStep& step : steps_) step.Release();
}

QarZebPlainRun QarZebStepRow::GivePlainRun()
{
    if (!IsPrepared()) return {};
    QarZebPlainRun run{&steps_.front(), &steps_.back(), line_};
    if (nodes_.back().AreValuesKnown()) {
        run.kind = nodes_.back().ResultKind();
        Last().KeepResults();
        isValueKept_ = true;
    }
    return run;
}

// Whoever runs the row this way reads the value next. If he had to ask for it, it would never stay in the step again.
void QarZebStepRow::ShowValue()
{
    if (std::exchange(isValueKept_, false) && nodes_.back().IsKeptIn(Last())) Last().ShowResults();
}

void QarZebStepRow::RunFrom(QarZebStep* step, const QarZebEvalContext* context)
{
    ShowValue();
    if (IsEnd(step)) return;
    struct Running {
        explicit Running(int& count) : count(count) { ++count; }
        ~Running() { --count; }
        int& count;
    };
    const Running running(running_);

    Evaluation evaluation(context);
    const std::uint64_t places = QarZebValuePlaces::Version();
    while (!IsEnd(step)) step = Do(step, evaluation);
    if (!preparedAt_ && places == QarZebValuePlaces::Version() && evaluation.MayRunPlainly()) Prepare();
    if (context) context->SetLineno(line_);
}

QarZebStep* QarZebStepRow::Do(QarZebStep* step, Evaluation& evaluation)
{
    if (step->IsRest()) return step + 1;
    if (!IsPrepared() || !evaluation.MayRunPlainly()) Release();
    if (preparedAt_) {
        if (QarZebStep* next = step->Run(); next != step) return next;
        if (step->IsPrepared()) Release(); // this time it can't compute, and the node reads its operands itself
    }
    if (evaluation.Do(step->Node())) Release(); // the next time it can compute
    return step + 1;
}
