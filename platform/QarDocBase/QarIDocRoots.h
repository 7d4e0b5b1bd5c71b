#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by documents.
class QarIDocRoots : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDocRoots)

    // New list, the root feature first.
    virtual QarListValQarBaseUnknown_var* GetRoots() = 0;
};
