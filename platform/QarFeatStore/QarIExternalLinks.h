#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by what refers to other documents.
class QarIExternalLinks : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIExternalLinks)

    // Appends a QarIExternalLink for each.
    virtual HRESULT ListExternalLinks(QarListValQarBaseUnknown_var& links) = 0;
};
