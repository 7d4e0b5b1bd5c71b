#include "QarZebRelationPgFeat.h"

// A rule, as users write it.
class QarZebRule : public QarZebRelationPgFeat
{
    QAR_CLASS(QarZebRule, QarZebRelationPgFeat, QarIZebRelationInternal, QarIPublicationImpacts,
              QarIPublicationImpacts2)
};
QAR_EXTENSION(QarZebRule, "RelationExpPg");
