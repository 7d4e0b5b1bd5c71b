#include "QarZebEvaluatorBase.h"

#include "QarZebExprServices.h"
#include "QarZebRaiseExc.h"
#include "QarZebValueServices.h"

namespace
{
// Unset values equal each other and nothing else.
QarZeb::Boolean AreEqual(const QarIZebParm_var& a, const QarIZebParm_var& b)
{
    const bool hasA = a && a->IsSet(), hasB = b && b->IsSet();
    if (!hasA || !hasB) return hasA == hasB;
    return QarZebValueServices::RelativeCompare(a->Value(), b->Value()) != 0;
}
} // namespace

void QarZebEvaluatorBase::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                             const QarZebEvalContext* context) const
{
    if (!arguments || !result) return;
    const QarIZebParm_var first = (*arguments)[1], second = (*arguments)[2];
    switch (id_) {
    case Assign:
        QarZebExprServices::Valuation(first, second, context);
        return;
    case AssignCast:
        QarZebExprServices::ValuationSet(first, second, context);
        return;
    case Equal:
        return result->Valuate(AreEqual(first, second));
    case Different:
        return result->Valuate(QarZeb::Boolean(!AreEqual(first, second)));
    default:
        break;
    }
    QarZebRaiseExc::Locate(__FILE__, __LINE__);
    QarZebRaiseExc::RaiseAssertFailed();
}
