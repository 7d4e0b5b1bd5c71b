#pragma once

#include "QarIBuild.h"

class QarZebRelation;

// Brings a relation up to date when its document, or what depends on it, is updated. Evaluation
// errors go to the part, one line for each, and the relation counts as built: the update doesn't tell of them again.
//
// Synchronous relations have their own feature updated whenever an input changes, so this runs with each evaluation.
class QarZebRelExpBuildNew : public virtual QarIBuild
{
    QAR_CLASS(QarZebRelExpBuildNew, QarBaseUnknown, QarIBuild)
  public:
    HRESULT Build() override;

  private:
    void Evaluate(QarZebRelation& relation) const;
    void ReportFailures(QarZebRelation& relation) const;
};
