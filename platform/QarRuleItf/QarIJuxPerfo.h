#pragma once

#include "QarKnowledgeInterfaces.h"

// Only tested for.
class QarIJuxPerfo : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxPerfo)
};
