#pragma once

#include "QarIZebMagnitude.h"
#include "QarZebExpressionFeat.h"

// A condition as an object.
class QarZebCheckFeat : public QarZebExpressionFeat
{
    QAR_CLASS(QarZebCheckFeat, QarZebExpressionFeat)
  public:
    // The name and the declaration.
    QarUnicodeString Show() const override { return Name() + " " + GetParam(); }
    // What the second operand of the comparison measures, or null.
    QarIZebMagnitude_var GetMagnitude();

  protected:
    Kind GetKind() const override;
};
