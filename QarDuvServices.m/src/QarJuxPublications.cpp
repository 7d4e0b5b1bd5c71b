#include "QarISpecAttrTechno.h"
#include "QarITechnoLinkable.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebParmFunctions.h"
#include "QarosPublication.h"

namespace
{
// On the way to a publication. Each was given with a reference.
struct Products : QarListPtrQarITechnoLinkable {
    Products() = default;
    Products(const Products&) = delete;
    ~Products()
    {
        for (QarITechnoLinkable* product : *this) product->Release();
    }
};

// An entry of an attribute that is a link to what another product publishes.
class PublishedEntry
{
  public:
    PublishedEntry(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key, int index)
        : links_(feature), key_(key), isInList_(key->GetKind() == TCList), index_(isInList_ ? index : 0)
    {
    }
    // Most features have no links at all.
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
        Products products;
        QarBaseUnknown* found = nullptr;
        const HRESULT status = links_->GetLinkedObjectWithPath(key_, found, &products, 0, index_);
        if (const QarBaseUnknown_var publication = QarTake(found))
            QarJuxServices::ComputePublicationName(name, publication, products);
        const HRESULT textStatus = links_->GetLinkText(key_, link, index_);
        return FAILED(status) ? status : textStatus;
    }

  private:
    // What a link in a list has and a stored object hasn't.
    bool HasText() const
    {
        QarUnicodeString text;
        return index_ > 0 && SUCCEEDED(links_->GetLinkText(key_, text, index_)) && text.GetLengthInChar();
    }

    const QarISpecAttrTechno_var links_;
    const QarISpecAttrKey_var& key_;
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
        return result ? S_OK : E_FAIL;
    }
    QarZeb_GetSpecObject(feature, key, result, index);
    return S_OK;
}

HRESULT QarJuxServices::GetParameterFromPublication(QarBaseUnknown_var& result, const QarBaseUnknown_var& object)
{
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
    return FAILED(status) ? status : GetParameterFromPublication(result, publication);
}

HRESULT QarJuxServices::IsPublication(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key,
                                      const int& index)
{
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
    if (SUCCEEDED(status) && publication) status = entry.Describe(name, link);
    GetParameterFromPublication(shown, publication);
    if (const QarIZebParm_var parameter = shown)
        result = QarZebGlobalFunctions::GetVolatileFactory()->CreateTechno(parameter->Type(), name, link, parameter);
    if (!result) return E_FAIL;
    return FAILED(status) ? status : S_OK;
}
