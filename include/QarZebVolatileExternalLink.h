#pragma once

#include "QarIExternalLink.h"
#include "QarIExternalLinkValuate.h"
#include "QarSysWeakRef.h"

#include <optional>

// Lists a semantic link, which stands in a feature for an object of another document, as an external link of that
// feature. It is made for a listing and holds neither of them; what is asked about the other document it asks the
// semantic link.
class QarZebVolatileExternalLink : public virtual QarIExternalLink, public virtual QarIExternalLinkValuate
{
    QAR_CLASS(QarZebVolatileExternalLink, QarBaseUnknown, QarIExternalLink, QarIExternalLinkValuate)
  public:
    // The feature and its semantic link; each may be null.
    QarZebVolatileExternalLink(const QarBaseUnknown_var& pointing, const QarBaseUnknown_var& pointed);

    // The father of the feature.
    HRESULT GetOwner(QarBaseUnknown** owner) override;
    HRESULT GetType(QarUnicodeString& type) override;
    HRESULT GetPointedElement(QarBaseUnknown** element, int option) override;
    // Null once the feature is gone.
    HRESULT GetPointingElement(QarBaseUnknown** element) override;
    HRESULT GetPointingAttribute(QarUnicodeString&) override { return E_FAIL; }
    HRESULT GetModelLink(_SEQUENCE_octet& name) override;
    HRESULT VisuStatus(int& status) override;
    HRESULT GetRelayLink(QarIExternalLink** link) override;

    HRESULT AllowSetDocument(QarUnicodeString&) override { return S_OK; }
    HRESULT AcceptDocument(QarIDocId* document, QarUnicodeString& message) override;
    HRESULT SetDocument(QarIDocId* document) override;

  private:
    std::optional<QarBaseUnknown_WR> pointing_;
    QarBaseUnknown_WR pointed_;
};
