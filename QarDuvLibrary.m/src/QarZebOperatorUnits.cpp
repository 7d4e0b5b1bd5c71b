/*
 * Checks whether units of arguments, assignments and groups of numbers go together. A unit of a
 * computed operand may not be known yet, so the QarZebFindUnit functions make calls among the
 * operands find theirs, and QarZebTakesUnit does this for the source before it checks the
 * assignment. The checks return false when units don't fit.
 */
#include "QarZebOperatorUnits.h"

#include "QarDuvErrorManager.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebLateUnitCheck.h"
#include "QarZebSourceText.h"
#include "QarZebUnitCheck.h"
#include "QarZebUnitErrors.h"
#include "QarZebValueServices.h"

bool QarZebMayTake(const QarIZebParm_var& target, const QarIZebParm_var& source)
{
    // The type is checked first; units are compared only when the value's type can go into the
    // target.
    return QarZebValueServices::IsValuationCompatible(target->Type(), QarZebExprServices::ValueType(source)) &&
           QarZebUnitCheck::MayAssign(target, source);
}

bool QarZebCheckUnit(const QarIZebParm_var& argument, const QarIZebMKSUnit_var& expected, QarZebUnitAdvice::Use use,
                     const QarZebEvalContext* context)
{
    if (QarZebUnitAdvice::ArgumentFits(argument, expected, context)) return true;
    QarZebAssignMKS error(QarZebUnitCheck::UnitOf(argument)->Name(), expected->Name(),
                          QarZebUnitAdvice::ForArgument(argument, expected, use, context));
    QarDuvErrorManager::Instance()->ErrorThrow(&error);
    return false;
}

bool QarZebCheckAssignment(const QarIZebParm_var& target, const QarIZebParm_var& source,
                           const QarZebEvalContext* context)
{
    return QarZebUnitCheck::OfAssignment(target, source, context).has_value();
}

bool QarZebTakesUnit(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context)
{
    QarZebFindUnit(source, context);
    return QarZebLateUnitCheck([&] { return QarZebCheckAssignment(target, source, context); }, context);
}

static void FindUnitOf(const QarIZebTerm_var& operand)
{
    // Only a call has a unit to find; a null operand or one of another kind is left alone.
    if (QarZebFctExpr* computed = operand ? operand->Node().AsCall() : nullptr) computed->FindUnit();
}

void QarZebFindUnit(const QarIZebParm_var& argument, const QarZebEvalContext* context)
{
    FindUnitOf(QarZebOperandWith(argument, context));
}

void QarZebFindUnits(const QarZebEvalContext* context)
{
    if (const QarListValQarBaseUnknown_var* operands = QarZebOperandsIn(context))
        for (const QarIZebTerm_var operand : *operands) FindUnitOf(operand);
}

bool QarZebFindCommonUnit(const QarListValQarBaseUnknown_var& numbers, int count, const char* operation,
                          QarIZebMKSUnit_var& unit, const QarZebEvalContext* context)
{
    // Until a number with a unit turns up, each number is paired with itself; from then on the
    // later ones are compared with that first one. With units none, mm, mm the second becomes
    // known, and the third is checked against it.
    QarIZebParm_var known; // the first one that has a unit
    // UnitOf a null parameter gives the loop something to ask IsKnown, and is the answer when
    // count is 0.
    unit = QarZebUnitCheck::UnitOf(known);
    for (int i = 1; i <= count; ++i) {
        const QarIZebParm_var number = numbers[i];
        if (!unit->IsKnown()) unit = QarZebUnitCheck::UnitOf(known = number);
        if (!QarZebUnitCheck::OfPair(operation, known, number, context)) return false;
    }
    return true;
}
