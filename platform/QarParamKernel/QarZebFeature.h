#pragma once

#include "QarIZebFeature.h"

// Base of extensions that tell the knowledge type of a feature. Like the classes built on it, it answers nothing by
// itself: a derived class names the interfaces that it answers.
class QarZebFeature : public virtual QarIZebFeature
{
    QAR_CLASS(QarZebFeature, QarBaseUnknown)
  public:
    // The feature's start-up; Feature for start-ups that are no types. Null for what is no feature.
    QarIZebType_var GetType() override;
};
