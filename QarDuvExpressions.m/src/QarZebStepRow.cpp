#include "QarZebStepRow.h"

#include "QarIParmManipulator.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebTreeWalk.h"
#include "QarZebWatch.h"

#include <algorithm>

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

// Of the node and of its signature. One that gets another signature changes, too.
std::pair<unsigned, unsigned> ChangesOf(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    if (!call) return {};
    return {call->Changes(), call->Prototype() ? call->Prototype()->Changes() : 0};
}
} // namespace

// Steps

QarZebStepRow::Step::Step(QarZebTerm& term) : node_(&term), changes_(ChangesOf(term))
{
    const QarZebFctExpr* call = term.AsCall();
    if (!call || call->IsSpread() || call->HasOpenUnits() || !call->Prototype()) return;
    const QarIZebEvalTerm_var evaluator = call->Prototype()->Evaluator();
    const QarZebPlainOperation operation = evaluator ? evaluator->PlainOperation() : nullptr;
    const auto& operands = *call->SubExpressions();
    if (!operation || operands.Size() < 1 || operands.Size() > 2) return;
    resultKind_ = QarZebInst::KindOf(call->ValueType());
    if (resultKind_ > QarZebInst::Kind::Real) return;

    const auto valueOf = [](const QarIZebTerm_var& operand) { return &operand->Node().ResultVariable(); };
    first_ = valueOf(operands[1]);
    second_ = valueOf(operands[operands.Size()]);
    result_ = &call->ResultVariable();
    operation_ = operation;
}

bool QarZebStepRow::Step::IsCurrent() const { return changes_ == ChangesOf(*node_); }

// False when the values are no plain numbers, or may not be overwritten without a word.
bool QarZebStepRow::Step::FindValues()
{
    QarIZebParm* target = result_->CurrentParameter();
    target_ = target;
    a_ = first_->CurrentParameter()->PlainValue();
    b_ = second_->CurrentParameter()->PlainValue();
    place_ = target->PlaceForNumber();
    const bool isComplete = a_ && b_ && place_ && place_->GetKind() == resultKind_;
    foundAt_ = isComplete ? QarZebValuePlaces::Version() : 0;
    return isComplete;
}

// A result that has no value yet gets one as from the evaluator.
bool QarZebStepRow::Step::GiveFirstValue()
{
    QarIZebParm& target = *result_->CurrentParameter();
    if (!a_ || !b_ || target.IsSet() || target.Manipulator()) return false;
    QarZebInst number(target.Type(), resultKind_, 0);
    if (!operation_(*a_, *b_, number)) return false;
    if (resultKind_ == QarZebInst::Kind::Boolean)
        target.Valuate(number.AsBoolean());
    else if (resultKind_ == QarZebInst::Kind::Integer)
        target.Valuate(number.AsInteger());
    else
        target.Valuate(number.AsReal());
    return true;
}

inline bool QarZebStepRow::Step::RunPlainly()
{
    if (foundAt_ != QarZebValuePlaces::Version()) [[unlikely]] {
        if (!operation_) return false;
        if (!FindValues()) return GiveFirstValue();
    }
    return !place_->IsShared() && !target_->WasListenedTo() && operation_(*a_, *b_, *place_);
}

// One run over the steps of a tree.
class QarZebStepRow::Evaluation
{
  public:
    explicit Evaluation(const QarZebEvalContext* context) : context_(context) { LookForWatchers(); }

    void Run(Step& step)
    {
        lastPlain_ = mayRunPlainly_ && step.RunPlainly() ? &step.Node() : nullptr;
        if (lastPlain_) return;
        step.Node().EvalItself(context_);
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

QarZebStepRow::QarZebStepRow(const QarZebFctExpr& root) : checkedAt_(QarZebChanges::OfAll())
{
    ForEachEvaluated(root, [&](QarZebTerm& term) { steps_.emplace_back(term); });
}

bool QarZebStepRow::IsStillCurrent()
{
    if (!std::ranges::all_of(steps_, &Step::IsCurrent)) return false;
    checkedAt_ = QarZebChanges::OfAll();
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
