#include "QarZebTypeToKeep.h"

#include "QarErrorScope.h"
#include "QarIList.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebFvar.h"
#include "QarZebMajordome.h"
#include "QarZebUnitAdvice.h"

#include <algorithm>

// Null for a plain number, and where the text doesn't tell the unit.
static QarIZebMagnitude_var MeasuredBy(const QarIZebTerm_var& value)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebEvalContextSimple evaluation(QarZebEvalContext::SourceExpression);
    value->CheckMagnitude(&evaluation);
    const QarIZebMKSUnit_var unit = QarIZebMKS_var(value->Result())->GetMKS();
    const bool isQuantity =
        unit->IsKnown() && !QarZebUnitAdvice::Fits(value->Node(), QarParmDictionary::RealType->MKS());
    return isQuantity ? QarParmDictionary::FindMagnitude(unit->Name()) : QarIZebMagnitude_var();
}

// Of what is computed from items of lists. Null where the text doesn't tell it.
static QarIZebType_var TypeOfRun(const QarZebFctExpr& call, QarZebMajordome& names)
{
    const QarUnicodeString function = call.Name();
    if (function == "GetItem" || function == "Sum") return QarZebTypeOfItems(&call.Operand(0), names);
    QarIZebType_var common;
    if (call.KeepsUnit())
        for (const QarIZebTerm_var operand : *call.SubExpressions()) {
            const QarIZebType_var type = QarZebTypeToKeep(operand, names);
            if (QarIZebMagnitude_var(type)) return type;
            if (QarZebExpr::IsMeasuredByRun(operand->Node())) common = type;
        }
    return common;
}

QarIZebType_var QarZebTypeToKeep(const QarIZebTerm_var& value, QarZebMajordome& names)
{
    QarZebTerm& node = value->Node();
    if (QarZebExpr::IsMeasuredByRun(node)) return TypeOfRun(*node.AsCall(), names);
    const QarIZebType_var& type = node.ValueType();
    if (type == QarZebContext::UndeterminedType) return names.VariableType(value);
    const QarIZebMagnitude_var magnitude = type->IsaReal() ? MeasuredBy(value) : QarIZebMagnitude_var();
    return magnitude ? QarIZebType_var(magnitude) : type;
}

QarIZebType_var QarZebTypeOfItems(const QarIZebTerm_var& list, QarZebMajordome& names)
{
    QarListValQarBaseUnknown_var types;
    const QarZebFctExpr* call = list->Node().AsCall();
    if (call && call->Name() == "List")
        for (const QarIZebTerm_var item : *call->SubExpressions()) types.Append(QarZebTypeToKeep(item, names));
    const QarIList_var items = QarZebExprServices::ObjectIn(names.ParameterOf(list));
    for (int i = 1; items && i <= items->GetSize(); ++i)
        types.Append(QarZebExprServices::AsParameter(QarTake(items->GetItem(i)))->Type());
    QarIZebType_var common;
    for (const QarIZebType_var type : types) {
        const QarIZebType_var kept = type && type->IsaInteger() ? QarParmDictionary::RealType : type;
        if (!kept || (common && !(common == kept))) return NULL_var;
        common = kept;
    }
    return common;
}

// round(x, "", 0)
static bool RoundsWithoutDecimals(const QarZebFctExpr& call)
{
    if (call.Name() != "round" || call.SubExpressions()->Size() != 3) return false;
    const QarZebFvar* decimals = call.Operand(2).AsVariable();
    const QarZebInst* number = decimals && decimals->IsConst() ? decimals->CurrentParameter()->PlainValue() : nullptr;
    return number && number->IsNumber() && number->Number() == 0;
}

bool QarZebIsAlwaysWhole(QarZebTerm& value)
{
    if (value.ValueType()->IsaInteger()) return true;
    const QarZebFctExpr* call = value.AsCall();
    if (!call) return false;
    const QarListValQarBaseUnknown_var& operands = *call->SubExpressions();
    const auto isPlain = [](const QarIZebTerm_var& operand) {
        return QarIZebMKS_var(operand->Result())->GetMKS()->IsEqual(QarParmDictionary::RealType->MKS());
    };
    if (call->GivesWholeNumber() || RoundsWithoutDecimals(*call)) return isPlain(operands[1]);
    return (call->KeepsUnit() || call->Name() == "*") &&
           std::ranges::all_of(operands,
                               [](const QarIZebTerm_var& operand) { return QarZebIsAlwaysWhole(operand->Node()); });
}
