#include "QarZebStepNode.h"

#include "QarIParmManipulator.h"
#include "QarZebDrivers.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebFvar.h"
#include "QarZebSignature.h"
#include "QarZebStep.h"

#include <limits>

namespace
{
// Whether operations see nothing but the numbers: enumerations compare by their texts, as truth values do with others.
bool AreNumbersAlike(const QarZebInst* a, const QarZebInst* b)
{
    using Kind = QarZebInst::Kind;
    const auto isPlain = [](const QarZebInst* value) { return value && value->IsPlainNumber(); };
    return isPlain(a) && isPlain(b) && (a->GetKind() == Kind::Boolean) == (b->GetKind() == Kind::Boolean);
}

// A number that is too large is left to the full evaluation, in which the parameter refuses it.
constexpr QarZebPlainOperation assignInteger([](double source) {
    return QarZebInst::IsInRange(source) ? source : std::numeric_limits<double>::quiet_NaN();
});
} // namespace

QarZebStepNode::QarZebStepNode(QarZebTerm& term) : term_(&term)
{
    const QarZebFctExpr* call = term.AsCall();
    if (!call || call->IsSpread() || call->HasOpenUnits() || !call->Prototype()) return;
    isBlock_ = call->IsBlock();
    const QarIZebEvalTerm_var& evaluator = call->Prototype()->NodeEvaluator();
    const QarZebPlainOperation* operation = evaluator ? evaluator->PlainOperation() : nullptr;
    const int operands = call->SubExpressions()->Size();
    if (!operation || operands < 1 || operands > 2) return;
    resultKind_ = QarZebInst::KindOf(call->ValueType());
    isAssignment_ = resultKind_ > QarZebInst::Kind::Real;
    if (isAssignment_ && call->OperandMode(0) != QarIZebArg::Out) return;

    const QarZebFvar &first = call->Operand(0).ResultVariable(), &last = call->Operand(operands - 1).ResultVariable();
    first_ = isAssignment_ ? &last : &first;
    second_ = &last;
    result_ = isAssignment_ ? &first : &call->ResultVariable();
    operation_ = operation;
}

const QarZebPlainOperation& QarZebStepNode::Operation() const
{
    const bool mayBeTooLarge = isAssignment_ && target_.Kind() == QarZebInst::Kind::Integer;
    return mayBeTooLarge ? assignInteger : *operation_;
}

bool QarZebStepNode::EvaluatePlainly()
{
    if (!operation_) return isBlock_;
    if (!FindValues()) return GiveFirstValue();
    const double value = Operation().compute(a_->Number(), b_->Number());
    return !std::isnan(value) && Write(value);
}

// False when the values are no plain numbers, or may not be overwritten without a word.
bool QarZebStepNode::FindValues()
{
    foundAt_ = 0;
    QarIZebParm* target = result_->CurrentParameter();
    target_ = QarZebNumberPlace(*target);
    if (!target_ && isAssignment_) return false; // as for parameters of documents
    a_ = first_->CurrentParameter()->PlainValue();
    b_ = second_->CurrentParameter()->PlainValue();
    if (!AreNumbersAlike(a_, b_)) a_ = b_ = nullptr;
    if (!a_ || !target_ || !FitsTarget(*target)) return false;
    foundAt_ = QarZebValuePlaces::Version();
    return true;
}

// Where something drives the target, the full evaluation finds out whether the text may set it.
bool QarZebStepNode::FitsTarget(const QarIZebParm& target) const
{
    if (!isAssignment_) return target_.Kind() == resultKind_;
    return a_->Fits(target_.Kind()) && !QarZebDriverOf(target);
}

// Gives a result its first value. False when the node has to be evaluated in full.
bool QarZebStepNode::GiveFirstValue() const
{
    if (isAssignment_ || !a_) return false;
    QarIZebParm& target = *result_->CurrentParameter();
    if (target.IsSet() || target.Manipulator()) return false;
    const double value = operation_->compute(a_->Number(), b_->Number());
    if (std::isnan(value)) return false;
    QarZebExprServices::Valuate(target, resultKind_, value);
    return true;
}

bool QarZebStepNode::HasHiddenResult() const { return AreValuesKnown() && !isAssignment_ && result_->MayStayInStep(); }

bool QarZebStepNode::IsKeptIn(const QarZebStep& step) const { return result_ && result_->Keeper() == &step; }
