#pragma once

#include "QarIZebOptimizationSet.h"
#include "QarZebBasicAdapter.h"
#include "QarZebSpecKeys.h"

// A set of optimisations, which other libraries make, and constraint satisfactions.
class QarZebOptimizationSet : public QarZebBasicAdapter, public virtual QarIZebOptimizationSet
{
    QAR_CLASS(QarZebOptimizationSet, QarZebBasicAdapter, QarIZebOptimizationSet, QarIParmPublisher)
  public:
    QarListValQarISpecObject_var* ListOptimizations() override;
    void Append(const QarISpecObject_var& child) override;
    QarISpecAttrKey_var CompAttrKey() override { return QARZEB_SPECKEY_OptSetComponents; }
};
