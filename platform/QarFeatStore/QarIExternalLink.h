#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarSequence.h"

// A link to an element of another document, as link listings show it. Objects that come back carry one reference for
// the caller.
class QarIExternalLink : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIExternalLink)

    virtual HRESULT GetOwner(QarBaseUnknown** owner) = 0;
    virtual HRESULT GetType(QarUnicodeString& type) = 0;
    virtual HRESULT GetPointedElement(QarBaseUnknown** element, int option) = 0;
    virtual HRESULT GetPointingElement(QarBaseUnknown** element) = 0;
    virtual HRESULT GetPointingAttribute(QarUnicodeString& name) = 0;
    // Octets that name the document's file.
    virtual HRESULT GetModelLink(_SEQUENCE_octet& name) = 0;
    virtual HRESULT VisuStatus(int& status) = 0;
    virtual HRESULT GetRelayLink(QarIExternalLink** link) = 0;
};
