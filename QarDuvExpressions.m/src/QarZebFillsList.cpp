/*
 * Recognises calls that fill a list item by item, from the shape of the call and without
 * evaluating it. QarZebFillsList goes by the traits of the method, by a constant position of 0 or
 * 1, or by a position written as the size of the list plus one.
 */
#include "QarZebFillsList.h"

#include "QarZebFctExpr.h"
#include "QarZebFvar.h"
#include "QarZebInst.h"

static bool IsNumber(QarZebTerm& term, int number)
{
    const QarZebFvar* constant = term.AsVariable();
    // Only constants count, since the value of another variable may change between evaluations.
    const QarZebInst* value = constant && constant->IsConst() ? constant->CurrentParameter()->PlainValue() : nullptr;
    return value && value->IsNumber() && value->Number() == number;
}

static bool IsSizeOf(const QarZebTerm& list, QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    // Nodes are compared by address, so only the size of the very list that the call edits is
    // accepted.
    return call && QarZebIsCallOf(*call, {"Size"}) && &call->Operand(0) == &list;
}

// The position of an item that the method puts into its list; null for other methods.
static QarZebTerm* PositionIn(const QarZebFctExpr& call)
{
    // The three operands are list, item and position.
    const bool editsAtPosition =
        call.Prototype()->Has(QarZebTrait::ChangesObject) && call.SubExpressions()->Size() == 3;
    return editsAtPosition && call.IsItem(1) ? &call.Operand(2) : nullptr;
}

bool QarZebFillsListBySize(const QarZebFctExpr& call)
{
    QarZebTerm* position = PositionIn(call);
    const QarZebFctExpr* sum = position ? position->AsCall() : nullptr;
    if (!sum || !QarZebIsCallOf(*sum, {"+"}) || sum->SubExpressions()->Size() != 2) return false;
    const QarZebTerm& list = call.Operand(0);
    QarZebTerm &first = sum->Operand(0), &second = sum->Operand(1);
    return (IsSizeOf(list, first) && IsNumber(second, 1)) || (IsNumber(first, 1) && IsSizeOf(list, second));
}

bool QarZebFillsList(const QarZebFctExpr& call)
{
    const QarZebSignature& method = *call.Prototype();
    if (method.Has(QarZebTrait::FillsList)) return true;
    QarZebTerm* position = PositionIn(call);
    if (!position) return false;
    return (method.Has(QarZebTrait::FillsListAt0) && IsNumber(*position, 0)) ||
           (method.Has(QarZebTrait::FillsListAt1) && IsNumber(*position, 1)) || QarZebFillsListBySize(call);
}
