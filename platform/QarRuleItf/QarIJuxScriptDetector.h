#pragma once

#include "QarKnowledgeInterfaces.h"

// On features that can start a script: whether they may.
class QarIJuxScriptDetector : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxScriptDetector)

    enum ExecutionMode { Allowed = 0, Ask = 1, Refused = 3 }; // any other one refuses, too

    virtual HRESULT HasUnsafeCalls(bool& unsafe) = 0;
    // Appends the features that hold the scripts.
    virtual HRESULT GetScriptFeatures(QarListValQarBaseUnknown_var& features) = 0;
    // The mode of the document, until the feature gets one of its own.
    virtual HRESULT GetExecutionMode(int& mode) = 0;
    virtual HRESULT SetExecutionMode(const int& mode) = 0;
    // The feature that the user sees in place of this one. Unchanged when there is none.
    virtual HRESULT ComputeVisibleFeature(QarBaseUnknown_var& feature) = 0;
};
