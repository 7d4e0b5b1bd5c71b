#include "QarZebEvaluatorExp.h"

#include "QarZebArgumentList.h"
#include "QarZebRaiseExc.h"

QarZebEvaluatorExp::QarZebEvaluatorExp(QarZebTerm* root) : root_(root), life_(QarBaseUnknown_var(root)) { Root(51); }

QarVar<QarZebTerm> QarZebEvaluatorExp::Root(int line) const
{
    if (life_.GetComponent()) return root_;
    QarZebRaiseExc::Locate("QarDuvExpressions.m/src/QarZebEvaluatorExp", line);
    QarZebRaiseExc::RaiseNullPtrAccess();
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
    const auto* call = QarCast<QarZebTerm>(term);
    if (!call) {
        QarZebRaiseExc::Locate("QarDuvExpressions.m/src/QarZebEvaluatorExp", 110);
        QarZebRaiseExc::RaiseNullPtrAccess();
    }
    const QarZebArgumentList arguments(*call);
    Do(arguments, term->Result(), context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const auto* call = QarCast<QarZebTerm>(term);
    if (!call) {
        QarZebRaiseExc::Locate("QarDuvExpressions.m/src/QarZebEvaluatorExp", 161);
        QarZebRaiseExc::RaiseNullPtrAccess();
    }
    const QarZebArgumentList arguments(*call);
    Bind(arguments);
    return Root(161)->CheckMagnitude(context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context)
{
    unit = NULL_var;
    return Root(65)->CheckMagnitude(context);
}
