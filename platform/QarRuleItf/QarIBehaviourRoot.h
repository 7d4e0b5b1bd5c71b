#pragma once

#include "QarBaseDispatch.h"
#include "QarKnowledgeInterfaces.h"

// Answered by notifications that behaviours hand to their scripts.
class QarIBehaviourRoot : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBehaviourRoot)

    // The interface of the object that scripts get.
    virtual const IID& GetClassID() = 0;
    virtual const char* GetClassNameW() = 0;
    virtual QarBaseDispatch* GetRoot() = 0;
};
