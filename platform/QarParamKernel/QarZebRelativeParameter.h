#pragma once

#include "QarIParmPublisher.h"
#include "QarIRelativeParameter.h"
#include "QarSysWeakRef.h"

// Finds the parameter that a relation's text means with "?Name" or "..\Name". The feature keeps the reference as
// written; who uses it tells from where it counts.
class QarZebRelativeParameter : public virtual QarIRelativeParameter
{
    QAR_CLASS(QarZebRelativeParameter, QarBaseUnknown, QarIRelativeParameter)
  public:
    static QarIRelativeParameter_var Make(const QarIContainer_var& container, const QarUnicodeString& reference);

    void SetContext(const QarIParmPublisher_var& publisher) override { context_ = QarBaseUnknown_var(publisher); }
    QarIZebParm_var GetParameter() override;

  private:
    QarBaseUnknown_WR context_;
};
