#pragma once

#include "QarKnowledgeInterfaces.h"

// What can be switched on and off: relations, reactions, loops of other libraries.
class QarIJuxActivable : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxActivable)

    virtual HRESULT SetActivationStatus(const int& active) = 0;
    virtual HRESULT IsActivated(int& active) = 0;
    // The parameter that tells whether the object is switched on.
    virtual HRESULT ActivityFacet(QarIZebParm_var& activity) = 0;
};
