#pragma once

#include "QarITechnoLinkable.h"

QAR_INTERFACE(QarITechnoLinkableKnowledge, QarITechnoLinkable);

// Answered by knowledge objects. Their protocol "Knowledge" names no objects.
class QarITechnoLinkableKnowledge : public virtual QarITechnoLinkable
{
    QAR_INTERFACE_CLASS(QarITechnoLinkableKnowledge)
};
