#pragma once

#include "QarKnowledgeInterfaces.h"

// A product on the way from a relation to what another product publishes.
class QarITechnoLinkable : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITechnoLinkable)
};
