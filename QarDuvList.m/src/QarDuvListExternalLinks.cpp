#include "QarIExternalLinks.h"
#include "QarZebVolatileExternalLink.h"

// Shows the semantic links of a list where the suite lists what refers to other documents.
class QarDuvListExternalLinks : public virtual QarIExternalLinks
{
    QAR_CLASS(QarDuvListExternalLinks, QarBaseUnknown, QarIExternalLinks)
  public:
    HRESULT ListExternalLinks(QarListValQarBaseUnknown_var& links) override
    {
        return QarZebVolatileExternalLink::ListFrom(GetImpl(0), links);
    }
};

QAR_EXTENSION(QarDuvListExternalLinks, "ListType");
