/*
 * Checks how lists and formulas refer to objects that are managed elsewhere, by putting a link in
 * the place of the object. ClusterSet, attached to the managed test types, makes instances of
 * TestItemLink on demand, and Link keeps the object to which such an instance leads. Product,
 * Products and ProductDocument form a small product structure, whose chain of parents helps to
 * decide which document may hold an item. The tests then look at the stored attributes as well as
 * at the public results, so that both the link and what is read through it are covered.
 */
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIExtendable.h"
#include "QarIExternalLinks.h"
#include "QarIList.h"
#include "QarIOmiSet.h"
#include "QarIParmPublisher.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebLinkableAtom.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebSpecKeys.h"
#include "QarosProduct.h"
#include "QarosProducts.h"

#include <gtest/gtest.h>

// What data management does with the items of lists and the inputs of relations.

namespace
{
// Holds one target and gives it for whatever number is asked for. While no target is set,
// GetParameter leaves the caller an empty object and fails.
class Link : public virtual QarIZebKnowledgeMorlanLink
{
    QAR_CLASS(Link, QarBaseUnknown, QarIZebKnowledgeMorlanLink)
  public:
    HRESULT GetParameter(QarBaseUnknown_var& object, int) override
    {
        object = target;
        return target ? S_OK : E_FAIL;
    }
    HRESULT GetHeldParameter(QarBaseUnknown_var&) override { return E_FAIL; }
    void SetListener(const QarIZebKnowledgeMorlanLinkListener_var&) override {}

    QarBaseUnknown_var target;
};
QAR_EXTENSION(Link, "TestItemLink");

// Each managed object has a set of its own.
class ClusterSet : public virtual QarIOmiSet, public virtual QarIZebKnowledgeMorlanLinkFactory
{
    QAR_CLASS(ClusterSet, QarBaseUnknown, QarIOmiSet, QarIZebKnowledgeMorlanLinkFactory)
  public:
    HRESULT GetAccess(QarBaseUnknown*& object) override
    {
        // The handle made here is temporary, so the reference has to be handed over with QarGive;
        // the tests receive such raw results with QarTake.
        object = QarGive(QarBaseUnknown_var(this));
        return S_OK;
    }
    QarIOmiCluster* GetCluster() override { return nullptr; }
    HRESULT CreateLink(const QarUnicodeString&, const QarUnicodeString&, const QarUnicodeString&,
                       const QarIZebLinkableAtom_var& atom, const QarBaseUnknown_var& list, int, QarZebAttrInOut,
                       QarIZebKnowledgeMorlanLink_var& link) override
    {
        // Fails before the output is touched, so the caller gets no half-made link.
        if (!makesLinks) return E_FAIL;
        // The link becomes a feature in the container of the list or formula that asked for it,
        // not in that of the item. This is why the tests can find it among their attributes.
        link = QarStartUps::Declare("TestItemLink", nullptr)
                   ->Instanciate("", QarISpecObject_var(list)->GetFeatContainer());
        // The start-up has just been instantiated without a target. Until this call fills it in,
        // GetParameter of the new link would fail.
        atom->getComponentObject(QarCast<Link>(link->GetImpl())->target);
        return S_OK;
    }

    // Static, as a test has no hold on the separate set of each object. The value outlasts a test,
    // so whoever turns it off must turn it on again.
    static inline bool makesLinks = true;
};
QAR_EXTENSION(ClusterSet, "TestManagedList", "TestManagedItem", "TestManagedReaction", "TestManagedFormula");

// Asks the parent for its dispatch interface. An empty parent, or one without that interface,
// gives a null pointer and E_FAIL, which ends a walk upwards.
template <class Parent>
HRESULT Give(const Parent& parent, QarBaseDispatch*& given)
{
    given = QarGive(QarBaseDispatch_var(parent));
    return given ? S_OK : E_FAIL;
}

class Product : public virtual QarosProduct, public virtual QarBaseDispatch, public virtual QarIExtendable
{
    QAR_CLASS(Product, QarBaseUnknown, QarosProduct, QarBaseDispatch, QarIExtendable)
  public:
    HRESULT get_Name(BSTR&) override { return E_FAIL; }
    HRESULT get_ReferenceProduct(QarosProduct*&) override { return E_FAIL; }
    HRESULT get_Parent(QarBaseDispatch*& given) override { return Give(parent, given); }
    // Answers for any pair of names, so isManaged alone decides whether the product counts as
    // extended.
    HRESULT HasExtension(const char*, const char*) override { return isManaged ? S_OK : E_FAIL; }

    QarBaseUnknown_var parent;
    bool isManaged = true;
};
QAR_EXTENSION(Product, "TestListedProduct");

// The collection that stands between a product and the product above it. Its owner is fixed on
// construction, and only get_Parent gives an answer.
class Products : public virtual QarosProducts, public virtual QarBaseDispatch
{
    QAR_CLASS(Products, QarBaseUnknown, QarosProducts, QarBaseDispatch)
  public:
    explicit Products(const QarBaseUnknown_var& owner) : owner_(owner) {}
    HRESULT get_Parent(QarBaseDispatch*& given) override { return Give(owner_, given); }
    HRESULT get_Count(int&) override { return E_FAIL; }
    HRESULT Item(const VARIANT&, QarBaseDispatch*&) override { return E_FAIL; }

  private:
    const QarBaseUnknown_var owner_;
};

class ProductDocument : public virtual QarosProductDocument, public virtual QarBaseDispatch
{
    QAR_CLASS(ProductDocument, QarBaseUnknown, QarosProductDocument, QarBaseDispatch)
};
QAR_EXTENSION(ProductDocument, "QarProduct");

// The new feature lies in the first container of the document. The late type selects the
// extensions registered above, while a null base declares a type that derives from nothing.
QarISpecObject_var Make(QarDocument& document, const char* lateType, const char* base)
{
    return QarStartUps::Declare(lateType, base)->Instanciate("", document.Containers().front());
}
} // namespace

TEST(StoredListLink, StandsForAnItemThatDataManagementKeepsElsewhere)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIList_var list = Make(*document, "TestManagedList", "ListType");
    const QarIZebParm_var item = Make(*document, "TestManagedItem", "Literal");
    // Position 0 appends, so the item lands at position 1, the number used from here on.
    ASSERT_EQ(list->SetItem(0, item->GetImpl(0)), S_OK);
    const QarISpecAttrAccess_var attributes = list;
    // Reads the stored attribute past the list's own interface: there stands the link, whereas
    // GetItem follows it to the item.
    const QarISpecObject_var link = attributes->GetSpecObject(attributes->GetKey("Values"), 1);
    EXPECT_TRUE(QarIZebKnowledgeMorlanLink_var(link));
    EXPECT_EQ(QarTake(list->GetItem(1)), item);
    EXPECT_EQ(list->GetIndexOfItem(item->GetImpl(0), 1), 1);
    list->AllowDuplicateElements(0);
    // The comparison has to look through links too. Otherwise a second link to the same item would
    // pass as something new.
    EXPECT_EQ(list->SetItem(0, item->GetImpl(0)), E_FAIL);
    list->AllowDuplicateElements(1);

    QarListValQarBaseUnknown_var links;
    EXPECT_EQ(QarIExternalLinks_var(list)->ListExternalLinks(links), S_OK);
    EXPECT_EQ(links.Size(), 1);

    // Two links to one item; the first goes, with what the list has made for it.
    EXPECT_EQ(list->InsertItem(2, item->GetImpl(0)), S_OK);
    // Position 1 goes with its own link, while the link at position 2 still leads to the item and
    // moves up.
    EXPECT_EQ(list->RemoveItem(1), S_OK);
    EXPECT_TRUE(link->IsNull());
    EXPECT_EQ(QarTake(list->GetItem(1)), item);
    // Deleting the item itself must clear the remaining place and the entry in semlinks, though
    // the list refers to it only through a link.
    LifeCycleObject_var(item)->remove(0);
    EXPECT_EQ(list->GetSize(), 0);
    EXPECT_EQ(attributes->GetListSize(attributes->GetKey("semlinks")), 0);
    QarDocumentServices::Remove(document);
}

// Which says itself how links reach it.
TEST(StoredListLink, MayLeadToAReaction)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIList_var list = Make(*document, "TestManagedList", "ListType");
    const QarISpecObject_var reaction = Make(*document, "TestManagedReaction", "juxReaction");
    // No link has been made yet: the reaction itself answers as the atom and names itself as the
    // component.
    const QarIZebLinkableAtom_var atom = reaction;
    ASSERT_TRUE(atom);
    QarBaseUnknown* component = nullptr;
    EXPECT_EQ(atom->getComponent(component), S_OK);
    EXPECT_EQ(QarTake(component), reaction);
    EXPECT_EQ(list->SetItem(0, reaction->GetImpl(0)), S_OK);
    EXPECT_EQ(QarTake(list->GetItem(1)), reaction);
    QarDocumentServices::Remove(document);
}

// A part takes its own root but not that of a product, while a product takes the root of a part.
// For products in a structure the top one matters.
TEST(StoredListLink, ItemsLieWhereTheListDoes)
{
    QarDocument *part = QarDocumentServices::New("QarPart"), *product = QarDocumentServices::New("QarProduct"),
                *other = QarDocumentServices::New("QarProduct");
    // Makes a new list for each question, so an item accepted earlier can't influence a later
    // answer.
    const auto accepts = [](QarDocument& document, const QarBaseUnknown_var& item) {
        const QarIList_var list = Make(document, "ListType", nullptr);
        return SUCCEEDED(list->SetItem(0, item->GetImpl(0)));
    };
    EXPECT_TRUE(accepts(*part, part->Root()));
    EXPECT_FALSE(accepts(*part, other->Root()));
    // Wrapping the foreign root in a volatile reference parameter mustn't get it past the check.
    EXPECT_FALSE(accepts(*part, QarParmDictionary::GetVolatileFactory()->CreateObjectReference(other->Root())));
    EXPECT_TRUE(accepts(*product, part->Root()));

    // Below the top product of the document.
    const QarISpecObject_var listed = Make(*other, "TestListedProduct", nullptr);
    const auto top = QarMake<Product>();
    // Builds the way up: listed, then the collection, then top, then the document other.
    QarCast<Product>(QarosProduct_var(listed)->GetImpl())->parent = QarMake<Products>(top);
    top->parent = other;
    EXPECT_TRUE(accepts(*other, listed));
    EXPECT_FALSE(accepts(*product, listed));
    // With the same parents, the item is now accepted by the other product: it was the extension
    // of the top product that tied it to its document.
    top->isManaged = false;
    EXPECT_TRUE(accepts(*product, listed));
    for (QarDocument* document : {part, product, other}) QarDocumentServices::Remove(document);
}

TEST(ManagedInput, IsFollowedThroughALink)
{
    KnownDocument document;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    const QarIZebParm_var part = Make(document.Get(), "TestManagedItem", "Literal"),
                          label =
                              QarIZebParmFactory_var(document.Get().Containers().front())->CreateString("Label", "");
    // The formula text below names Part, so both parameters are put below the root and part is
    // renamed before the formula is made.
    for (const QarIZebParm_var& parameter : {part, label}) root->Append(parameter);
    part->Rename("Part");
    part->Valuate(QarUnicodeString("rib"));
    const QarIZebRelation_var formula = document.AddFormula("TestManagedFormula", label, "\"left \" + Part");
    const QarISpecAttrAccess_var attributes = formula;
    // The stored input is a link, yet the formula computes with the value behind it and shows the
    // name Part in its text.
    EXPECT_TRUE(QarIZebKnowledgeMorlanLink_var(attributes->GetSpecObject(QARZEB_SPECKEY_relparamin, 1)));
    EXPECT_EQ(label->Show(), "left rib");
    EXPECT_EQ(formula->Show(), "\"left \" + Part");
    part->Valuate(QarUnicodeString("spar"));
    EXPECT_EQ(label->Show(), "left spar");
    formula->ClearParameters();
    // Clearing the inputs also has to take away the links that were made for them.
    EXPECT_EQ(attributes->GetListSize(QARZEB_SPECKEY_semlinks), 0);

    ClusterSet::makesLinks = false;
    const QarErrorScope errors(QarErrorScope::Forget);
    formula->Add(part, QarIZebArg::In);
    // Turned on again before any check, because an ASSERT that fails leaves the test at once and
    // later tests share the switch.
    ClusterSet::makesLinks = true;
    EXPECT_EQ(formula->InParameters()->Size(), 0);
    const auto told = QarDuvErrorManager::Instance()->ErrorList("QarJUXError");
    ASSERT_EQ(told.size(), 1u);
    // SearchSubString gives a position, so 0 or more means that the text was found.
    EXPECT_GE(told.front()->ToString().SearchSubString("No link to \"Part\" can be made."), 0);
}
