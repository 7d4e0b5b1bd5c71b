/*
 * Acts as an external link between two given ends. What concerns the pointing side is answered
 * from the feature in pointing_, and what concerns the target is passed on to the link in
 * pointed_. Each call asks the held component for the interface it needs, and gives E_FAIL when it
 * gets none.
 */
#include "QarZebVolatileExternalLink.h"

#include "QarISpecObject.h"

QarZebVolatileExternalLink::QarZebVolatileExternalLink(const QarBaseUnknown_var& pointing,
                                                       const QarBaseUnknown_var& pointed)
    : pointed_(pointed)
{
    // Stays unset for a null feature, which GetOwner and GetPointingElement test before they use
    // it.
    if (pointing) pointing_ = pointing;
}

// The feature

HRESULT QarZebVolatileExternalLink::GetOwner(QarBaseUnknown** owner)
{
    // The owner is the father of the pointing feature. A missing link anywhere in this chain ends
    // as a null father and so as E_FAIL.
    const QarISpecObject_var feature = pointing_ ? pointing_->GetComponent() : nullptr;
    const QarBaseUnknown_var father = feature ? feature->GetFather() : QarISpecObject_var();
    if (!owner || !father) return E_FAIL;
    *owner = QarGive(father);
    return S_OK;
}

HRESULT QarZebVolatileExternalLink::GetPointingElement(QarBaseUnknown** element)
{
    if (!element || !pointing_) return E_FAIL;
    *element = QarGive(QarBaseUnknown_var(pointing_->GetComponent()));
    return S_OK;
}

HRESULT QarZebVolatileExternalLink::GetType(QarUnicodeString& type)
{
    type = "Knowledge";
    return S_OK;
}

HRESULT QarZebVolatileExternalLink::VisuStatus(int& status)
{
    status = 1;
    return S_OK;
}

// The semantic link

HRESULT QarZebVolatileExternalLink::GetPointedElement(QarBaseUnknown** element, int option)
{
    const QarIExternalLink_var link = pointed_.GetComponent();
    return element && link ? link->GetPointedElement(element, option) : E_FAIL;
}

HRESULT QarZebVolatileExternalLink::GetModelLink(_SEQUENCE_octet& name)
{
    const QarIExternalLink_var link = pointed_.GetComponent();
    return link ? link->GetModelLink(name) : E_FAIL;
}

HRESULT QarZebVolatileExternalLink::GetRelayLink(QarIExternalLink** link)
{
    // The relay is the held link itself; it isn't asked for a relay of its own.
    const QarIExternalLink_var relay = pointed_.GetComponent();
    if (!link || !relay) return E_FAIL;
    *link = QarGive(relay);
    return S_OK;
}

HRESULT QarZebVolatileExternalLink::AcceptDocument(QarIDocId* document, QarUnicodeString& message)
{
    // Needs another interface than the reading methods, so a link that can be read may still fail
    // here.
    const QarIExternalLinkValuate_var link = pointed_.GetComponent();
    return link ? link->AcceptDocument(document, message) : E_FAIL;
}

HRESULT QarZebVolatileExternalLink::SetDocument(QarIDocId* document)
{
    const QarIExternalLinkValuate_var link = pointed_.GetComponent();
    return link ? link->SetDocument(document) : E_FAIL;
}
