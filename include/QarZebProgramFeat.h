#pragma once

#include "QarZebExpressionFeat.h"

// The body of a rule as an object.
class QarZebProgramFeat : public QarZebExpressionFeat
{
    QAR_CLASS(QarZebProgramFeat, QarZebExpressionFeat)

  protected:
    Kind GetKind() const override;
};
