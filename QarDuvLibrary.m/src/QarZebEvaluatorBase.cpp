#include "QarZebEvaluatorBase.h"

#include "QarDuvEvaluationError.h"
#include "QarMsgCatalog.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebNumberOperators.h"
#include "QarZebRaiseExc.h"
#include "QarZebTextOperations.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
// A long sum of texts would keep all its beginnings.
void ForgetTextSoFar(const QarIZebTerm& sum)
{
    const QarIZebTerm_var first = sum.GetSubExpr(0);
    const QarZebFctExpr* beginning = first->Node().AsCall();
    if (beginning && beginning->Name() == "+") first->Result()->Unset();
}

// Unset values equal each other and nothing else.
bool AreEqual(const QarIZebInst_var& first, const QarIZebInst_var& second)
{
    if (!first || !second) return !first && !second;
    return QarZebValueServices::RelativeCompare(first, second) != 0;
}

template <bool equal>
double CompareNumbers(double first, double second)
{
    return QarZebValueServices::RelativeCompare(first, second, 1e-8) == equal;
}

void RefusePower(double base, double exponent, const QarZebEvalContext* context)
{
    const QarZebPowerError* error = QarZebPowerError::Of(base, exponent);
    const QarUnicodeString text = QarMsgCatalog::BuildMessage(
        QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName, error->key, nullptr, 0, error->text);
    QarDuvEvaluationError::RaiseInContext(text, context);
}

// Who goes on after the error finds a huge number of the right sign.
void RefuseDivision(double dividend, QarIZebParm& result, const QarZebEvalContext* context)
{
    constexpr double huge = 1e9;
    if (QarZebValueServices::AbsoluteCompare(dividend, 0, 1e-99))
        result.Valuate(0);
    else
        result.Valuate(dividend > 0 ? huge : -huge);
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "DividedBy0", {},
                                          context);
}

// What an assignment gives. A failed calculation leaves no value.
QarIZebParm_var Source(const QarIZebParm_var& operand, const QarZebEvalContext* context)
{
    const auto* simple = static_cast<const QarZebEvalContextSimple*>(context);
    return simple && simple->HasOperandFailed(2) ? QarIZebParm_var() : operand;
}
} // namespace

int QarZebEvaluatorBase::NbParameters(Id id)
{
    switch (id) {
    case Extract:
        return 3;
    case NegateInteger:
    case NegateReal:
    case Length:
    case ToString:
    case ToReal:
        return 1;
    default:
        return 2;
    }
}

// The target of an assignment reads the text, and values of any types can be told apart.
bool QarZebEvaluatorBase::TakesAnyValue() const
{
    constexpr Id operations[] = {Assign, AssignCast, Equal, Different, ToString};
    return std::ranges::find(operations, id_) != std::end(operations);
}

QarZebPlainOperation QarZebEvaluatorBase::PlainOperation() const
{
    if (id_ == Assign) return [](double, double source) { return source; };
    if (id_ == Equal) return &CompareNumbers<true>;
    if (id_ == Different) return &CompareNumbers<false>;
    const QarZebNumberOperator* numbers = QarZebNumberOperator::Of(id_);
    return numbers ? numbers->compute : nullptr;
}

void QarZebEvaluatorBase::Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    QarZebEvaluator::Eval(term, context);
    if (id_ == JoinTexts || id_ == JoinTextAndReal) ForgetTextSoFar(*term);
}

// An assignment has no result, and looks at its operands itself.
void QarZebEvaluatorBase::Run(QarZebFctExpr& node, const QarZebEvalContext* context)
{
    if (id_ == Assign && !node.HasOpenUnits())
        QarZebExprServices::Valuation(node.Parameter(0), Source(node.Parameter(1), context), context);
    else
        QarZebEvaluator::Run(node, context);
}

void QarZebEvaluatorBase::Do(QarListValQarBaseUnknown_var* list, const QarIZebParm_var& result,
                             const QarZebEvalContext* context) const
{
    if (!list || !result) return;
    const QarZebArguments arguments(list);
    switch (id_) {
    case Assign:
        QarZebExprServices::Valuation(arguments.Parameter(1), Source(arguments.Parameter(2), context), context);
        return;
    case AssignCast:
        QarZebExprServices::ValuationSet(arguments.Parameter(1), Source(arguments.Parameter(2), context), context);
        return;
    case Equal:
        return result->Valuate(QarZeb::Boolean(AreEqual(arguments.Value(1), arguments.Value(2))));
    case Different:
        return result->Valuate(QarZeb::Boolean(!AreEqual(arguments.Value(1), arguments.Value(2))));
    default:
        break;
    }
    bool areSet = true;
    for (int i = 1; i <= NbParameters(id_); ++i) areSet = areSet && arguments.Value(i);

    if (const QarZebTextOperation* texts = QarZebTextOperation::Of(id_))
        return areSet ? texts->run(arguments, *result, context) : texts->runUnset(*result);
    const QarZebNumberOperator* numbers = QarZebNumberOperator::Of(id_);
    if (!numbers) QarZebRaiseExc::RaiseAssertFailed();
    if (!areSet) return numbers->runUnset(*result);
    const QarIZebInst_var first = arguments.Value(1), second = arguments.Value(NbParameters(id_));
    if (numbers->run(*first, *second, *result)) return;
    if (id_ == Power)
        RefusePower(first->AsReal(), second->AsReal(), context);
    else
        RefuseDivision(first->AsReal(), *result, context);
}
