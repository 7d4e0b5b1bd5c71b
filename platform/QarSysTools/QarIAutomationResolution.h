#pragma once

#include "QarBaseDispatch.h"
#include "QarIScriptMethodCall.h"

QAR_INTERFACE(QarIAutomationResolution);

// Tells the macro recorder how a script reaches an object: itself, or one of which it is the parent.
class QarIAutomationResolution : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAutomationResolution)

    // The call that returns the object, with one reference for the caller.
    virtual HRESULT GetResolution(QarIScriptMethodCall*& call, QarBaseDispatch* object) = 0;
};
