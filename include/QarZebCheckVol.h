#pragma once

#include "QarZebExpressionVol.h"

// The texts of a check that belongs to no document.
class QarZebCheckVol : public QarZebExpressionVol
{
    QAR_CLASS(QarZebCheckVol, QarZebExpressionVol)
  public:
    using QarZebExpressionVol::QarZebExpressionVol;
    QarIZebType_var GetType() const override { return QarZebContext::ConstraintType; }
};
