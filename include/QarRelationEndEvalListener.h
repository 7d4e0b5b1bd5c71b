#pragma once

#include "QarAssertion.h"
#include "QarIZebRelation.h"

// Told once, after the next evaluation of the relation to which it was added.
class QarRelationEndEvalListener : public virtual QarBaseUnknown
{
    QAR_CLASS(QarRelationEndEvalListener, QarBaseUnknown)
  public:
    virtual void EndOfEvaluation(const QarIZebRelation_var&) { QAR_ASSERT(0); }
};
