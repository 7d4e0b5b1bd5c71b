#pragma once

#include "QarKnowledgeInterfaces.h"

// Optional on an object whose name in paths isn't its alias, or that hangs below something else than its father there.
class QarIJuxCustomNaming : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxCustomNaming)

    // Whether the name is to be computed each time.
    virtual bool IsVolatile() = 0;
    virtual bool UsesCustomFather() = 0;
    virtual bool HasCustomName() = 0;
    virtual QarUnicodeString GetCustomName() = 0;
    virtual QarBaseUnknown_var GetCustomFather() = 0;
};
