#pragma once

#include "QarIZebMKSUnit.h"
#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

#include <string_view>

class QarZebFctExpr;
class QarZebTerm;

// What to write instead where units don't fit, as the end of the message. Who types it as it stands gets the value that
// was meant; where the text doesn't tell that, there is no advice. All unit checks ask here. The context may be null.
class QarZebUnitAdvice
{
  public:
    // What a quantity is wanted for where a plain number is expected.
    enum Use {
        Calculation, // such as exp: only the formula tells in which unit it counts
        Counting     // any unit does: a length is a number of millimetres
    };

    // Whether there is nothing to advise. Units such as Nm and rpm count angles: F*L/1Nm is an angle by its unit, but
    // the text has none that a plain number would lose.
    static bool Fits(QarZebTerm& value, const QarIZebMKSUnit_var& expected);
    static bool ArgumentFits(const QarIZebParm_var& argument, const QarIZebMKSUnit_var& expected,
                             const QarZebEvalContext* context);

    // Whether it stands in the text as 0, without unit: sums begin with it, whatever they measure.
    static bool IsZero(QarZebTerm& value);
    // Whether one argument is that, and the other a quantity of the kind that a call has given.
    static bool IsZeroBesideGiven(const QarIZebParm_var& first, const QarIZebParm_var& second,
                                  const QarZebEvalContext* context);
    // Whether it is an angle by its name or function. A local variable may hold any number.
    static bool IsAngleItself(QarZebTerm& value);
    // Whether it is a quantity that any unit counts, as millimetres do with a length. Angles have rules of their own.
    static bool IsCount(QarZebTerm& value);
    // How many times as large the quantity is at the moment as the number, if that is in the unit that `print` shows:
    // 1200 for 12kN and 10, which hardly means 10N. 1 where either isn't known.
    static double RatioToNumber(QarZebTerm& quantity, QarZebTerm& number);
    static constexpr double ratioOfOtherUnits = 300;
    // Whether it is a temperature as a thermometer shows it, and no difference of two.
    static bool MayBeInCelsius(QarZebTerm& value);

    // A value that needs another unit.
    static QarUnicodeString ForValue(QarZebTerm& value, const QarIZebMKSUnit_var& expected, Use use,
                                     const QarZebEvalContext* context);
    // The text of a value that lacks its unit, with that unit: h/L*1rad. Empty when it lacks none, or nobody knows
    // which.
    static QarUnicodeString Complete(const QarUnicodeString& text, QarZebTerm& value,
                                     const QarIZebMKSUnit_var& expected);
    // For a plain number that becomes a quantity, where hardly anybody means its number of metres, kilograms and so on.
    static QarUnicodeString ForPlainNumber(QarZebTerm& value, const QarIZebMKSUnit_var& expected,
                                           const QarZebEvalContext* context);
    // As ForValue, for an argument of the call that the context is at.
    static QarUnicodeString ForArgument(const QarIZebParm_var& argument, const QarIZebMKSUnit_var& expected, Use use,
                                        const QarZebEvalContext* context);
    // The product without factors such as PI/180, which convert an angle that knows its unit. Empty without those.
    static QarUnicodeString WithoutConversion(QarZebTerm& product, const QarZebEvalContext* context);
    // The declaration of a local variable that began as a number, but is given a quantity. Empty for all else.
    static QarUnicodeString ForTarget(const QarIZebParm_var& target, const QarIZebMKSUnit_var& given,
                                      const QarZebEvalContext* context);
    // The base of a power that gives no unit, as V**(2/3) of a volume does, where a root of a whole power gives one.
    static QarUnicodeString ForPower(const QarIZebParm_var& base, const QarIZebParm_var& exponent,
                                     const QarZebEvalContext* context);
    // (T - 20degC)/1K for the (T - 20) in 12e-6*L*(T - 20), which counts the degrees between two temperatures. Empty
    // where it is no factor: a temperature itself may be one less 20K.
    struct Replacement {
        QarUnicodeString written, meant;
    };
    static Replacement ForDifference(const QarZebFctExpr& call, const QarZebTerm& value,
                                     const QarIZebMKSUnit_var& ofValue, const QarZebEvalContext* context);
    // Two arguments of that call that need the same unit: those of "+", "<" or a function such as max.
    static QarUnicodeString ForPair(const QarIZebParm_var& first, const QarIZebParm_var& second,
                                    std::string_view operation, const QarZebEvalContext* context);
};
