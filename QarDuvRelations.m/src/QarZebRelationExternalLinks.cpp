#include "QarIExternalLinks.h"
#include "QarZebVolatileExternalLink.h"

// Shows the semantic links of a relation where the suite lists what refers to other documents.
class QarZebRelationExternalLinks : public virtual QarIExternalLinks
{
    QAR_CLASS(QarZebRelationExternalLinks, QarBaseUnknown, QarIExternalLinks)
  public:
    HRESULT ListExternalLinks(QarListValQarBaseUnknown_var& links) override
    {
        return QarZebVolatileExternalLink::ListFrom(GetImpl(0), links);
    }
};

QAR_EXTENSION(QarZebRelationExternalLinks, "Relation");
