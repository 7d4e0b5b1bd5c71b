/*
 * Wraps each stored semantic link of a feature in a volatile object that the general listing of
 * external links can show. The wrappers are added to the caller's list, whose former content
 * stays.
 */
#include "QarIExternalLinks.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarZebParmFunctions.h"
#include "QarZebSpecKeys.h"
#include "QarZebVolatileExternalLink.h"

#include <memory>

// Shows the semantic links of a relation or list where the suite lists what refers to other documents.
class QarZebExternalLinks : public virtual QarIExternalLinks
{
    QAR_CLASS(QarZebExternalLinks, QarBaseUnknown, QarIExternalLinks)
  public:
    HRESULT ListExternalLinks(QarListValQarBaseUnknown_var& links) override;
};
QAR_EXTENSION(QarZebExternalLinks, "Relation", "ListType");

HRESULT QarZebExternalLinks::ListExternalLinks(QarListValQarBaseUnknown_var& links)
{
    const QarISpecAttrAccess_var feature = GetImpl(0);
    if (!feature) return E_FAIL;
    // The list is ours to delete; its links aren't copied, only wrapped. No list at all means no
    // links, which is a success, unlike a missing feature.
    const std::unique_ptr<QarListValQarBaseUnknown_var> stored(
        QarZeb_ListSpecObjects(feature, QARZEB_SPECKEY_semlinks, IID_QarIZebKnowledgeMorlanLink));
    if (!stored) return S_OK;
    for (const QarBaseUnknown_var& link : *stored) links.Append(QarMake<QarZebVolatileExternalLink>(feature, link));
    return S_OK;
}
