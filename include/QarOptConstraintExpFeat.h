#pragma once

#include "QarIOptConstraint.h"
#include "QarIZebMagnitude.h"
#include "QarZebExpressionFeat.h"

// The comparison of an optimisation constraint as an object. Its numbers are those of the last evaluation, and NaN
// where a side has no value. When the text can't be evaluated, they are 0 or null, and the error manager hears of it.
class QarOptConstraintExpFeat : public QarZebExpressionFeat
{
    QAR_CLASS(QarOptConstraintExpFeat, QarZebExpressionFeat)
  public:
    // The name and the declaration.
    QarUnicodeString Show() const override { return Name() + " " + GetParam(); }

    double LHSValue();
    double Bound();
    // By how much the left side is above the bound; 0 where an inequality holds.
    double Distance();
    QarIOptConstraint::ConstraintType GetConstraintType();
    // What the bound measures; null for a plain number.
    QarIZebMagnitude_var GetMagnitude();

  protected:
    Kind GetKind() const override;

  private:
    QarIZebTerm_var Comparison();
};
