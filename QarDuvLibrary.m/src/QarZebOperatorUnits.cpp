#include "QarZebOperatorUnits.h"

#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebFctExpr.h"
#include "QarZebLateUnitCheck.h"
#include "QarZebSourceText.h"
#include "QarZebUnitCheck.h"

bool QarZebTakesUnit(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context)
{
    return QarZebLateUnitCheck([&] { return QarZebUnitCheck::OfAssignment(target, source).has_value(); }, context);
}

void QarZebFindUnit(const QarIZebParm_var& argument, const QarZebEvalContext* context)
{
    if (QarZebUnitCheck::UnitOf(argument)->IsKnown()) return;
    const QarIZebTerm_var operand = QarZebOperandWith(argument, context);
    const QarZebFctExpr* computed = operand ? operand->Node().AsCall() : nullptr;
    if (!computed || computed->HasOpenUnits()) return;
    const QarErrorScope forgotten(QarErrorScope::Forget);
    operand->CheckMagnitude(nullptr);
}

bool QarZebFindCommonUnit(const QarListValQarBaseUnknown_var& numbers, int count, const char* operation,
                          QarIZebMKSUnit_var& unit)
{
    unit = QarParmDictionary::GetVolatileFactory()->CreateMKSUnit();
    for (int i = 1; i <= count; ++i) {
        const auto common = QarZebUnitCheck::OfSum(operation, unit, QarZebUnitCheck::UnitOf(numbers[i]));
        if (!common) return false;
        unit = *common;
    }
    return true;
}
