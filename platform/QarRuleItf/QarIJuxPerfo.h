#pragma once

#include "QarKnowledgeInterfaces.h"

// A mark without operations: others only test whether an object has it.
class QarIJuxPerfo : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxPerfo)
};
