#include "QarZebStepRow.h"

#include "QarZebEvalContextSimple.h"
#include "QarZebParm.h"
#include "QarZebTreeWalk.h"
#include "QarZebWatch.h"

#include <algorithm>
#include <cmath>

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

// Steps

QarZebStepRow::Step::Step(QarZebTerm& node) : term(&node)
{
    const QarZebFctExpr* call = node.AsCall();
    if (!call || call->IsSpread() || call->HasOpenUnits() || !call->Prototype()) return;
    const auto& operands = *call->SubExpressions();
    if (operands.Size() < 1 || operands.Size() > 2) return;
    resultKind_ = QarZebInst::KindOf(call->ValueType());
    if (resultKind_ > QarZebInst::Kind::Real) return;
    const QarIZebEvalTerm_var evaluator = call->Prototype()->Evaluator();
    if (!evaluator) return;

    const auto valueOf = [](const QarIZebTerm_var& operand) { return &operand->Node().ResultVariable(); };
    first_ = valueOf(operands[1]);
    second_ = valueOf(operands[operands.Size()]);
    result_ = &call->ResultVariable();
    result_->CurrentParameter(); // from now on there is one
    operation_ = evaluator->PlainOperation();
}

bool QarZebStepRow::Step::HasChangedSince(std::uint64_t time) const
{
    const QarZebFctExpr* call = term->AsCall();
    return call && (call->HasChangedSince(time) || (call->Prototype() && call->Prototype()->HasChangedSince(time)));
}

// What is missing may be there the next time.
void QarZebStepRow::Step::FindValues()
{
    a_ = first_->PlainValue();
    b_ = second_->PlainValue();
    target_ = result_->PlainParameter();
    place_ = target_ ? target_->PlaceFor(resultKind_) : nullptr;
    foundAt_ = a_ && b_ && place_ ? QarZebValuePlaces::Version() : 0;
}

inline bool QarZebStepRow::Step::RunPlainly()
{
    if (!operation_) return false;
    if (foundAt_ != QarZebValuePlaces::Version()) {
        FindValues();
        if (!a_ || !b_ || !target_) return false;
    }
    const double number = operation_(*a_, *b_);
    if (std::isnan(number)) return false;
    if (!place_ || place_->IsShared() || target_->WasListenedTo()) return target_->TakeNumber(resultKind_, number);
    place_->SetNumber(number);
    return true;
}

// One run over the steps of a tree.
class QarZebStepRow::Evaluation
{
  public:
    explicit Evaluation(const QarZebEvalContext* context) : context_(context) { LookForWatchers(); }

    void Run(Step& step)
    {
        lastPlain_ = mayRunPlainly_ && step.RunPlainly() ? step.term : nullptr;
        if (lastPlain_) return;
        step.term->EvalItself(context_);
        LookForWatchers(); // a function may have begun or ended it
    }
    // Between plain steps nobody could ask the context how far the evaluation is.
    void End()
    {
        if (!lastPlain_) return;
        context_->SetLineno(lastPlain_->GetLineno());
        static_cast<const QarZebEvalContextSimple*>(context_)->SetOutputFvar(nullptr);
    }

  private:
    // Some functions do nothing without a context.
    void LookForWatchers() { mayRunPlainly_ = context_ && !QarZebIsWatched(); }

    const QarZebEvalContext* context_;
    const QarZebTerm* lastPlain_ = nullptr;
    bool mayRunPlainly_ = false;
};

void QarZebStepRow::RunWithoutRow(const QarZebFctExpr& root, const QarZebEvalContext* context)
{
    Evaluation evaluation(context);
    ForEachEvaluated(root, [&](QarZebTerm& term) {
        Step step(term);
        evaluation.Run(step);
    });
    evaluation.End();
}

// Rows

QarZebStepRow::QarZebStepRow(const QarZebFctExpr& root) : checkedAt_(QarZebChangeTime::Now())
{
    ForEachEvaluated(root, [&](QarZebTerm& term) { steps_.emplace_back(term); });
}

bool QarZebStepRow::IsUnchanged() const
{
    const auto hasChanged = [this](const Step& step) { return step.HasChangedSince(checkedAt_); };
    if (std::ranges::any_of(steps_, hasChanged)) return false;
    checkedAt_ = QarZebChangeTime::Now();
    return true;
}

void QarZebStepRow::Run(const QarZebEvalContext* context)
{
    struct Running {
        explicit Running(int& count) : count(count) { ++count; }
        ~Running() { --count; }
        int& count;
    };
    const Running running(running_);

    Evaluation evaluation(context);
    for (Step& step : steps_) evaluation.Run(step);
    evaluation.End();
}
