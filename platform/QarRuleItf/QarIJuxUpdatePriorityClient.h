#pragma once

#include "QarKnowledgeInterfaces.h"

// Brings its own feature up to date when the knowledge solver updates the part. QarJuxUpdatePriorityClient serves the
// priority.
class QarIJuxUpdatePriorityClient : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxUpdatePriorityClient)

    virtual HRESULT SetPriority(int priority) = 0;
    // 0 until it is set.
    virtual HRESULT GetPriority(int& priority) = 0;
    virtual HRESULT RunPriorityUpdate() = 0;
};
