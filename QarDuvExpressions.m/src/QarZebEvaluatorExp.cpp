#include "QarZebEvaluatorExp.h"

#include "QarZebArgumentList.h"
#include "QarZebExprServices.h"
#include "QarZebFvar.h"
#include "QarZebRaiseExc.h"

#include <algorithm>

namespace
{
[[noreturn]] void RaiseNullPtrAccess(std::source_location place = std::source_location::current())
{
    QarZebRaiseExc::Locate(place);
    QarZebRaiseExc::RaiseNullPtrAccess();
}

const QarZebTerm& CallOf(const QarIZebTerm_var& term)
{
    if (!term) RaiseNullPtrAccess();
    return term->Node();
}
} // namespace

QarZebEvaluatorExp::QarZebEvaluatorExp(QarZebTerm* root) : root_(root), life_(QarBaseUnknown_var(root)) { Root(); }

QarVar<QarZebTerm> QarZebEvaluatorExp::Root() const
{
    if (!life_.GetComponent()) RaiseNullPtrAccess();
    return root_;
}

// A relation runs again and again on the same parameters.
void QarZebEvaluatorExp::Bind(const QarZebTerm& root, QarListValQarBaseUnknown_var* arguments) const
{
    const auto isBound = [](const QarZebFvar* variable, const QarBaseUnknown_var& argument) {
        return variable->IsBoundTo(argument);
    };
    const bool knowsAll = arguments && !bound_.empty() && static_cast<int>(bound_.size()) == root.ParameterCount();
    if (knowsAll && std::ranges::equal(bound_, *arguments, isBound)) return;
    bound_.clear();
    const_cast<QarZebEvaluatorExp*>(this)->SetParameters(arguments);
    RememberBinding(root, *arguments);
}

void QarZebEvaluatorExp::RememberBinding(const QarZebTerm& root, const QarListValQarBaseUnknown_var& arguments) const
{
    const auto fitsForGood = [](const QarIZebParm_var& parameter, const QarZebFvar& variable) {
        return parameter && parameter->PlainValue() &&
               QarZebInst::KindOf(parameter->Type()) != QarZebInst::Kind::Object &&
               QarZebExprServices::IsaKindOf(parameter, variable.ValueType());
    };
    for (int i = 1; i <= arguments.Size(); ++i) {
        const auto* variable = QarCast<QarZebFvar>((*root.FormalVars())[i]);
        if (!variable || !fitsForGood(arguments[i], *variable)) return bound_.clear();
        bound_.push_back(variable);
    }
}

void QarZebEvaluatorExp::Evaluate(const QarZebEvalContext* context) { Root()->Eval(context); }

void QarZebEvaluatorExp::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                            const QarZebEvalContext* context) const
{
    const QarVar<QarZebTerm> root = Root();
    Bind(*root, arguments);
    root->Eval(context);
    const QarIZebParm_var value = root->GetSubExpr(0)->Result();
    if (result && value) result->Valuate(value->Value());
}

void QarZebEvaluatorExp::Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const QarZebArgumentList arguments(CallOf(term));
    Do(arguments, term->Result(), context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const QarZebArgumentList arguments(CallOf(term));
    const QarVar<QarZebTerm> root = Root();
    Bind(*root, arguments);
    return root->CheckMagnitude(context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context)
{
    unit = NULL_var;
    return Root()->CheckMagnitude(context);
}
