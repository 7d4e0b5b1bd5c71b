#include "QarZebEvaluatorExp.h"

#include "QarZebArgumentList.h"
#include "QarZebRaiseExc.h"

namespace
{
[[noreturn]] void RaiseNullPtrAccess(int line)
{
    QarZebRaiseExc::Locate("QarDuvExpressions.m/src/QarZebEvaluatorExp", line);
    QarZebRaiseExc::RaiseNullPtrAccess();
}

const QarZebTerm& CallOf(const QarIZebTerm_var& term, int line)
{
    const auto* call = QarCast<QarZebTerm>(term);
    if (!call) RaiseNullPtrAccess(line);
    return *call;
}
} // namespace

QarZebEvaluatorExp::QarZebEvaluatorExp(QarZebTerm* root) : root_(root), life_(QarBaseUnknown_var(root)) { Root(51); }

QarVar<QarZebTerm> QarZebEvaluatorExp::Root(int line) const
{
    if (!life_.GetComponent()) RaiseNullPtrAccess(line);
    return root_;
}

void QarZebEvaluatorExp::Bind(QarListValQarBaseUnknown_var* arguments) const
{
    const_cast<QarZebEvaluatorExp*>(this)->SetParameters(arguments);
}

void QarZebEvaluatorExp::Evaluate(const QarZebEvalContext* context) { Root(65)->Eval(context); }

void QarZebEvaluatorExp::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                            const QarZebEvalContext* context) const
{
    const QarVar<QarZebTerm> root = Root(65);
    Bind(arguments);
    root->Eval(context);
    const QarIZebParm_var value = Result();
    if (result && value) result->Valuate(value->Value());
}

void QarZebEvaluatorExp::Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const QarZebArgumentList arguments(CallOf(term, 110));
    Do(arguments, term->Result(), context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const QarZebArgumentList arguments(CallOf(term, 161));
    Bind(arguments);
    return Root(161)->CheckMagnitude(context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context)
{
    unit = NULL_var;
    return Root(65)->CheckMagnitude(context);
}
