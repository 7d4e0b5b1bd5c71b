#include "QarZebEvaluator.h"

#include "QarAssertion.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIParmManipulator.h"
#include "QarIZebMKS.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebArgumentList.h"
#include "QarZebContext.h"
#include "QarZebFctExpr.h"
#include "QarZebNodeInContext.h"
#include "QarZebRaiseExc.h"
#include "QarZebSourceText.h"
#include "QarZebStopEvaluationError.h"

#include <bit>
#include <cstdint>

namespace
{
// Evaluators run nodes that have a signature.
QarZebFctExpr& NodeOf(const QarIZebTerm_var& term)
{
    QarZebFctExpr* node = term ? term->Node().AsCall() : nullptr;
    if (!node) QarZebRaiseExc::RaiseNullPtrAccess();
    return *node;
}

// Whether a method is called on a parameter without object. ValuatePointer may be: it gives the pointer its object.
bool LacksItsObject(const QarZebSignature& signature, const QarListValQarBaseUnknown_var& arguments,
                    const QarZebEvalContext* context)
{
    if (signature.Notation() != QarIZebSignature::MethodMode || !arguments.Size()) return false;
    const QarIZebParm_var object = arguments[1];
    if ((object && object->IsSet()) || signature.Name() == "ValuatePointer") return false;
    QarDuvEvaluationError::RaiseMethodOnNullObject(signature.Name(), object, context);
    return true;
}

// Such a statement isn't run: it would go on with what the failed calculation has left.
bool IsStatementWithFailure(const QarZebFctExpr& node, const QarZebEvalContextSimple& context)
{
    if (node.ValueType() != QarParmDictionary::VoidType || !node.EvaluatesOperands()) return false;
    bool hasFailed = false;
    for (int i = 1; i <= node.SubExpressions()->Size(); ++i) hasFailed |= context.HasOperandFailed(i);
    return hasFailed;
}

// Only the run tells what an item of a list or an attribute without type is.
bool MayBeNumber(const QarIZebParm_var& argument)
{
    if (!argument) return true;
    if (const QarZebInst* plain = argument->PlainValue()) return plain->IsNumber() || plain->IsNull();
    const bool isOpen = argument->Type() == QarZebContext::UndefinedType;
    return !isOpen || !argument->IsSet() ||
           QarZebInst::KindOf(argument->Value()->Type()) <= QarZebInst::Kind::Enumeration;
}

// What the function reads that argument as; null for one that it writes, and for the value behind an attribute's
// object.
QarIZebType_var TypeRead(const QarZebSignature& signature, int position)
{
    const int declared = signature.PrototypeSize();
    if (!declared || (position > declared && !signature.HasVariableArgNb())) return NULL_var;
    const QarIZebArg_var argument = (*signature.Prototype())[std::min(position, declared)]; // the last one repeats
    return argument->GetMode() == QarIZebArg::Out ? QarIZebType_var() : argument->Type();
}

// Whether a text or an object stands where a number is declared. Raises an error for the first one.
bool HasMisfit(const QarZebSignature& signature, const QarListValQarBaseUnknown_var& arguments,
               const QarZebEvalContext* context)
{
    for (int i = 1; i <= arguments.Size(); ++i) {
        const QarIZebParm_var given = arguments[i];
        if (MayBeNumber(given)) continue;
        const QarIZebType_var type = TypeRead(signature, i);
        if (QarZebInst::KindOf(type) > QarZebInst::Kind::Real) continue;
        QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::BadTypeText(given->Value()->Type(), type),
                                              context);
        return true;
    }
    return false;
}

// A quantity of any kind whose unit only the run tells.
bool IsOfAnyUnit(const QarIZebParm_var& parameter)
{
    return parameter && parameter->Type() == QarParmDictionary::DimensionType &&
           !QarIZebMKS_var(parameter)->GetMKS()->IsKnown();
}

// Tells of an error once, where it arose. The error itself goes on.
void ReportError(const QarZebExpr& node, QarError& error, const QarZebEvalContext* context)
{
    constexpr const char* catalog = "QarJuxGeneralMessages";

    if (error.IsReported()) return;
    error.SetReported();
    QarUnicodeString text = error.GetNLSMessage();
    const bool isStatement = node.Prototype()->Notation() == QarIZebSignature::PrinterMode; // its line says enough
    if (!isStatement)
        text = (QarGetNlsString(catalog, "EvaluationError.ComingFrom") + QarZebSourceOf(node, context) + "." +
                QarGetNlsString(catalog, "EvaluationError.DueTo") + text)
                   .Strip(1, ' ');
    if (context) context->SetLineno(node.GetLineno());
    QarDuvEvaluationError::RaiseInContext(text, context);
}

// Takes away the value that the result of a node has from its last evaluation, so that functions needn't unset their
// result when they fail. A number is only overwritten with a mark at first, since nearly always the next one comes in
// the same place. A result that has listeners or limits keeps its value, and so does any when errors are dropped.
class FormerValue
{
  public:
    FormerValue(QarIZebParm& result, bool isKept) : result_(result)
    {
        if (isKept) return;
        if (QarZebInst* number = result.PlaceForNumber())
            number->SetNumber(std::bit_cast<double>(mark));
        else if (!result.WasListenedTo() && !result.Manipulator())
            result.Unset();
    }
    FormerValue(const FormerValue&) = delete;
    FormerValue& operator=(const FormerValue&) = delete;
    ~FormerValue()
    {
        const QarZebInst* value = result_.PlainValue();
        if (value && std::bit_cast<std::uint64_t>(value->Number()) == mark) result_.Unset();
    }

  private:
    static constexpr std::uint64_t mark = 0x7ff8'0f04'3e40'0a1d; // a NaN that no calculation gives

    QarIZebParm& result_;
};
} // namespace

// Sets the node that the evaluator evaluates, and puts the former one back at the end.
class QarZebEvaluator::CurrentTerm
{
  public:
    CurrentTerm(QarZebEvaluator& evaluator, QarZebTerm& term)
        : evaluator_(evaluator), former_(std::exchange(evaluator.current_, &term))
    {
    }
    ~CurrentTerm() { evaluator_.current_ = former_; }

  private:
    QarZebEvaluator& evaluator_;
    QarVar<QarZebTerm> former_;
};

QarZebTerm& QarZebEvaluator::Expr() const
{
    if (!current_) QarZebRaiseExc::RaiseNullPtrAccess();
    return *current_;
}

// Operands

int QarZebEvaluator::NbTerms() const
{
    const auto* operands = Expr().SubExpressions();
    return operands ? operands->Size() : 0;
}

void QarZebEvaluator::Assign(int i, const QarIZebParm_var& parameter)
{
    const int count = ParmNumber();
    if (i < 0 || i >= count) QarZebRaiseExc::RaiseBoundError(0, count, i);
    QarIZebFvar_var((*Expr().FormalVars())[i + 1])->Assign(parameter);
}

void QarZebEvaluator::SetParameters(QarListValQarBaseUnknown_var* arguments)
{
    QAR_ASSERT(arguments);
    const int count = ParmNumber();
    if (arguments->Size() != count) QarZebRaiseExc::RaiseBoundError(0, count, arguments->Size());
    const QarListValQarBaseUnknown_var &variables = *Expr().FormalVars(), &parameters = *arguments;
    for (int i = 1; i <= count; ++i) QarIZebFvar_var(variables[i])->Assign(parameters[i]);
}

void QarZebEvaluator::Push(const QarIZebParm_var&) { QarZebRaiseExc::RaiseInvalidType(); }

void QarZebEvaluator::Clear()
{
    for (const QarIZebFvar_var variable : *Expr().FormalVars()) variable->Unset();
}

// Evaluating a node

void QarZebEvaluator::DoFor(const QarZebSignature& signature, QarListValQarBaseUnknown_var* arguments,
                            const QarIZebParm_var& result, const QarZebEvalContext* context) const
{
    const bool isRefused = arguments && !TakesAnyValue() && HasMisfit(signature, *arguments, context);
    if (!isRefused) Do(arguments, result, context);
}

void QarZebEvaluator::EvalSubTerm(int i, const QarZebEvalContext* context)
{
    QarZebTerm& node = Expr();
    node.EvalSubTerm(i, context);
    if (context) context->SetLineno(node.GetLineno());
}

void QarZebEvaluator::Run(QarZebFctExpr& node, const QarZebEvalContext* context)
{
    const auto* simple = static_cast<const QarZebEvalContextSimple*>(context);
    const QarZebArgumentList arguments(node);
    const QarIZebParm_var result = node.Result();
    const FormerValue former(*result, simple && simple->DropsErrors());
    const bool isRefused = LacksItsObject(*node.Prototype(), *arguments, context) ||
                           (node.HasOpenUnits() && !node.HasFittingUnits(context)) ||
                           (simple && simple->HasFailed() && !TakesAnyValue() && IsStatementWithFailure(node, *simple));
    if (!isRefused) DoFor(*node.Prototype(), arguments, result, context);
}

void QarZebEvaluator::Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    QarZebFctExpr& node = NodeOf(term);
    const auto* simple = static_cast<const QarZebEvalContextSimple*>(context);
    const bool dropsErrors = simple && simple->DropsErrors();
    std::optional<QarErrorScope> dropped;
    if (dropsErrors) dropped.emplace(QarErrorScope::Forget);

    const CurrentTerm current(*this, node);
    const QarZebNodeInContext inContext(simple, node);
    node.SetHasToldError(false);
    try {
        Run(node, context);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        throw;
    } catch (const QarDuvEvaluationError::ThrowSmartPtr&) {
        throw; // tells all
    } catch (const QarError::ThrowSmartPtr& error) {
        if (dropsErrors) return;
        ReportError(node, *error.operator->(), context);
        throw;
    }
}

QarZeb::Boolean QarZebEvaluator::CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    QarZebExpr& node = NodeOf(term);
    const CurrentTerm current(*this, node);
    const QarZebArgumentList arguments(node);
    if (std::ranges::any_of(*arguments, IsOfAnyUnit)) return QarZeb::True;
    const QarZebNodeInContext inContext(static_cast<const QarZebEvalContextSimple*>(context), node);
    if (context) {
        context->SetSignature(node.Signature());
        context->SetLineno(node.GetLineno());
    }
    return DoCheckMagnitude(arguments, node.Result(), context);
}
