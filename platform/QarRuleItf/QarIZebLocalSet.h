#pragma once

#include "QarKnowledgeInterfaces.h"

// Only tested for: a parameter set that belongs to its father, not to the document as a whole.
class QarIZebLocalSet : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebLocalSet)
};
