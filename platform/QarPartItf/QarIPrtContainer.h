#pragma once

#include "QarGeoFactory.h"
#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIPrtContainer);

// Answered by the containers of parts that have geometry.
class QarIPrtContainer : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIPrtContainer)

    virtual QarGeoFactory_var GetGeoFactory() = 0;
    virtual QarBaseUnknown_var GetPart() { return NULL_var; }
};
