#pragma once

#include "QarIZebMKSUnit.h"
#include "QarZebEvaluator.h"
#include "QarZebUnitAdvice.h"

#include <optional>
#include <string_view>

struct QarZebOperation;

// The unit check of a call. The row of its operation names the rule.
class QarZebUnitCheck
{
  public:
    // The unit of the result, null where the operation sets none; nothing when the units don't fit, which is an error.
    using CheckedUnit = std::optional<QarIZebMKSUnit_var>;
    using Rule = CheckedUnit (QarZebUnitCheck::*)() const;

    // The current node of the evaluator has to be the call.
    QarZebUnitCheck(const QarZebOperation& operation, QarZebEvaluator& evaluator,
                    const QarListValQarBaseUnknown_var& arguments, const QarZebEvalContext* context)
        : operation_(operation), evaluator_(evaluator), arguments_(arguments), context_(context)
    {
    }

    // Gives the result its unit. False when the units don't fit.
    bool Run(const QarIZebParm_var& result) const;

    CheckedUnit Sum() const;
    CheckedUnit Comparison() const;
    CheckedUnit Product() const;
    CheckedUnit Quotient() const;
    CheckedUnit Power() const;
    CheckedUnit Root() const;
    CheckedUnit Assignment() const;
    CheckedUnit OfNumber() const; // a function of a plain number
    CheckedUnit OfCount() const;  // the same where whole numbers matter
    CheckedUnit OfAngle() const;
    CheckedUnit OfAny() const;    // the result has the unit of the argument
    CheckedUnit Rounding() const; // in the unit that the second argument names
    CheckedUnit Counting() const; // a plain number, whatever the arguments are
    CheckedUnit Reading() const;  // a quantity of the magnitude that the second argument names

    // The same for functions that assign and add up themselves.
    static QarIZebMKSUnit_var UnitOf(const QarIZebParm_var& parameter);
    static bool MayAssign(const QarIZebParm_var& target, const QarIZebParm_var& source); // without an error
    static CheckedUnit OfAssignment(const QarIZebParm_var& target, const QarIZebParm_var& source,
                                    const QarZebEvalContext* context);
    static CheckedUnit OfPair(std::string_view operation, const QarIZebParm_var& first, const QarIZebParm_var& second,
                              const QarZebEvalContext* context);

  private:
    QarIZebMKSUnit_var UnitOf(int i) const { return UnitOf(QarIZebParm_var(arguments_[i])); }
    CheckedUnit FitTo(const QarIZebMKSUnit_var& expected, QarZebUnitAdvice::Use use) const;

    const QarZebOperation& operation_;
    QarZebEvaluator& evaluator_;
    const QarListValQarBaseUnknown_var& arguments_;
    const QarZebEvalContext* context_;
};
