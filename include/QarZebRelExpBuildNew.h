#pragma once

#include "QarIBuild.h"

class QarZebRelation;

// Brings a relation up to date when its document, or what depends on it, is updated. Evaluation
// errors go to the part, one line for each, and the relation counts as built: the update doesn't tell of them again.
//
// A synchronous relation that follows a changed input marks its feature as updated without a build. Only while other
// features are being updated is the feature built, too, and then Build does nothing.
class QarZebRelExpBuildNew : public virtual QarIBuild
{
    QAR_CLASS(QarZebRelExpBuildNew, QarBaseUnknown, QarIBuild)
  public:
    HRESULT Build() override;

  private:
    void Evaluate(QarZebRelation& relation) const;
    void ReportFailures(QarZebRelation& relation) const;
};
