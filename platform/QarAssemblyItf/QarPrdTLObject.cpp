/*
 * Finds the chain of products from a context down to the owner of a publication, and records which
 * relation uses which publication. The chain is climbed from the owner through QarosProductAbove
 * and then turned round. The records lie in one table for the whole process, so links recorded
 * through one object can be removed or listed through another.
 */
#include "QarPrdTLObject.h"

#include "QarISpecObject.h"
#include "QarITechnoLinkable.h"
#include "QarSysWeakRef.h"
#include "QarosProductStructure.h"

#include <algorithm>
#include <map>

HRESULT QarPrdTLObject::GetPathToPublication(const QarosProduct_var& context, const QarosProduct_var& owner,
                                             const QarUnicodeString& publication,
                                             QarListPtrQarITechnoLinkable*& products, QarBaseUnknown*& object, int&)
{
    // The caller gets this list on failure, too, still empty.
    products = new QarListPtrQarITechnoLinkable;
    object = nullptr;
    std::vector<QarosProduct_var> way;
    for (QarosProduct_var product = owner; product; product = QarosProductAbove(product)) {
        way.push_back(product);
        if (product == context) break;
    }
    const QarosPublication_var found = owner ? QarosFindPublication(owner, publication) : QarosPublication_var();
    // Without an owner nothing is found, so the empty way is never asked for its last product.
    // Another last product than the context means that the climb reached the top without meeting
    // it.
    if (!found || way.back() != context) return E_FAIL;
    // An owner C in B in the context A was collected as C, B, A and is handed out as A, B, C.
    std::ranges::reverse(way);
    for (const QarITechnoLinkable_var product : way) products->Append(QarGive(product));
    object = QarGive(QarBaseUnknown_var(found));
    return S_OK;
}

namespace
{
// By the identities of the relation and the publication.
using Key = std::pair<const QarBaseUnknown*, const QarBaseUnknown*>;

struct Recorded {
    QarBaseUnknown_WR relation, publication;
    int depth;
};

std::map<Key, Recorded>& Links()
{
    // Never destroyed, so it can still be used while other static objects go at the end of the
    // process.
    static auto& links = *new std::map<Key, Recorded>;
    return links;
}
} // namespace

HRESULT QarPrdTLObject::RecordInverseLink(const QarISpecObject_var& relation, const QarBaseUnknown_var& publication,
                                          int depth)
{
    if (!relation || !publication) return E_INVALIDARG;
    // Recording the same pair again replaces the entry, so the latest depth counts.
    Links()[{relation->Identity(), publication->Identity()}] = {QarBaseUnknown_var(relation), publication, depth};
    return S_OK;
}

HRESULT QarPrdTLObject::RemoveInverseLinks(const QarISpecObject_var& relation)
{
    if (!relation) return E_INVALIDARG;
    // Keys are sorted by relation first, so all links of one relation lie side by side, from here
    // to the first key of another.
    const auto first = Links().lower_bound({relation->Identity(), nullptr});
    const auto isOther = [&](const auto& link) { return link.first.first != relation->Identity(); };
    Links().erase(first, std::find_if(first, Links().end(), isOther));
    return S_OK;
}

std::vector<QarPrdTLObject::InverseLink> QarPrdTLObject::InverseLinks()
{
    std::vector<InverseLink> links;
    for (const auto& [key, link] : Links()) {
        const QarISpecObject_var relation = link.relation.GetComponent();
        const QarBaseUnknown_var publication = link.publication.GetComponent();
        // The table holds both ends weakly; a link is left out once either of them has gone.
        if (relation && publication) links.push_back({relation, publication, link.depth});
    }
    return links;
}
