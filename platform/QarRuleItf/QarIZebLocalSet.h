#pragma once

#include "QarKnowledgeInterfaces.h"

// A mark without operations: this parameter set belongs to its father, not to the document as a whole.
class QarIZebLocalSet : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebLocalSet)
};
