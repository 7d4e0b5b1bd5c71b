#pragma once

#include "QarZebExpressionVol.h"

// The texts of a rule that belongs to no document.
class QarZebRuleVol : public QarZebExpressionVol
{
    QAR_CLASS(QarZebRuleVol, QarZebExpressionVol)
  public:
    using QarZebExpressionVol::QarZebExpressionVol;
    QarIZebType_var GetType() const override { return QarZebContext::ProgramType; }
};
