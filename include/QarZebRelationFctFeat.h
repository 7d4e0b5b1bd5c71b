#pragma once

#include "QarZebRelationFeat.h"

// A formula: its last output has the value of the expression, or none when there is none.
class QarZebRelationFctFeat : public QarZebRelationFeat
{
    QAR_CLASS(QarZebRelationFctFeat, QarZebRelationFeat, QarIZebRelationInternal, QarIPublicationImpacts,
              QarIPublicationImpacts2)
  public:
    const QarZebRelationKind& Kind() const override
    {
        static const QarZebRelationKind& kind = QarZebRelationKind::Of(QarZebContext::RelationExpFctType);
        return kind;
    }
    QarUnicodeString Show() const override;
    // With the output as last argument.
    QarIZebSignature_var Signature() override;
    bool ComputesOutput() const override { return true; }

  protected:
    void EvaluateInternal() override;
    void EndInFailure() override;
    bool Try() override;
};
