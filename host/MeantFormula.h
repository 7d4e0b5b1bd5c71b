#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebTerm.h"
#include "QarIZebType.h"

#include <optional>

// What the user has written where only a value can stand, as the formula that is meant.
class MeantFormula
{
  public:
    // Reads "NAME = TEXT" or "NAME: TYPE = TEXT". Nothing when the text is a value, or can't be read as a formula.
    static std::optional<MeantFormula> Read(const QarUnicodeString& assignment, const QarISpecObject_var& root);

    // The text of the formula, with the back quotes and the unit that the user forgot.
    const QarUnicodeString& Body() const { return body_; }
    // The type of a parameter that can take the formula's value.
    const QarIZebType_var& Type() const { return type_; }

    // Why the units in it don't fit. Empty when they do.
    QarUnicodeString FindWrongUnits() const;
    // Whether its value has a unit for which there is no type: a Real would lose it.
    bool HasUnitWithoutType() const;
    // Whether the parameter takes the value that the formula has now. This is tried, unless the text may do more than
    // compute a value.
    bool Fits(const QarIZebParm_var& parameter) const;

  private:
    explicit MeantFormula(const QarISpecObject_var& root) : root_(root) {}
    bool Parse(const QarUnicodeString& text);
    void CompleteUnit(const QarIZebType_var& wanted);
    void Count();

    QarISpecObject_var root_;
    QarUnicodeString body_;
    QarIZebType_var type_;
    QarIZebTerm_var tree_;
    QarListValQarBaseUnknown_var named_;
};
