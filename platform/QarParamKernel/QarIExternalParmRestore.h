#pragma once

#include "QarKnowledgeInterfaces.h"

// Asked of each parameter of an external parameter set after its document was loaded.
class QarIExternalParmRestore : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIExternalParmRestore)

    virtual void Restore() = 0;
};
