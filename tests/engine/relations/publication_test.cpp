/*
 * Tests how a value of an attribute, stored directly or linked to a publication in another
 * product, is resolved to a parameter. Links stands in for the link reader: it answers from a map
 * of scripted entries, with publications and products made by the two small classes before it. The
 * fixture stores one length in a list and in a single attribute, and a test turns a value into a
 * link by adding a map entry under its index. The services are then asked for that value, and
 * status, object, name and path text are compared. The last test puts the same reader behind a
 * relation.
 */
#include "QarDocument.h"
#include "QarISpecAttrTechno.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarStartUps.h"
#include "QarTechnoRootExt.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmTechno.h"
#include "QarosProduct.h"
#include "QarosPublication.h"
#include "SumRelation.h"
#include "TestDocument.h"

#include <gtest/gtest.h>
#include <map>
#include <stdexcept>
#include <vector>

using Services = QarJuxServices;

namespace
{
class Publication : public virtual QarosPublication
{
    QAR_CLASS(Publication, QarBaseUnknown, QarosPublication)
  public:
    Publication(const char* name, const QarBaseUnknown_var& shown) : name_(name), shown_(shown) {}
    HRESULT get_Name(BSTR& name) override
    {
        name = name_.ConvertToBSTR();
        return S_OK;
    }
    // Succeeds even when nothing is shown: the caller then gets S_OK with a null object, which is
    // what the cases with an empty publication rely on.
    HRESULT get_ValuedObject(QarBaseUnknown*& object) override
    {
        object = QarGive(shown_);
        return S_OK;
    }

  private:
    const QarUnicodeString name_;
    const QarBaseUnknown_var shown_;
};

class Product : public QarTechnoRootExt, public virtual QarosProduct
{
    QAR_CLASS(Product, QarTechnoRootExt, QarosProduct, QarITechnoLinkable)
  public:
    // Counts the living instances, so that a test can tell whether the products handed out in a
    // path have been released.
    explicit Product(const char* name) : name_(name) { ++living; }
    ~Product() override { --living; }
    HRESULT get_Name(BSTR& name) override
    {
        // This one name makes the getter throw where others return a status, to show that an
        // exception passes through the service without leaving products behind.
        if (name_ == "Fails") throw std::runtime_error("in another library");
        name = name_.ConvertToBSTR();
        return S_OK;
    }
    HRESULT get_Parent(QarBaseDispatch*&) override { return E_FAIL; }
    HRESULT get_ReferenceProduct(QarosProduct*&) override { return E_FAIL; }
    HRESULT GetProtocol(wchar_t*&) override { return E_FAIL; }
    static inline int living = 0;

  private:
    const QarUnicodeString name_;
};

// The defaults describe an intact link. Cases fill the members by position, so changing their
// order would change what the cases mean.
struct Link {
    QarBaseUnknown_var publication;
    std::vector<const char*> products = {"Plane", "Wing"};
    QarUnicodeString text = "Product:Plane!Product:Wing!Publication:Span";
    // One status for each of the three calls that read a link, so that a case can let one fail
    // while the others succeed.
    HRESULT object = S_OK, path = S_OK, textStatus = S_OK;
};

// By index; 0 is a single value.
class Links : public virtual QarISpecAttrTechno
{
    QAR_CLASS(Links, QarBaseUnknown, QarISpecAttrTechno)
  public:
    // Looks at entry 0 whatever the key, so an entry for a list value alone doesn't make this
    // true.
    int IsTechno(const QarISpecAttrKey_var&) override { return links.contains(0); }
    HRESULT GetLinkedObject(const QarISpecAttrKey_var&, QarBaseUnknown*& object, int, int index) override
    {
        // The object is handed out even along with a failing status, unlike in the call with a
        // path. An index without an entry throws from at().
        object = QarGive(links.at(index).publication);
        return links.at(index).object;
    }
    HRESULT GetLinkedObjectWithPath(const QarISpecAttrKey_var&, QarBaseUnknown*& object,
                                    QarListPtrQarITechnoLinkable* path, int, int index) override
    {
        // The products are appended before the status counts, so a failing call still leaves them
        // in the caller's list, and the list must release them.
        const Link& link = links.at(index);
        for (const char* product : link.products)
            path->Append(QarGive(QarITechnoLinkable_var(QarMake<Product>(product))));
        if (SUCCEEDED(link.path)) object = QarGive(link.publication);
        return link.path;
    }
    HRESULT GetLinkText(const QarISpecAttrKey_var&, QarUnicodeString& text, int index) override
    {
        // Asked before operator[] is used, which would otherwise insert an intact default link
        // under this index.
        if (!links.contains(index)) return E_FAIL;
        if (SUCCEEDED(links[index].textStatus)) text = links[index].text;
        return links[index].textStatus;
    }
    HRESULT SetLinkText(const QarISpecAttrKey_var&, int index, const QarUnicodeString& text) override
    {
        if (!links.contains(index)) return E_FAIL;
        links[index].text = text;
        return S_OK;
    }

    std::map<int, Link> links;
};
// Attaches Links to both types, which the casts to Links in the fixture and in the relation test
// depend on.
QAR_EXTENSION(Links, "TestReader", "TestLinkedSum");

// A feature that reads its own length, and what another product publishes.
class PublishedInput : public testing::Test
{
  protected:
    PublishedInput()
    {
        const QarISpecAttrAccess_var access = reader;
        for (const QarISpecAttrKey_var& key : {list, single}) access->SetObject(key, own);
    }
    // The links live in the reader's extension and hold publications that hold span. They are
    // dropped here, while the members of the fixture still exist.
    ~PublishedInput() override { links.clear(); }

    // The order of these members matters: the keys and the reference to the links are taken from
    // reader, and publication wraps span.
    const QarISpecObject_var reader = MakeStored("TestReader", nullptr, "Reader");
    const QarISpecAttrKey_var list = reader->AddAttribute("list", TCList, TCReference)->GetKey(),
                              single = reader->AddAttribute("single", TCReference)->GetKey();
    const QarIZebParm_var own = Stored("Own"), span = Stored("Length.7");
    const QarBaseUnknown_var publication = QarMake<Publication>("Span", span);
    std::map<int, Link>& links = QarCast<Links>(QarISpecAttrTechno_var(reader)->GetImpl())->links;

  private:
    static QarIZebParm_var Stored(const char* name)
    {
        // The value 0.01 is displayed as 10mm, which the undo test expects.
        return QarIZebParmFactory_var(TestContainer())->CreateLength(name, 0.01);
    }
};
} // namespace

TEST_F(PublishedInput, IsFoundBehindItsLink)
{
    links[0] = links[2] = {publication};
    // Here stored is what the value itself leads to, and final what lies behind a publication. The
    // single attribute ignores the index: 5 gives the same as 0, though the map has no entry 5.
    const struct {
        QarISpecAttrKey_var key;
        int index;
        QarBaseUnknown_var stored, final;
        HRESULT isPublication;
    } cases[] = {
        {list, 1, own, own, E_FAIL},
        {list, 2, publication, span, S_OK},
        {list, 3, NULL_var, NULL_var, E_FAIL},
        {single, 0, publication, span, E_FAIL},
        {single, 5, publication, span, E_FAIL},
    };
    for (const auto& [key, index, stored, final, isPublication] : cases) {
        SCOPED_TRACE(index);
        QarBaseUnknown_var found;
        EXPECT_EQ(Services::GetParameterPublication(found, reader, key, index), S_OK);
        EXPECT_EQ(found, stored);
        EXPECT_EQ(SUCCEEDED(Services::GetFinalParameter(found, reader, key, index)), !!final);
        EXPECT_EQ(found, final);
        EXPECT_EQ(Services::IsPublication(reader, key, index), isPublication);
        EXPECT_EQ(SUCCEEDED(Services::GetParameter(found, reader, key, index)), !!final);
        EXPECT_EQ(QarZeb_IsTechno(found), final == span);
    }
    // Without its link the single attribute falls back to the length stored in it.
    links.erase(0);
    QarBaseUnknown_var found;
    EXPECT_EQ(Services::GetParameter(found, reader, single, 0), S_OK);
    EXPECT_EQ(found, own);
}

TEST_F(PublishedInput, HasTheNameOfThePublicationAndTheValueOfTheParameter)
{
    links[2] = {publication};
    QarBaseUnknown_var found;
    ASSERT_EQ(Services::GetParameter(found, reader, list, 2), S_OK);
    // The input is a parameter of its own, with a name made from the path, but it shares its value
    // with span in both directions.
    const QarIZebParm_var input = found;
    input->Valuate(0.05);
    EXPECT_EQ(span->Show(), "50mm");
    EXPECT_STREQ(input->Name().CastToCharPtr(), "Plane\\Wing\\Span");
    EXPECT_EQ(QarCast<QarZebParmTechno>(input->GetImpl())->GetTechnicalPath(), links[2].text);
}

// The parameter comes as long as the publication does, with what could be read of the link.
TEST_F(PublishedInput, TellsWhereItsLinkIsBroken)
{
    const QarBaseUnknown_var feature = reader, empty = QarMake<Publication>("Span", NULL_var),
                             unnamed = QarMake<Publication>("", span);
    const char *text = "Product:Plane", *missing = nullptr;
    // An unreadable object or path, or an empty name on the way, leaves the parameter with the
    // name of the length itself. An unreadable text costs just the path text, and the name
    // Plane\Span remains.
    const struct {
        const char* what;
        Link link;
        HRESULT status;
        const char *name, *path;
    } cases[] = {
        {"no publication", {NULL_var}, E_FAIL, missing, ""},
        {"nothing published", {empty}, E_FAIL, missing, ""},
        {"a feature published", {QarMake<Publication>("Span", feature)}, E_FAIL, missing, ""},
        {"object", {publication, {}, text, E_INVALIDARG}, E_INVALIDARG, "Length.7", ""},
        {"path", {publication, {"Plane"}, text, S_OK, E_INVALIDARG}, E_INVALIDARG, "Length.7", text},
        {"text", {publication, {"Plane"}, text, S_OK, S_OK, E_INVALIDARG}, E_INVALIDARG, "Plane\\Span", ""},
        {"product without name", {publication, {"Plane", ""}, text}, S_OK, "Length.7", text},
        {"publication without name", {unnamed, {"Plane"}, text}, S_OK, "Length.7", text},
    };
    for (const auto& [what, link, status, name, path] : cases) {
        SCOPED_TRACE(what);
        links[0] = link;
        QarBaseUnknown_var found;
        EXPECT_EQ(Services::GetParameter(found, reader, single, 0), status);
        // Compares two truth values: a null name marks the cases that must give no parameter. It
        // has to stop the test, as the lines after it use found.
        ASSERT_EQ(!found, name == missing);
        if (!found) continue;
        EXPECT_STREQ(QarIZebParm_var(found)->Name().CastToCharPtr(), name);
        EXPECT_EQ(QarCast<QarZebParmTechno>(found->GetImpl())->GetTechnicalPath(), path);
    }
}

TEST_F(PublishedInput, GivesBackTheProductsOfItsLinkWhenOneFails)
{
    // The reader makes both products before it returns, so a count above 0 would mean that one is
    // still referenced after the exception.
    links[0] = {publication, {"Plane", "Fails"}};
    QarBaseUnknown_var found;
    EXPECT_THROW(Services::GetParameter(found, reader, single, 0), std::runtime_error);
    EXPECT_EQ(Product::living, 0);
}

TEST_F(PublishedInput, FollowsAParameterWhoseDeletionIsUndone)
{
    const QarISpecObject_var feature = span;
    QarDocument* document = QarSpecObject::Of(feature)->GetDocument();
    document->EnableUndo(1);
    document->CloseUndoStep(); // the document is that of other tests, too
    links[0] = {publication};
    QarBaseUnknown_var found;
    ASSERT_EQ(Services::GetParameter(found, reader, single, 0), S_OK);
    const QarIZebParm_var input = found;
    feature->Remove(feature);
    // With the length removed, the input keeps showing its last value; after the undo it has to
    // follow the length again.
    EXPECT_EQ(input->Show(), "10mm");
    document->Undo();
    QarIZebParm_var(feature)->Valuate(0.03);
    EXPECT_EQ(input->Show(), "30mm");
    document->EnableUndo(0);
}

TEST_F(PublishedInput, OfAnotherObjectIsThatObject)
{
    const QarBaseUnknown_var empty = QarMake<Publication>("Span", NULL_var);
    const struct {
        QarBaseUnknown_var object, shown;
        HRESULT status;
    } cases[] = {{span, span, S_OK},
                 {reader, reader, S_OK},
                 {publication, span, S_OK},
                 {empty, NULL_var, E_FAIL},
                 {NULL_var, NULL_var, E_INVALIDARG}};
    for (const auto& [object, expected, status] : cases) {
        // Starts out filled, so that a failing call which left the old object in place would be
        // noticed: the last two cases expect null.
        QarBaseUnknown_var shown = own;
        EXPECT_EQ(Services::GetParameterFromPublication(shown, object), status);
        EXPECT_EQ(shown, expected);
    }
}

TEST_F(PublishedInput, OfARelationIsFoundAgainUnderAnotherName)
{
    QarStartUps::Declare(SumRelation::lateType, "RelationExpFct");
    const QarIZebRelation_var sum =
        QarStartUps::Declare("TestLinkedSum", SumRelation::lateType)->Instanciate("", TestContainer());
    sum->Add(own, QarIZebArg::In);
    sum->Add(own, QarIZebArg::In); // in whose place the link stands
    auto& used = QarCast<Links>(QarISpecAttrTechno_var(sum)->GetImpl())->links;
    used[2] = {publication};
    const QarZebRelation_var relation = sum;
    // Emptied after the link is in place, so that the lists read next reflect it.
    relation->EmptyLists();
    // One list gives the length behind the link, the other the parameter that represents the link.
    EXPECT_EQ((*sum->InParameters())[2], span);
    EXPECT_TRUE(QarZeb_IsTechno((*sum->InParametersAndPubs())[2]));
    EXPECT_TRUE(relation->HasTechnoInside());

    QarBaseUnknown_var from = publication, flap = QarMake<Product>("Flap");
    // Steps count from 1, so 2 replaces Wing and leaves Plane as it is.
    relation->ChangePath(from, flap, 2);
    QarUnicodeString width = "Width";
    relation->ChangePubName(width, from, flap);
    EXPECT_EQ(used[2].text, "Product:Plane!Product:Flap!Publication:Width");
    relation->ChangePath(from, flap, 9);
    EXPECT_EQ(used[2].text, "Product:Plane!Product:Flap!Publication:Width") << "there is no such step";
}
