#include "QarISpecAttrAccess.h"
#include "QarISpecAttrTechno.h"
#include "QarITechnoLinkable.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarSpecListSizes.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebParmFunctions.h"
#include "QarosPublication.h"

#include <memory>

namespace
{
// An entry of an attribute that is a link to what another product publishes.
class PublishedEntry
{
  public:
    // Most features have no such links. They are told apart without looking at the attribute.
    PublishedEntry(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key, int index)
        : links_(feature), key_(key), index_(key->GetKind() == TCList ? index : 0)
    {
        isLink_ = links_ && (key->GetKind() == TCList ? IsLinkInList(feature) : links_->IsTechno(key));
    }
    explicit operator bool() const { return isLink_; }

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
        QarListPtrQarITechnoLinkable products;
        QarBaseUnknown* found = nullptr;
        const HRESULT status = links_->GetLinkedObjectWithPath(key_, found, &products, 0, index_);
        if (const QarBaseUnknown_var publication = QarTake(found))
            QarJuxServices::ComputePublicationName(name, publication, products);
        for (QarITechnoLinkable* product : products) product->Release();
        const HRESULT textStatus = links_->GetLinkText(key_, link, index_);
        return FAILED(status) ? status : textStatus;
    }

  private:
    bool IsLinkInList(const QarISpecObject_var& feature) const
    {
        QarRawCollint* defined = nullptr;
        QarSpecGetListAnyDef(feature, key_, defined);
        const std::unique_ptr<const QarRawCollint> isLink(defined);
        return isLink && index_ >= 1 && index_ <= isLink->Size() && (*isLink)[index_];
    }

    QarISpecAttrTechno_var links_;
    QarISpecAttrKey_var key_;
    int index_;
    bool isLink_;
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
    if (const QarosPublication_var publication = object; publication && !QarIZebParm_var(object)) {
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
    if (publication) status = entry.Describe(name, link);
    GetFinalParameter(shown, feature, key, index);
    if (const QarIZebParm_var parameter = shown)
        result = QarZebGlobalFunctions::GetVolatileFactory()->CreateTechno(parameter->Type(), name, link, parameter);
    if (!result) return E_FAIL;
    return FAILED(status) ? status : S_OK;
}
