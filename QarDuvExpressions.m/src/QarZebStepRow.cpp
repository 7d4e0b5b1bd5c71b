#include "QarZebStepRow.h"

#include "QarIParmManipulator.h"
#include "QarZebDrivers.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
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

// Whether operations see nothing but the numbers: enumerations compare by their texts, as truth values do with others.
bool AreNumbersAlike(const QarZebInst* a, const QarZebInst* b)
{
    using Kind = QarZebInst::Kind;
    const auto isPlain = [](const QarZebInst* value) { return value && value->IsPlainNumber(); };
    return isPlain(a) && isPlain(b) && (a->GetKind() == Kind::Boolean) == (b->GetKind() == Kind::Boolean);
}

// Assigns a number where it lies. No number: the parameter has to be asked, which may refuse it.
double PassNumber(double, double source) { return source; }
double PassInteger(double, double source) { return QarZebInst::IsInRange(source) ? source : std::nan(""); }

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
    if (call->IsBlock()) way_ = BlockEnd;
    const QarIZebEvalTerm_var& evaluator = call->Prototype()->NodeEvaluator();
    const QarZebPlainOperation operation = evaluator ? evaluator->PlainOperation() : nullptr;
    const int operands = call->SubExpressions()->Size();
    if (!operation || operands < 1 || operands > 2) return;
    resultKind_ = QarZebInst::KindOf(call->ValueType());
    const bool assigns = resultKind_ > QarZebInst::Kind::Real;
    if (assigns && call->OperandMode(0) != QarIZebArg::Out) return;

    const QarZebFvar &first = call->Operand(0).ResultVariable(), &last = call->Operand(operands - 1).ResultVariable();
    first_ = assigns ? &last : &first;
    second_ = &last;
    result_ = assigns ? &first : &call->ResultVariable();
    compute_ = operation;
    way_ = assigns ? Assignment : Computation;
}

bool QarZebStepRow::Step::IsCurrent() const { return changes_ == ChangesOf(*node_); }

// False when the values are no plain numbers, or may not be overwritten without a word.
bool QarZebStepRow::Step::FindValues()
{
    QarIZebParm* target = result_->CurrentParameter();
    place_ = target->PlaceForNumber();
    if (!place_ && way_ == Assignment) return false; // as for parameters of documents
    a_ = first_->CurrentParameter()->PlainValue();
    b_ = second_->CurrentParameter()->PlainValue();
    if (!AreNumbersAlike(a_, b_)) a_ = b_ = nullptr;
    if (way_ == Assignment) compute_ = place_->GetKind() == QarZebInst::Kind::Integer ? &PassInteger : &PassNumber;
    held_ = place_;
    target_ = target->Identity();
    const bool isComplete = a_ && place_ && FitsTarget(*target);
    foundAt_ = isComplete ? QarZebValuePlaces::Version() : 0;
    return isComplete;
}

// Who assigns to a parameter that something else drives is asked about it in full.
bool QarZebStepRow::Step::FitsTarget(const QarIZebParm& target) const
{
    if (way_ == Computation) return place_->GetKind() == resultKind_;
    return a_->Fits(place_->GetKind()) && !QarZebDriverOf(target);
}

// A result that has no value yet gets one as from the evaluator.
bool QarZebStepRow::Step::GiveFirstValue() const
{
    QarIZebParm& target = *result_->CurrentParameter();
    if (way_ != Computation || !a_ || target.IsSet() || target.Manipulator()) return false;
    const double value = compute_(a_->Number(), b_->Number());
    if (std::isnan(value)) return false;
    QarZebExprServices::Valuate(target, resultKind_, value);
    return true;
}

inline bool QarZebStepRow::Step::RunPlainly(Computed& last)
{
    if (!HasFound()) [[unlikely]] {
        last = {};
        if (!compute_) return way_ == BlockEnd;
        if (!FindValues()) return GiveFirstValue();
    }
    return Compute(last);
}

// Between plain steps nobody could ask the context how far the evaluation is.
static void EndPlainly(const QarZebTerm& last, const QarZebEvalContext& context)
{
    const auto& simple = static_cast<const QarZebEvalContextSimple&>(context);
    simple.SetLineno(last.GetLineno());
    simple.SetOutputFvar(nullptr);
}

// One run over the steps of a tree.
class QarZebStepRow::Evaluation
{
  public:
    explicit Evaluation(const QarZebEvalContext* context) : context_(context) { LookForWatchers(); }

    void Run(Step& step)
    {
        lastPlain_ = mayRunPlainly_ && step.RunPlainly(computed_) ? &step.Node() : nullptr;
        if (lastPlain_) return;
        computed_ = {};
        step.Node().EvalItself(context_);
        LookForWatchers(); // a function may have begun or ended it
    }
    void End()
    {
        if (lastPlain_) EndPlainly(*lastPlain_, *context_);
    }

  private:
    // Some functions do nothing without a context, and statements hear of what has failed before them.
    void LookForWatchers() { mayRunPlainly_ = context_ && !QarZebIsWatched() && !HasFailed(); }
    bool HasFailed() const { return static_cast<const QarZebEvalContextSimple*>(context_)->HasFailed(); }

    const QarZebEvalContext* context_;
    const QarZebTerm* lastPlain_ = nullptr;
    Computed computed_;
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
    onlyComputes_ = std::ranges::all_of(steps_, &Step::Computes);
}

bool QarZebStepRow::IsStillCurrent()
{
    if (!std::ranges::all_of(steps_, &Step::IsCurrent)) return false;
    checkedAt_ = QarZebChanges::OfAll();
    return true;
}

void QarZebStepRow::Run(const QarZebEvalContext* context)
{
    if (Compute(context).place) return;
    struct Running {
        explicit Running(int& count) : count(count) { ++count; }
        ~Running() { --count; }
        int& count;
    };
    const Running running(running_);

    Evaluation evaluation(context);
    for (Step& step : steps_) evaluation.Run(step);
    evaluation.End();
    if (onlyComputes_) computesAt_ = std::ranges::all_of(steps_, &Step::HasFound) ? QarZebValuePlaces::Version() : 0;
}

QarZebStepRow::Computed QarZebStepRow::Compute(const QarZebEvalContext* context)
{
    const bool isReady = computesAt_ == QarZebValuePlaces::Version() && IsCurrent();
    if (!isReady || !context || QarZebIsWatched()) return {};
    Computed last;
    for (Step& step : steps_)
        if (!step.Compute(last)) return {};
    EndPlainly(steps_.back().Node(), *context);
    return last;
}
