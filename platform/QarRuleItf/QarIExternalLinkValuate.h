#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered beside QarIExternalLink by links that can be led to another document.
class QarIExternalLinkValuate : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIExternalLinkValuate)

    // Both fail with the reason for the user.
    virtual HRESULT AllowSetDocument(QarUnicodeString& message) = 0;
    virtual HRESULT AcceptDocument(QarIDocId* document, QarUnicodeString& message) = 0;
    virtual HRESULT SetDocument(QarIDocId* document) = 0;
};
