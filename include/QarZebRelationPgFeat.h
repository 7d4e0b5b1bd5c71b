#pragma once

#include "QarZebRelationFeat.h"

// Base of the relations whose expression is a program: it writes its outputs itself.
class QarZebRelationPgFeat : public QarZebRelationFeat
{
    QAR_CLASS(QarZebRelationPgFeat, QarZebRelationFeat)

  public:
    const QarZebRelationKind& Kind() const override { return QarZebRelationKind::Of(QarZebContext::RelationExpPgType); }
};
