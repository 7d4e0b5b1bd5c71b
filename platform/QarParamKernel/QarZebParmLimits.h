#pragma once

#include "QarIParmManipulator.h"
#include "QarZebInst.h"

#include <optional>

// What restricts the values of a parameter, and the lists that are kept with it. It lives with the parameter;
// manipulators show it. Numbers are in the type's own unit.
struct QarZebParmLimits {
    double low = 0, high = 0;
    int hasLow = 0, hasHigh = 0;
    QarRawColldouble authorizedNumbers;
    QarListValQarUnicodeString authorizedTexts;

    int firstNumber = 5, secondNumber = 10;
    QarRawColldouble firstValues, secondValues;

    // The restrictions that a manipulator shows; none for null.
    static QarZebParmLimits Of(const QarIParmManipulator_var& manipulator);

    bool HasAuthorized() const { return authorizedNumbers.Size() || authorizedTexts.Size(); }
    bool Restrict() const { return hasLow || hasHigh || HasAuthorized(); }
    // Whether a value passes that already has the parameter's type.
    bool Allow(const QarZebInst& value) const;
    // The same for a number in storage units.
    bool Allow(const QarIZebType_var& type, double number) const;
    // Whether only the range counts.
    bool HaveInRange(const QarIZebType_var& type, double number) const;
    // Whether no number is left, as between bounds that cross, or for an Integer between 3.2 and 3.8.
    bool IsEmpty(const QarIZebType_var& type) const { return !Nearest(type, 0); }
    // The allowed number that is nearest to that one, both in storage units. Nothing when the limits are empty.
    std::optional<double> Nearest(const QarIZebType_var& type, double number) const;
    // The end of a message about a value that isn't allowed: what else a parameter of that type takes.
    QarUnicodeString TellAllowed(const QarIZebType_var& type) const;

  private:
    // The outermost numbers in the range that a parameter of that type can have. They cross when there is none.
    struct Ends {
        double first, last;
    };
    Ends EndsFor(const QarIZebType_var& type) const;
    bool HaveInRange(double number) const;
    QarRawColldouble AuthorizedInRange() const;
};
