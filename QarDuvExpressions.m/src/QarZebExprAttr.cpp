/*
 * Evaluates the access to an attribute by binding, not by computing: the result is tied to the
 * object and to this node. The result must therefore be a QarZebParmAttr, the kind that the
 * factory makes for the mode AttributeBound.
 */
#include "QarZebExprAttr.h"

#include "QarAssertion.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebParmAttr.h"
#include "QarZebValueAttribute.h"

QarZebExprAttr::QarZebExprAttr(const QarIZebSignature_var& signature)
    : QarZebFctExpr(signature, QarZebContext::ExprType, 0)
{
}

void QarZebExprAttr::EvalItself(const QarZebEvalContext* context)
{
    const QarIZebParm_var pobjet = Parameter(0);
    QAR_ASSERT(pobjet != NULL_var);
    const QarIZebParm_var result = Result();
    auto* patt = QarCast<QarZebParmAttr>(result);
    QAR_ASSERT(patt);
    patt->SetObject(pobjet);
    patt->SetNode(*this, context);
    const bool isLimitOfPointed =
        ValueType() == QarParmDictionary::RealType && QarZebExprServices::IsPointer(pobjet->Type());
    // The type of a real doesn't tell the unit, so it is taken from the object pointed to, which
    // is known only now.
    if (isLimitOfPointed) QarZebValueAttribute::GiveUnit(QarZebExprServices::ObjectIn(pobjet), result);
}

const QarZebExprAttr* QarZebExprAttr::WrittenBy(const QarZebFctExpr& call)
{
    // The size is tested first, as a call without operands has no operand 0 to ask for its mode.
    const bool writes = call.SubExpressions()->Size() && call.OperandMode(0) == QarIZebArg::Out;
    return writes ? QarCast<QarZebExprAttr>(&call.Operand(0)) : nullptr;
}
