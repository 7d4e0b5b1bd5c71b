#pragma once

#include "QarKnowledgeInterfaces.h"

// A father may answer it, to keep some of its children out of paths.
class QarIJuxHideFeatures : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxHideFeatures)

    // Not 0 keeps that child out of the paths of what lies below it.
    virtual int HidesFeature(const QarBaseUnknown_var& object) = 0;
};
