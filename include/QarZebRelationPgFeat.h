#pragma once

#include "QarZebRelationFeat.h"

// Base of the relations whose expression is a program: it writes its outputs itself.
class QarZebRelationPgFeat : public QarZebRelationFeat
{
    QAR_CLASS(QarZebRelationPgFeat, QarZebRelationFeat)

  protected:
    const QarIZebType_var& ExpressionType() const override { return QarZebContext::ProgramType; }
};
