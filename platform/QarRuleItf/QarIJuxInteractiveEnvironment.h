#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by the session or by the main application while a user works with them.
class QarIJuxInteractiveEnvironment : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxInteractiveEnvironment)

    // The nearest object to the one that has the focus which answers the interface, or null.
    virtual QarBaseUnknown_var GetUIActiveObject(const char* interfaceName) = 0;
};
