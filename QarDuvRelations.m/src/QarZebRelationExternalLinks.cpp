#include "QarIExternalLinks.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarZebParmFunctions.h"
#include "QarZebSpecKeys.h"
#include "QarZebVolatileExternalLink.h"

#include <memory>

// Shows the semantic links of a relation where the suite lists what refers to other documents.
class QarZebRelationExternalLinks : public virtual QarIExternalLinks
{
    QAR_CLASS(QarZebRelationExternalLinks, QarBaseUnknown, QarIExternalLinks)
  public:
    HRESULT ListExternalLinks(QarListValQarBaseUnknown_var& links) override
    {
        const QarISpecAttrAccess_var relation = GetImpl(0);
        if (!relation) return E_FAIL;
        const std::unique_ptr<QarListValQarBaseUnknown_var> stored(
            QarZeb_ListSpecObjects(relation, QARZEB_SPECKEY_semlinks, IID_QarIZebKnowledgeMorlanLink));
        if (!stored) return S_OK;
        for (const QarBaseUnknown_var& link : *stored)
            links.Append(QarMake<QarZebVolatileExternalLink>(relation, link));
        return S_OK;
    }
};

QAR_EXTENSION(QarZebRelationExternalLinks, "Relation");
