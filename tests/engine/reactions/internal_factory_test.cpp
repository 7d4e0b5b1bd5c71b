/*
 * Checks what the internal factory of a document makes: copies of parameters with or without a
 * link to their source, parameters for paths in a product, patterns, rules, checks and loops. The
 * classes at the top are registered under names by which the engine finds them, and static fields
 * in some of them decide whether they are there and what they answer. A test sets these fields
 * first and then calls the factory. They outlive the test, so the fixture's destructor or the test
 * itself has to reset them.
 */
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarIContextualLinkManager.h"
#include "QarICreateInstance.h"
#include "QarIJuxInternalFactory.h"
#include "QarILoop.h"
#include "QarIMmiContextManager.h"
#include "QarIMmiPartInfrastructureSettingAtt.h"
#include "QarIParmPublisher.h"
#include "QarIPrtContainer.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecUpdate.h"
#include "QarIXDLLink.h"
#include "QarIXDLLinkFactory.h"
#include "QarIZebExpression.h"
#include "QarIZebType.h"
#include "QarPathElement.h"
#include "QarStartUps.h"
#include "QarZebContext.h"
#include "QarZebRelationFactory.h"
#include "QarZebSpecKeys.h"
#include "QarosProduct.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <vector>

// What other libraries let the engine make in a container.
namespace
{
// The user's settings of parts, while there are some.
class PartSettings : public virtual QarIMmiPartInfrastructureSettingAtt, public virtual QarICreateInstance
{
    QAR_CLASS(PartSettings, QarBaseUnknown, QarIMmiPartInfrastructureSettingAtt, QarICreateInstance)
  public:
    // That there are no settings is reported as a null object with S_OK, so whoever asks has to
    // look at the pointer and not only at the result.
    HRESULT CreateInstance(QarBaseUnknown** object) override
    {
        *object = areThere ? new PartSettings : nullptr;
        return S_OK;
    }
    HRESULT GetLinkExternalParameters(unsigned char& on) override
    {
        on = isOn;
        return S_OK;
    }

    static inline bool areThere = false, isOn = false;
};
QAR_EXTENSION(PartSettings, "QarMmuPartInfrastructureSettingCtrl");

// Links between documents. They lead to what they were made for, or where the test says.
constexpr const char* documentLink = "TestDocumentLink";
QarBaseUnknown_var otherTarget;

class DocumentLink : public virtual QarIXDLLink
{
    QAR_CLASS(DocumentLink, QarBaseUnknown, QarIXDLLink)
  public:
    HRESULT GetTarget(QarBaseUnknown_var& found) override
    {
        found = otherTarget ? otherTarget : target;
        return S_OK;
    }
    QarBaseUnknown_var target;
};
QAR_EXTENSION(DocumentLink, documentLink);

class DocumentLinks : public virtual QarIXDLLinkFactory
{
    QAR_CLASS(DocumentLinks, QarBaseUnknown, QarIXDLLinkFactory)
  public:
    HRESULT CreateLink(const QarListValQarBaseUnknown_var& pointed, const char*, const char*,
                       QarBaseUnknown_var& link) override
    {
        link = last = QarStartUps::Declare(documentLink, nullptr)
                          ->Instanciate("", QarCast<QarDocument>(GetImpl(0))->Containers().front());
        const QarIXDLLink_var made = link;
        // The target is a field of the implementation and not of the interface, hence the cast.
        // The entry at index 2 is taken as what the link leads to.
        QarCast<DocumentLink>(made)->target = pointed[2];
        return S_OK;
    }
    static inline bool areThere = false;
    static inline QarBaseUnknown_var last;
};
QAR_EXTENSION(DocumentLinks, "QarPart");
// While areThere is false the document doesn't offer the interface at all, which is a different
// case from a CreateLink that fails.
QAR_CONDITION(DocumentLinks, QarIXDLLinkFactory,
              [](const QarBaseUnknown_var&) { return int(DocumentLinks::areThere); });

// A product in whose context links are made.
class TestProduct : public virtual QarosProduct, public virtual QarIContextualLinkManager
{
    QAR_CLASS(TestProduct, QarBaseUnknown, QarosProduct, QarIContextualLinkManager)
  public:
    HRESULT get_Name(BSTR&) override { return E_FAIL; }
    HRESULT get_Parent(QarBaseDispatch*&) override { return E_FAIL; }
    HRESULT get_ReferenceProduct(QarosProduct*& product) override
    {
        product = nullptr;
        return S_OK;
    }
    HRESULT MakeContextualLink(const QarListValQarBaseUnknown_var& products, const QarBaseUnknown_var&,
                               QarBaseUnknown_var& link) override
    {
        linked.assign(products.begin(), products.end());
        link = made;
        return made ? S_OK : E_FAIL;
    }

    QarISpecObject_var made;
    // Bare pointers that hold no reference; they serve only to compare identities while the test
    // still holds the products.
    std::vector<const QarBaseUnknown*> linked;
};

// A part that is designed in an assembly. It knows the paths between which links run.
class PartInAssembly : public virtual QarIPrtContainer, public virtual QarIMmiContextManager
{
    QAR_CLASS(PartInAssembly, QarBaseUnknown, QarIPrtContainer, QarIMmiContextManager)
  public:
    QarGeoFactory_var GetGeoFactory() override { return NULL_var; }
    QarBaseUnknown_var GetPart() override { return this; }
    HRESULT ComputeLinkPaths(QarPathElement*, QarPathElement*, int, QarPathElement*& parameterSide,
                             QarPathElement*& contextSide, int&, QarUnicodeString&) override
    {
        parameterSide = QarGive(to);
        contextSide = QarGive(from);
        return to ? S_OK : E_FAIL;
    }
    static inline QarVar<QarPathElement> from, to;
};
QAR_EXTENSION(PartInAssembly, "QarContainer");
// The container counts as that of a part only while to is set, so the other tests work with a
// plain container.
QAR_CONDITION(PartInAssembly, QarIPrtContainer, [](const QarBaseUnknown_var&) { return int(!!PartInAssembly::to); });

// A loop as its product brings it.
class TestLoop : public virtual QarILoop
{
    QAR_CLASS(TestLoop, QarBaseUnknown, QarILoop)
  public:
    void SetMode(int given) override { mode = given; }
    int mode = -1;
};
QAR_EXTENSION(TestLoop, "Loop");

// Has no behaviour. What matters is its class, which makes the factory refuse a path that has it
// as father.
class Qar3DDCOL : public QarBaseUnknown
{
    QAR_CLASS(Qar3DDCOL, QarBaseUnknown)
};

class InternalFactory : public testing::Test
{
  protected:
    // Runs before the members are destroyed, so the link and the target held in static variables
    // are let go while both documents still exist.
    ~InternalFactory() override
    {
        PartSettings::areThere = DocumentLinks::areThere = false;
        DocumentLinks::last = otherTarget = NULL_var;
    }
    QarIJuxInternalFactory_var Factory() { return document.Get().Containers().front(); }
    static bool Has(const QarIZebParm_var& parameter, const QarISpecAttrKey_var& key)
    {
        return QarISpecAttrAccess_var(parameter)->HasValue(key);
    }

    KnownDocument document, other;
    // Lives in the second document, so a link to it from a copy in the first one crosses
    // documents. The value is in metres: 0.02 is shown as 20mm.
    const QarIZebParm_var source = other.AddLength("Very wide", 0.02);
};
} // namespace

TEST_F(InternalFactory, CopiesAParameterAndLinksTheCopy)
{
    // Mode 0 gives a bare copy and mode 1 a linked one, even where the settings are off. Mode 2
    // asks the settings: it links if they are on or if there are none, so of its rows only the one
    // with settings that are off has no link.
    const struct {
        int mode;
        bool hasSettings, isOn, isLinked;
    } cases[] = {{0, false, false, false}, {1, false, false, true}, {2, false, false, true},
                 {2, true, false, false},  {2, true, true, true},   {1, true, false, true}};
    for (const auto& row : cases) {
        PartSettings::areThere = row.hasSettings;
        PartSettings::isOn = row.isOn;
        const QarIZebParm_var copy = Factory()->CreateExternalLinkParameter(source, row.mode, 0);
        EXPECT_EQ(copy->Name(), "Very wide");
        EXPECT_EQ(copy->Show(), "20mm");
        EXPECT_EQ(copy->UserAccess(), QarIZebParm::ParmUser);
        EXPECT_EQ(Has(copy, QARZEB_SPECKEY_Reference), row.isLinked) << row.mode << row.hasSettings << row.isOn;
    }
    EXPECT_FALSE(Factory()->CreateExternalLinkParameter(NULL_var, 1, 0));
}

TEST_F(InternalFactory, LinkOfACopyIsStored)
{
    const TestFolder folder;
    // Both documents end up as files, but this one stays open. The reloaded link must therefore
    // lead to the same source object and not to a second one loaded from the file.
    QarDocumentServices::SaveAs(&other.Get(), folder.Path("other.part"));
    document.Get().GetLiteralsRoot()->Append(Factory()->CreateExternalLinkParameter(source, 1, 0));
    document.SaveAndReopen();
    const QarISpecAttrAccess_var copy = document.Find("Very wide");
    EXPECT_EQ(copy->GetObject(QARZEB_SPECKEY_Reference), source);
    EXPECT_EQ(copy->GetInteger(QARZEB_SPECKEY_ReferenceUpdateStamp), QarISpecUpdate_var(source)->GetUpdateStamp());
}

TEST_F(InternalFactory, LinksThroughDocuments)
{
    EXPECT_FALSE(Has(Factory()->CreateExternalLinkParameter(source, 1, 1), QARZEB_SPECKEY_RefRefLink));
    DocumentLinks::areThere = true;
    const QarISpecAttrAccess_var copy = Factory()->CreateExternalLinkParameter(source, 1, 1);
    EXPECT_EQ(copy->GetObject(QARZEB_SPECKEY_RefRefLink), DocumentLinks::last);
    EXPECT_FALSE(Has(copy, QARZEB_SPECKEY_Reference));
    // From now on document links lead to a parameter that isn't the source. The factory has to
    // notice this after making the link, leave it out of the copy and delete it.
    otherTarget = document.AddLength("Other", 0);
    EXPECT_FALSE(Has(Factory()->CreateExternalLinkParameter(source, 1, 1), QARZEB_SPECKEY_RefRefLink));
    EXPECT_TRUE(DocumentLinks::last->IsNull()) << "the link that leads elsewhere";
}

TEST_F(InternalFactory, CopiesWhatIsOnAPathInTheContextOfAProduct)
{
    const auto product = QarMake<TestProduct>(), part = QarMake<TestProduct>();
    const auto context = QarMake<QarPathElement>(product), path = QarMake<QarPathElement>(part);
    const auto create = [&](const QarVar<QarPathElement>& used) {
        return Factory()->CreateParameterFromPath(used, context);
    };
    EXPECT_FALSE(create(NULL_var));
    EXPECT_FALSE(create(path)) << "without parameter";
    path->AddChildElement(source);
    EXPECT_FALSE(create(path)) << "no link is made";
    EXPECT_FALSE(Factory()->CreateParameterFromPath(path, nullptr));

    product->made = document.AddLength("link", 0);
    const QarISpecAttrAccess_var copy = create(path);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->GetObject(QARZEB_SPECKEY_ContextualLink), product->made);
    // The link runs from the product of the context to the one on the path; the parameter at the
    // end of the path isn't among them.
    EXPECT_EQ(product->linked, (std::vector<const QarBaseUnknown*>{product, part}));

    const auto assembly = QarMake<TestProduct>(), neighbour = QarMake<TestProduct>();
    // Setting to also turns the container into that of a part, so the factory takes the computed
    // paths instead. The side of the context comes first: assembly, then neighbour.
    PartInAssembly::from = QarMake<QarPathElement>(assembly);
    PartInAssembly::to = QarMake<QarPathElement>(neighbour);
    EXPECT_TRUE(create(path));
    EXPECT_EQ(product->linked, (std::vector<const QarBaseUnknown*>{assembly, neighbour}));
    // The fixture doesn't reset these. The ASSERT above stands before they are set, so it can't
    // leave them behind.
    PartInAssembly::from = PartInAssembly::to = NULL_var;

    path->AddFatherElement(QarMake<Qar3DDCOL>());
    EXPECT_FALSE(create(path));
}

TEST_F(InternalFactory, MakesPatterns)
{
    const QarIZebParm_var x = document.AddReal("x", 1), y = document.AddReal("y", 0);
    QarListValQarBaseUnknown_var candidates = {x, y};
    const auto make = [&](const char* name, const char* body) -> QarIZebRelationExp_var {
        return Factory()->InstantiatePattern(name, "doubles", &candidates, body, document.Get().GetLiteralsRoot(),
                                             QarZeb::True);
    };
    // The second body can't be parsed. The factory still gives a relation for it, with an empty
    // body and no parameters, rather than null.
    const QarIZebRelationExp_var pattern = make("Twice", "y = 2*x"), broken = make("Broken", "y = = 2");
    EXPECT_EQ(QarISpecObject_var(pattern)->GetType(), "juxPattern");
    EXPECT_EQ(pattern->Name(), "Twice");
    EXPECT_EQ(pattern->Comment(), "doubles");
    EXPECT_FALSE(pattern->IsActivated());
    EXPECT_EQ(y->Show(), "0") << "the one who asked for it starts it";
    pattern->Activate();
    EXPECT_EQ(y->Show(), "2");
    EXPECT_EQ(broken->Expression()->Body(), "");
    EXPECT_EQ(broken->Parameters()->Size(), 0);
}

TEST_F(InternalFactory, MakesRulesAndChecks)
{
    // The bodies name the candidates by position: a1 is x and a2 is y. A rule is run as it is
    // made, so y becomes 2*1 = 2, unlike with a pattern, which waits for Activate.
    QarListValQarBaseUnknown_var candidates = {document.AddReal("x", 1), document.AddReal("y", 0)};
    Factory()->CreateProgramRelation("", "", "", &candidates, "a2 = 2*a1", NULL_var, QarZeb::False);
    EXPECT_EQ(document.Find("y")->Show(), "2");
    const QarIZebRelationExp_var check =
        Factory()->CreateCheckRelation("", "", "", &candidates, "a2 > a1", NULL_var, QarZeb::False);
    EXPECT_EQ(check->Type(), QarZebContext::RelationExpCtrType);
}

TEST_F(InternalFactory, MakesLoopsOnceTheirProductIsThere)
{
    QarIContainer_var container = document.Get().Containers().front();
    EXPECT_FALSE(QarZebRelationFactory::CreateGenerativeLoop(container, "Loop.1"));
    QarStartUps::Declare("Loop", nullptr, "GenerativeKnowledge.feat");
    const QarILoop_var loop = QarZebRelationFactory::CreateGenerativeLoop(container, "Loop.1");
    ASSERT_TRUE(loop);
    // A TestLoop starts with -1, so 0 shows that SetMode was called.
    EXPECT_EQ(QarCast<TestLoop>(loop)->mode, 0);
}
