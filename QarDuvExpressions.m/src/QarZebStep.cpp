#include "QarZebStep.h"

#include "QarIParmManipulator.h"
#include "QarZebDrivers.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebFvar.h"
#include "QarZebSignature.h"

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

QarZebStepNode::QarZebStepNode(QarZebTerm& node) : term(node)
{
    const QarZebFctExpr* call = term.AsCall();
    if (!call || call->IsSpread() || call->HasOpenUnits() || !call->Prototype()) return;
    isBlock = call->IsBlock();
    const QarIZebEvalTerm_var& evaluator = call->Prototype()->NodeEvaluator();
    const QarZebPlainOperation* plain = evaluator ? evaluator->PlainOperation() : nullptr;
    const int operands = call->SubExpressions()->Size();
    if (!plain || operands < 1 || operands > 2) return;
    resultKind = QarZebInst::KindOf(call->ValueType());
    isAssignment = resultKind > QarZebInst::Kind::Real;
    if (isAssignment && call->OperandMode(0) != QarIZebArg::Out) return;

    const QarZebFvar &begin = call->Operand(0).ResultVariable(), &last = call->Operand(operands - 1).ResultVariable();
    first = isAssignment ? &last : &begin;
    second = &last;
    result = isAssignment ? &begin : &call->ResultVariable();
    operation = plain;
}

QarZebStep::QarZebStep(const QarZebStepNode& node) : node_(&node)
{
    if (node.isBlock) way_ = &Skip; // its statements have done all
    if (node.operation) way_ = node.operation->way;
}

// False when the values are no plain numbers, or may not be overwritten without a word.
bool QarZebStep::FindValues()
{
    foundAt_ = 0;
    a_ = b_ = nullptr;
    QarIZebParm* target = node_->result->CurrentParameter();
    target_ = QarZebNumberPlace(*target);
    if (!target_ && node_->isAssignment) return false; // as for parameters of documents
    const QarZebInst *first = node_->first->CurrentParameter()->PlainValue(),
                     *second = node_->second->CurrentParameter()->PlainValue();
    if (!AreNumbersAlike(first, second)) return false;
    a_ = &first->Number();
    b_ = &second->Number();
    if (node_->second->IsConst())
        b_ = &(constant_ = *b_);
    else if (node_->first->IsConst())
        a_ = &(constant_ = *a_);
    if (!target_ || !FitsTarget(*target, *first)) return false;
    const bool mayBeTooLarge = node_->isAssignment && target_.Kind() == QarZebInst::Kind::Integer;
    way_ = mayBeTooLarge ? assignInteger.way : node_->operation->way;
    foundAt_ = QarZebValuePlaces::Version();
    return true;
}

// Where something drives the target, the full evaluation finds out whether the text may set it.
bool QarZebStep::FitsTarget(const QarIZebParm& target, const QarZebInst& source) const
{
    if (!node_->isAssignment) return target_.Kind() == node_->resultKind;
    return source.Fits(target_.Kind()) && !QarZebDriverOf(target);
}

QarZebStep* QarZebStep::FindAndRun()
{
    const bool canRun = !node_->operation || foundAt_ == QarZebValuePlaces::Version() || FindValues();
    if (canRun) return Run();
    return GiveFirstValue() ? this + 1 : this;
}

// Gives a result its first value. False when the node has to be evaluated in full.
bool QarZebStep::GiveFirstValue() const
{
    if (node_->isAssignment || !a_) return false;
    QarIZebParm& target = *node_->result->CurrentParameter();
    if (target.IsSet() || target.Manipulator()) return false;
    const double value = node_->operation->compute(*a_, *b_);
    if (std::isnan(value)) return false;
    QarZebExprServices::Valuate(target, node_->resultKind, value);
    return true;
}
