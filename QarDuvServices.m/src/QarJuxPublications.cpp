/*
 * Resolves what products publish into parameters that a feature can use. An attribute entry holds
 * either a stored object or a link to a publication; PublishedEntry tells them apart, and the
 * methods follow the link, step to the shown parameter and can wrap it in a volatile one with a
 * readable name and the link's text. PublishedParameters makes such wrappers for a whole product
 * tree, and IsParameterPublished goes the other way, from a parameter to its publication.
 * References that calls hand out are taken over at once or held by Products.
 */
#include "QarIPrtPart.h"
#include "QarISpecAttrTechno.h"
#include "QarITechnoLinkableJuxRelToProd.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarPrdTLObject.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmTechno.h"
#include "QarosNameOf.h"
#include "QarosProductStructure.h"

#include <memory>
#include <vector>

namespace
{
// The products on the way to a publication. Holds a reference to each.
struct Products : QarListPtrQarITechnoLinkable {
    Products() = default;
    // Takes over a list that was handed out.
    explicit Products(QarListPtrQarITechnoLinkable* given)
        : QarListPtrQarITechnoLinkable(given ? std::move(*given) : QarListPtrQarITechnoLinkable())
    {
        // The contents were moved out above, so only the list object is freed; the references now
        // belong to this object.
        delete given;
    }
    // A copy would release each reference a second time.
    Products(const Products&) = delete;
    ~Products()
    {
        // Each temporary smart pointer takes over one reference and releases it at once.
        for (QarITechnoLinkable* product : *this) QarTake(product);
    }
};

// An entry of an attribute that is a link to what another product publishes.
class PublishedEntry
{
  public:
    // For an attribute that is no list the index is replaced by 0, whatever the caller passed.
    PublishedEntry(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key, int index)
        : links_(feature), key_(key), isInList_(key->GetKind() == TCList), index_(isInList_ ? index : 0)
    {
    }
    // Whether the entry is such a link. Most features have none at all.
    explicit operator bool() const { return links_ && (isInList_ ? HasText() : links_->IsTechno(key_)); }

    // The publication; null when it can't be reached.
    HRESULT GetObject(QarBaseUnknown_var& object) const
    {
        QarBaseUnknown* found = nullptr;
        const HRESULT status = links_->GetLinkedObject(key_, found, 0, index_);
        object = QarTake(found);
        return status;
    }

    // How the user reads the publication, and the text of the link.
    HRESULT Describe(QarUnicodeString& name, QarUnicodeString& link) const
    {
        // Receives the products on the path and releases them on return, so the name must be
        // computed before that.
        Products products;
        QarBaseUnknown* found = nullptr;
        const HRESULT status = links_->GetLinkedObjectWithPath(key_, found, &products, 0, index_);
        if (const QarBaseUnknown_var publication = QarTake(found))
            QarJuxServices::ComputePublicationName(name, publication, products);
        const HRESULT textStatus = links_->GetLinkText(key_, link, index_);
        // The text is read even if the publication can't be reached, so the link may be filled
        // although the call fails. The first failure is the one reported.
        return FAILED(status) ? status : textStatus;
    }

  private:
    // Tells links in a list from stored objects, which have no text.
    bool HasText() const
    {
        QarUnicodeString text;
        // List positions start at 1, so an index of 0 is no link.
        return index_ > 0 && SUCCEEDED(links_->GetLinkText(key_, text, index_)) && text.GetLengthInChar();
    }

    // Null if the feature lacks the interface. The other methods use it unchecked, so the entry
    // must be tested first.
    const QarISpecAttrTechno_var links_;
    // A reference only: the caller's key must outlive the entry.
    const QarISpecAttrKey_var& key_;
    // Must stay declared before index_, whose initializer reads it.
    const bool isInList_;
    const int index_;
};
} // namespace

HRESULT QarJuxServices::GetParameterPublication(QarBaseUnknown_var& result, const QarISpecObject_var& feature,
                                                const QarISpecAttrKey_var& key, const int& index)
{
    result = NULL_var;
    if (!feature || !key) return E_INVALIDARG;
    if (const PublishedEntry entry(feature, key, index); entry) {
        entry.GetObject(result);
        // A link that leads nowhere is a failure, whereas an entry without a link gives S_OK below
        // even if nothing is stored.
        return result ? S_OK : E_FAIL;
    }
    QarZeb_GetSpecObject(feature, key, result, index);
    return S_OK;
}

HRESULT QarJuxServices::GetParameterFromPublication(QarBaseUnknown_var& result, const QarBaseUnknown_var& object)
{
    // Parameters and other objects are passed through as they are; only a publication is replaced
    // by what it shows. One that shows nothing gives null and E_FAIL.
    result = object;
    if (!object) return E_INVALIDARG;
    if (QarIZebParm_var(object)) return S_OK;
    if (const QarosPublication_var publication = object) {
        QarBaseUnknown* shown = nullptr;
        publication->get_ValuedObject(shown);
        result = QarTake(shown);
    }
    return result ? S_OK : E_FAIL;
}

HRESULT QarJuxServices::GetFinalParameter(QarBaseUnknown_var& result, const QarISpecObject_var& feature,
                                          const QarISpecAttrKey_var& key, const int& index)
{
    QarBaseUnknown_var publication;
    const HRESULT status = GetParameterPublication(publication, feature, key, index);
    result = NULL_var;
    // An empty entry passes the first step with S_OK and a null object, which the second step
    // turns into E_INVALIDARG.
    return FAILED(status) ? status : GetParameterFromPublication(result, publication);
}

HRESULT QarJuxServices::IsPublication(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key,
                                      const int& index)
{
    // Only entries of lists count. A single link gives E_FAIL here, though GetParameterPublication
    // follows it.
    return feature && key && key->GetKind() == TCList && PublishedEntry(feature, key, index) ? S_OK : E_FAIL;
}

HRESULT QarJuxServices::GetParameter(QarBaseUnknown_var& result, const QarISpecObject_var& feature,
                                     const QarISpecAttrKey_var& key, const int& index)
{
    result = NULL_var;
    if (!feature || !key) return E_INVALIDARG;
    const PublishedEntry entry(feature, key, index);
    if (!entry) {
        QarZeb_GetSpecObject(feature, key, result, index);
        return result ? S_OK : E_FAIL;
    }
    QarBaseUnknown_var publication, shown;
    QarUnicodeString name, link;
    HRESULT status = entry.GetObject(publication);
    // Name and text are only needed for a publication that was reached. A failure here doesn't
    // stop the wrapper below from being made.
    if (SUCCEEDED(status) && publication) status = entry.Describe(name, link);
    GetParameterFromPublication(shown, publication);
    if (const QarIZebParm_var parameter = shown)
        result = QarZebGlobalFunctions::GetVolatileFactory()->CreateTechno(parameter->Type(), name, link, parameter);
    if (!result) return E_FAIL;
    // A result can come with a failure status, when the parameter was found but its path or text
    // couldn't be read.
    return FAILED(status) ? status : S_OK;
}

HRESULT QarJuxServices::GetInfosFromParmTechno(QarBaseUnknown_var& pointed, QarBaseUnknown_var& parameter,
                                               int& products, const QarIZebParm_var& technoParm,
                                               const QarISpecObject_var& feature)
{
    if (!feature || !technoParm) return E_INVALIDARG;
    products = 0;
    const auto* link = QarCast<QarZebParmTechno>(technoParm->GetImpl());
    const QarITechnoLinkableJuxRelToProd_var way = feature;
    if (!link || !way) return E_FAIL;
    // One more than the length, for the closing zero: a path of 12 characters needs 13.
    std::vector<wchar_t> path(link->GetTechnicalPath().GetLengthInChar() + 1);
    link->GetTechnicalPath().ConvertToWideChar(path.data());
    Products passed;
    void* found = nullptr;
    // The stored path is followed from the feature, so the same parameter can lead elsewhere, or
    // nowhere, for another feature.
    way->GetPathObject(path.data(), IID_QarBaseUnknown, &passed, &found);
    // Set before the publication is checked, so the count is filled even if the path leads to
    // none.
    products = passed.Size();
    const QarBaseUnknown_var publication = QarTake(static_cast<QarBaseUnknown*>(found));
    if (!publication) return E_FAIL;
    pointed = publication;
    // Its status is ignored: reaching the publication is enough for success, and the parameter is
    // null if nothing is shown.
    GetParameterFromPublication(parameter, publication);
    return S_OK;
}

namespace
{
// The parameters by which an object uses what the products below its own publish.
class PublishedParameters
{
  public:
    explicit PublishedParameters(const QarITechnoLinkableJuxRelToProd_var& user) : user_(user)
    {
        void* product = nullptr;
        user_->GetNamedObject(L"Product", IID_QarosProduct, &product);
        // The user's own product, from which the ways to the publications are computed.
        context_ = QarTake(static_cast<QarosProduct*>(product));
    }

    // Adds the parameters of the product, then those of its children.
    void List(const QarosProduct_var& product, QarListValQarBaseUnknown_var& list) const
    {
        if (const auto publications = QarosPublicationsOf(product); !publications.empty()) {
            // Found once, with the first publication, and kept until all publications of this
            // product are handled.
            const Products way(WayTo(product, QarosNameOf(publications.front())));
            for (const QarosPublication_var& publication : publications)
                if (const QarIZebParm_var parameter = ParameterFor(publication, way)) list.Append(parameter);
        }
        // Done for products without publications too, since those below may have some.
        for (const QarosProduct_var& child : QarosProductsOf(product)) List(child, list);
    }

  private:
    // The products on the way to a publication, which are the same for all that the product publishes.
    QarListPtrQarITechnoLinkable* WayTo(const QarosProduct_var& product, const QarUnicodeString& publication) const
    {
        QarListPtrQarITechnoLinkable* way = nullptr;
        QarBaseUnknown* found = nullptr;
        int unused = 0;
        QarMake<QarPrdTLObject>()->GetPathToPublication(context_, product, publication, way, found, unused);
        // Only the way is wanted, so the reference to the object is released at once.
        QarTake(found);
        return way;
    }

    QarIZebParm_var ParameterFor(const QarosPublication_var& publication, const Products& way) const
    {
        QarBaseUnknown_var shown;
        QarJuxServices::GetParameterFromPublication(shown, publication);
        const QarIZebParm_var parameter = shown;
        wchar_t* path = nullptr;
        // Publications that show no parameter, or that the user has no path to, are left out of
        // the list.
        if (!parameter || FAILED(user_->GetPathName(way, publication, path))) return NULL_var;
        // Owns the path that the call allocated and frees it on return, after the wrapper below
        // has been made from it.
        const std::unique_ptr<wchar_t[]> link(path);
        QarUnicodeString name;
        QarJuxServices::ComputePublicationName(name, publication, way);
        return QarZebGlobalFunctions::GetVolatileFactory()->CreateTechno(parameter->Type(), name, path, parameter);
    }

    const QarITechnoLinkableJuxRelToProd_var user_;
    QarosProduct_var context_;
};
} // namespace

void QarJuxServices::AddPublications(const QarBaseUnknown_var& object, const QarIParmPublisher_var& root,
                                     QarListValQarBaseUnknown_var* list)
{
    const QarITechnoLinkableJuxRelToProd_var user = object;
    const QarosProduct_var product = root;
    // Does nothing if an argument is missing or lacks its interface. The list isn't emptied first,
    // so entries of the caller remain.
    if (user && product && list) PublishedParameters(user).List(product, *list);
}

HRESULT QarJuxServices::IsParameterPublished(const QarIZebParm_var& parameter, QarBaseUnknown_var& publication)
{
    publication = NULL_var;
    if (!parameter) return E_INVALIDARG;
    // Climbs from the father to the nearest part, whose product holds the publications to search.
    // Without a part or a product the call fails.
    QarISpecObject_var place = QarZeb_GetFather(parameter);
    while (place && !QarIPrtPart_var(place)) place = place->GetFather();
    const QarIPrtPart_var part = place;
    const QarosProduct_var product = part ? part->GetProduct() : QarosProduct_var();
    if (!product) return E_FAIL;
    for (const QarosPublication_var& candidate : QarosPublicationsOf(product)) {
        QarBaseUnknown_var shown;
        GetParameterFromPublication(shown, candidate);
        // The publication must show this very parameter; an equal value isn't enough. If several
        // show it, the first is returned.
        if (shown != parameter) continue;
        publication = candidate;
        return S_OK;
    }
    return E_FAIL;
}
