#include "QarZebEvaluatorExp.h"

#include "QarZebArgumentList.h"
#include "QarZebExprServices.h"
#include "QarZebParm.h"
#include "QarZebProc.h"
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

QarZebEvaluatorExp::QarZebEvaluatorExp(QarZebTerm* root)
    : root_(QarCast<QarZebProc>(root)), life_(QarBaseUnknown_var(root_))
{
    Root();
}

QarZebProc& QarZebEvaluatorExp::Root() const
{
    if (!life_.GetComponent()) RaiseNullPtrAccess();
    return *root_;
}

QarZebTerm& QarZebEvaluatorExp::Expr() const { return Root(); }

inline bool QarZebEvaluatorExp::IsBound(const QarZebProc& root, const QarListValQarBaseUnknown_var& arguments) const
{
    const auto holds = [](const Binding& binding, const QarBaseUnknown* argument) {
        return argument == binding.argument && binding.variable->CurrentParameter() == binding.parameter;
    };
    const bool knowsAll = static_cast<int>(bound_.size()) == root.ParameterCount();
    return knowsAll && std::ranges::equal(bound_, arguments, holds);
}

void QarZebEvaluatorExp::Bind(const QarZebProc& root, QarListValQarBaseUnknown_var* arguments) const
{
    bound_.clear();
    const_cast<QarZebEvaluatorExp*>(this)->SetParameters(arguments);
    RememberBinding(root, *arguments);
}

void QarZebEvaluatorExp::RememberBinding(const QarZebProc& root, const QarListValQarBaseUnknown_var& arguments) const
{
    const auto fitsForGood = [](const QarIZebParm_var& parameter, const QarZebFvar& variable) {
        return parameter && parameter->PlainValue() &&
               QarZebInst::KindOf(parameter->Type()) != QarZebInst::Kind::Object &&
               QarZebExprServices::IsaKindOf(parameter, variable.ValueType());
    };
    for (int i = 1; i <= arguments.Size(); ++i) {
        const auto* variable = QarCast<QarZebFvar>((*root.FormalVars())[i]);
        if (!variable || !fitsForGood(arguments[i], *variable)) return bound_.clear();
        bound_.push_back({variable, arguments[i], variable->CurrentParameter()});
    }
}

void QarZebEvaluatorExp::Evaluate(const QarZebEvalContext* context) { QarVar<QarZebProc>(&Root())->Eval(context); }

void QarZebEvaluatorExp::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                            const QarZebEvalContext* context) const
{
    const QarVar<QarZebProc> root = &Root(); // held while it runs
    if (!arguments || !IsBound(*root, *arguments)) Bind(*root, arguments);
    root->Eval(context);
    if (result) result->Valuate(root->BodyVariable().Value());
}

void QarZebEvaluatorExp::Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const QarZebArgumentList arguments(CallOf(term));
    Do(arguments, term->Result(), context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const QarZebArgumentList arguments(CallOf(term));
    const QarVar<QarZebProc> root = &Root(); // held while it runs
    if (!arguments || !IsBound(*root, *arguments)) Bind(*root, arguments);
    return root->CheckMagnitude(context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context)
{
    unit = NULL_var;
    return QarVar<QarZebProc>(&Root())->CheckMagnitude(context);
}
