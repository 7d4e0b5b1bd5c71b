/*
 * Makes features of a document answer as products and publications, with small extensions that
 * read everything from attributes of the feature they extend. A product holds two lists, of
 * products and of publications, which MakeProduct adds and AddChild fills. While a
 * ProductStructure lives, Links lets relations store an entry as a text and find the object again
 * through it. The relations that use publications are told by hand: Rename, Delete and Undo walk
 * the inverse links and call the relations found there. The constructor declares the late types
 * that AddChild and SetLinkText look up, so it has to run before them.
 */
#include "ProductStructure.h"

#include "QarAssemblyProduct.h"
#include "QarBaseObject.h"
#include "QarDocumentServices.h"
#include "QarIPublicationImpacts.h"
#include "QarISpecAttrTechno.h"
#include "QarISpecAttribute.h"
#include "QarITechnoLinkableJuxRelToProd.h"
#include "QarPrdTLObject.h"
#include "QarSpecAttrKey.h"
#include "QarStartUps.h"
#include "QarosProducts.h"
#include "QarosPublication.h"
#include "QarosPublications.h"

#include <vector>

namespace
{
// How many structures are alive. The constructor raises it, the destructor lowers it, and the
// condition of Links reads it.
int living = 0;

constexpr const char *publicationType = "TestPublication", *linkType = "TestPublicationLink";

QarISpecAttrKey_var ProductsKey() { return QarSpecAttrKey::Get("products", TCList, TCComponent); }
QarISpecAttrKey_var PublicationsKey() { return QarSpecAttrKey::Get("publications", TCList, TCComponent); }
QarISpecAttrKey_var ShownKey() { return QarSpecAttrKey::Get("shown", TCReference); }
QarISpecAttrKey_var PathKey() { return QarSpecAttrKey::Get("path", TCText); }

// A feature counts as a product as soon as it has the list of publications, even an empty one, so
// MakeProduct is what turns it into one. Null gives 0.
int IsProduct(const QarBaseUnknown_var& object)
{
    const QarSpecObject* feature = QarSpecObject::Of(object);
    return feature && feature->HasAttribute(PublicationsKey());
}

HRESULT GiveName(const QarBaseUnknown* feature, BSTR& name)
{
    name = QarISpecObject_var(feature)->GetName().ConvertToBSTR();
    return S_OK;
}

// The features of a list.
template <class Interface>
class Items : public virtual Interface, public virtual QarBaseDispatch
{
    QAR_CLASS(Items, QarBaseUnknown, Interface, QarBaseDispatch)
  public:
    // Keeps the owner and the key instead of a copy of the list, so that features added later are
    // counted and found too.
    Items(const QarISpecAttrAccess_var& owner, const QarISpecAttrKey_var& key) : owner_(owner), key_(key) {}
    HRESULT get_Count(int& count) override
    {
        count = owner_->GetListSize(key_);
        return S_OK;
    }
    HRESULT Item(const VARIANT& index, QarBaseDispatch*& item) override
    {
        // The index is read as a long without conversion, so the caller has to pass a variant that
        // holds one. An entry that is missing or has no dispatch interface gives E_FAIL.
        item = QarGive(QarBaseDispatch_var(owner_->GetSpecObject(key_, index.lVal)));
        return item ? S_OK : E_FAIL;
    }

  protected:
    const QarISpecAttrAccess_var owner_;

  private:
    const QarISpecAttrKey_var key_;
};

class Children : public Items<QarosProducts>
{
  public:
    using Items::Items;
    HRESULT get_Parent(QarBaseDispatch*& parent) override
    {
        parent = QarGive(QarBaseDispatch_var(owner_));
        return S_OK;
    }
};

class Product : public QarBaseObject, public virtual QarosProduct
{
    QAR_CLASS(Product, QarBaseObject, QarosProduct, QarosBase)
  public:
    HRESULT get_Name(BSTR& name) override { return GiveName(GetImpl(0), name); }
    HRESULT get_Parent(QarBaseDispatch*& parent) override
    {
        // The parent is the collection in which the product stands, and that collection's own
        // parent is the father. So a script takes two steps to climb one level. Without a father
        // that answers as a product, the parent is null and the call still succeeds.
        const QarosProduct_var father = QarISpecObject_var(GetImpl(0))->GetFather();
        parent = father ? QarGive(QarBaseDispatch_var(QarMake<Children>(father, ProductsKey()))) : nullptr;
        return S_OK;
    }
    HRESULT get_ReferenceProduct(QarosProduct*& product) override
    {
        product = nullptr;
        return S_OK;
    }
    HRESULT get_Products(QarosProducts*& products) override
    {
        products = new Children(GetImpl(0), ProductsKey());
        return S_OK;
    }
    HRESULT get_Publications(QarosPublications*& publications) override
    {
        publications = new Items<QarosPublications>(GetImpl(0), PublicationsKey());
        return S_OK;
    }
};
QAR_EXTENSION(Product, QarAssemblyProduct);
// Without the condition, a feature of this type would answer as a product before MakeProduct has
// given it its lists.
QAR_CONDITION(Product, QarosProduct, &IsProduct);
QAR_CONDITION(Product, QarosBase, &IsProduct);

class Publication : public virtual QarosPublication, public virtual QarBaseDispatch
{
    QAR_CLASS(Publication, QarBaseUnknown, QarosPublication, QarBaseDispatch)
  public:
    HRESULT get_Name(BSTR& name) override { return GiveName(GetImpl(0), name); }
    HRESULT get_ValuedObject(QarBaseUnknown*& object) override
    {
        // Gives the object that Publish has stored under the same key.
        object = QarGive(QarISpecAttrAccess_var(GetImpl(0))->GetObject(ShownKey()));
        return S_OK;
    }
};
QAR_EXTENSION(Publication, publicationType);

// An entry that is a link holds a small feature with its text.
class Links : public virtual QarISpecAttrTechno
{
    QAR_CLASS(Links, QarBaseUnknown, QarISpecAttrTechno)
  public:
    // The entry at index 0 decides for the whole attribute.
    int IsTechno(const QarISpecAttrKey_var& key) override { return !!LinkAt(key, 0); }
    HRESULT GetLinkedObject(const QarISpecAttrKey_var& key, QarBaseUnknown*& object, int, int index) override
    {
        return GetLinkedObjectWithPath(key, object, nullptr, 0, index);
    }
    HRESULT GetLinkedObjectWithPath(const QarISpecAttrKey_var& key, QarBaseUnknown*& object,
                                    QarListPtrQarITechnoLinkable* path, int, int index) override
    {
        QarUnicodeString text;
        GetLinkText(key, text, index);
        // One more character than the text has, for the closing zero: a text of 5 gets 6. The
        // vector starts with zeros.
        std::vector<wchar_t> wide(text.GetLengthInChar() + 1);
        text.ConvertToWideChar(wide.data());
        // Starts as null, so that object is null too when the lookup writes nothing. The cast
        // below is valid because the lookup is asked for exactly this interface.
        void* found = nullptr;
        const HRESULT status = QarITechnoLinkableJuxRelToProd_var(GetImpl(0))
                                   ->GetPathObject(wide.data(), IID_QarBaseUnknown, path, &found);
        object = static_cast<QarBaseUnknown*>(found);
        return status;
    }
    HRESULT GetLinkText(const QarISpecAttrKey_var& key, QarUnicodeString& text, int index) override
    {
        const QarISpecAttrAccess_var link = LinkAt(key, index);
        if (link) text = link->GetString(PathKey());
        return link ? S_OK : E_FAIL;
    }
    HRESULT SetLinkText(const QarISpecAttrKey_var& key, int index, const QarUnicodeString& text) override
    {
        // The link is made in the container of its owner, so both belong to the same document. The
        // owner is declared first because the link needs it.
        const QarISpecObject_var owner = GetImpl(0),
                                 link = QarStartUps::Find(linkType)->Instanciate("", owner->GetFeatContainer());
        // A link gets its attribute when it is made, under the key by which GetLinkText reads it.
        link->AddAttribute(PathKey()->GetName(), TCText);
        QarISpecAttrAccess_var(link)->SetString(PathKey(), text);
        return QarISpecAttrAccess_var(owner)->SetSpecObject(key, link, index);
    }

  private:
    // Null for an entry that is missing or refers to a feature directly. The late type alone tells
    // links from other entries, and IsTechno and GetLinkText rely on it.
    QarISpecObject_var LinkAt(const QarISpecAttrKey_var& key, int index) const
    {
        const QarISpecObject_var entry = QarISpecAttrAccess_var(GetImpl(0))->GetSpecObject(key, index);
        return entry && entry->IsSubTypeOf(linkType) ? entry : QarISpecObject_var();
    }
};
QAR_EXTENSION(Links, "RelationExpFct", "RelationExpPg", "RelationExpCtr", "DesignTable");
// The object itself doesn't matter. With no structure alive these relations have no such
// interface, and tests without products see them store plain references.
QAR_CONDITION(Links, QarISpecAttrTechno, [](const QarBaseUnknown_var&) { return int(living != 0); });

QarISpecObject_var AddChild(const QarISpecObject_var& father, const QarISpecAttrKey_var& key, const char* lateType,
                            const char* name)
{
    const QarISpecObject_var child = QarStartUps::Find(lateType)->Instanciate(name, father->GetFeatContainer());
    QarISpecAttrAccess_var(father)->SetSpecObject(key, child);
    return child;
}

// Has to come before AddChild is called with the feature as father, since the child goes into one
// of these lists.
void MakeProduct(const QarISpecObject_var& feature)
{
    for (const QarISpecAttrKey_var& key : {ProductsKey(), PublicationsKey()})
        feature->AddAttribute(key->GetName(), key->GetKind(), key->GetElementKind());
}
} // namespace

class ProductStructure::Window : public QarApplication, public virtual QarIJuxInteractiveEnvironment
{
    QAR_CLASS(Window, QarApplication, QarIJuxInteractiveEnvironment)
  public:
    QarBaseUnknown_var GetUIActiveObject(const char* interfaceName) override
    {
        // The string_view makes this a comparison of characters, not of addresses. Any other
        // interface gets null.
        return interfaceName == std::string_view("QarISpecObject") ? active : QarBaseUnknown_var();
    }

    QarBaseUnknown_var active;
};

ProductStructure::ProductStructure(const char* name)
    : document_(QarDocumentServices::New("QarProduct")), window_(QarMake<Window>())
{
    // Raised before anything is built, so that Links answers from the start.
    ++living;
    QarStartUps::Declare(publicationType, nullptr);
    QarStartUps::Declare(linkType, nullptr);
    Root()->SetName(name);
    MakeProduct(Root());
    window_->active = Root();
}

ProductStructure::~ProductStructure()
{
    // The document goes while the structure still counts as living, so that relations keep their
    // links until they are removed.
    QarDocumentServices::Remove(document_);
    --living;
}

QarISpecObject_var ProductStructure::Root() const { return document_->Root(); }

QarISpecObject_var ProductStructure::AddProduct(const QarISpecObject_var& father, const char* name)
{
    const QarISpecObject_var product = AddChild(father, ProductsKey(), QarAssemblyProduct, name);
    MakeProduct(product);
    return product;
}

QarISpecObject_var ProductStructure::Publish(const QarISpecObject_var& product, const char* name,
                                             const QarBaseUnknown_var& shown)
{
    const QarISpecObject_var publication = AddChild(product, PublicationsKey(), publicationType, name);
    // The attribute is added to this one feature, as the late type is declared here without any,
    // and then takes the object that get_ValuedObject returns.
    publication->AddAttribute(ShownKey()->GetName(), TCReference);
    QarISpecAttrAccess_var(publication)->SetObject(ShownKey(), shown);
    return publication;
}

void ProductStructure::Rename(const QarISpecObject_var& object, const char* name)
{
    // The name is set first, because TellName reads the new one from the object.
    object->SetName(name);
    TellName(object);
}

// Tells relations whose path contains the object, whether it is the publication at the end or a
// product on the way. Each link is checked in full, so a relation with two links is called for
// both.
void ProductStructure::TellName(const QarISpecObject_var& object)
{
    QarUnicodeString name = object->GetName();
    for (auto& [relation, publication, depth] : QarPrdTLObject::InverseLinks()) {
        const QarIPublicationImpacts2_var user = relation;
        QarBaseUnknown_var product = QarISpecObject_var(publication)->GetFather();
        if (publication == object) user->ChangePubName(name, publication, product);
        // Climbs from the publication's father, counting down from depth. With depth 2 the father
        // has place 2 and its own father place 1, and there it ends. With depth 0 no product
        // belongs to the path.
        for (int place = depth; place; --place) {
            if (product == object) user->ChangePath(publication, product, place);
            product = QarISpecObject_var(product)->GetFather();
        }
    }
}

void ProductStructure::Delete(const QarISpecObject_var& publication)
{
    // The relations are told while the publication still exists, so that they can still ask it.
    // Its removal comes last.
    for (auto& [relation, used, depth] : QarPrdTLObject::InverseLinks())
        if (used == publication) QarIPublicationImpacts_var(relation)->WarnOrDelete(used);
    publication->Remove(publication);
}

bool ProductStructure::Undo()
{
    // Links and names are taken before the undo, since afterwards neither the vanished
    // publications nor the former names could be learnt from the document.
    const auto links = QarPrdTLObject::InverseLinks();
    std::vector<std::pair<QarVar<QarSpecObject>, QarUnicodeString>> named;
    for (const QarVar<QarSpecObject>& feature : document_->UndoFeatures())
        named.emplace_back(feature, feature->GetName());
    if (!document_->Undo()) return false;
    // A publication that no longer converts to a feature has gone with the undo. This comes before
    // the names, because TellName asks the publication of a link for its father.
    for (auto& [relation, publication, depth] : links)
        if (!QarISpecObject_var(publication)) QarIPublicationImpacts_var(relation)->WarnOrDelete(publication);
    // A feature called B before the undo and A after it is passed on with A. Those that are gone
    // or kept their name are skipped.
    for (const auto& [feature, name] : named)
        if (!feature->IsNull() && feature->GetName() != name) TellName(QarISpecObject_var(feature));
    return true;
}

// Nothing is saved here, and MakeProduct isn't called again: the lists have to come from the file.
// Features of the old document must be fetched anew with Root or Find.
void ProductStructure::Reopen(const QarUnicodeString& file)
{
    // The window lets go of the old root before its document is removed.
    window_->active = NULL_var;
    QarDocumentServices::Remove(document_);
    document_ = QarDocumentServices::Open(file);
    window_->active = Root();
}

QarISpecObject_var ProductStructure::Find(const char* name) const
{
    // Searches the first container alone and gives the first match, so a name used twice finds one
    // feature. Empty places among the members are passed over.
    for (const QarVar<QarSpecObject>& feature : document_->Containers().front()->Members())
        if (feature && feature->GetName() == name) return feature;
    return NULL_var;
}
