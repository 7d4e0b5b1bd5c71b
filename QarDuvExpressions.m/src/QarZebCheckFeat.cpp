#include "QarZebCheckFeat.h"

#include <memory>

QAR_EXTENSION(QarZebCheckFeat, "Check", "QarZebCheckVol");

QarZebExpressionFeat::Kind QarZebCheckFeat::GetKind() const
{
    return {&QarZebTermFactory::ParseCheck, &QarIZebRelationFactory::CreateConstraint, QarZebContext::ConstraintType};
}

QarIZebMagnitude_var QarZebCheckFeat::GetMagnitude()
{
    const QarIZebTerm_var root = AccessTreeRoot(), comparison = root ? root->GetSubExpr(0) : QarIZebTerm_var();
    const std::unique_ptr<QarListValQarBaseUnknown_var> operands(comparison ? comparison->Interface() : nullptr);
    return operands && operands->Size() >= 2 ? QarIZebParm_var((*operands)[2])->Type() : QarIZebType_var();
}
