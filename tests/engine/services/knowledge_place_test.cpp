#include "KnownDocument.h"
#include "QarApplication.h"
#include "QarDocumentServices.h"
#include "QarIJuxInteractiveEnvironment.h"
#include "QarJuxServices.h"
#include "QarSession.h"
#include "QarStartUps.h"
#include "QarosKnowledgeObject.h"
#include "QarosPartDocument.h"

#include <gtest/gtest.h>

#include <map>

QAR_INTERFACE(QarIUIActivate);
class QarIUIActivate : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIUIActivate)
};

namespace
{
using ActiveObjects = std::map<std::string, QarBaseUnknown_var>; // by the interface that they are asked for

// Without an entry the answer is null, which is how a row of the test says that nothing of that
// kind is active.
QarBaseUnknown_var Find(const ActiveObjects& active, const char* interfaceName)
{
    const auto found = active.find(interfaceName);
    return found == active.end() ? QarBaseUnknown_var() : found->second;
}

class TestApplication : public QarApplication, public virtual QarIJuxInteractiveEnvironment
{
    QAR_CLASS(TestApplication, QarApplication, QarIJuxInteractiveEnvironment)
  public:
    QarBaseUnknown_var GetUIActiveObject(const char* interfaceName) override { return Find(active, interfaceName); }
    ActiveObjects active;
};

// A session that knows itself what is active. Only where a test says so.
class TestSession : public virtual QarIJuxInteractiveEnvironment
{
    QAR_CLASS(TestSession, QarBaseUnknown, QarIJuxInteractiveEnvironment)
  public:
    QarBaseUnknown_var GetUIActiveObject(const char* interfaceName) override { return Find(*active, interfaceName); }
    // Points to a map that belongs to a test, so it must be null again before that map goes.
    static inline const ActiveObjects* active = nullptr;
};
QAR_EXTENSION(TestSession, "QarSession");
// While active is null the session doesn't have the interface at all. Without this,
// GetUIActiveObject would follow a null pointer.
QAR_CONDITION(TestSession, QarIJuxInteractiveEnvironment,
              [](const QarBaseUnknown_var&) { return int(TestSession::active != nullptr); });

// What has parameters of its own for the user.
class TestWorkbench : public virtual QarILiteralsRoot
{
    QAR_CLASS(TestWorkbench, QarBaseUnknown, QarILiteralsRoot)
  public:
    explicit TestWorkbench(const QarIParmPublisher_var& root) : root_(root) {}
    QarIParmPublisher_var GetLiteralsRoot() override { return root_; }

  private:
    QarIParmPublisher_var root_;
};

// Differs from its base only by QarIUIActivate, without which a workbench is passed over.
class TestActivatedWorkbench : public TestWorkbench, public virtual QarIUIActivate
{
    QAR_CLASS(TestActivatedWorkbench, TestWorkbench, QarIUIActivate)
  public:
    using TestWorkbench::TestWorkbench;
};

class TestPartAutomation : public virtual QarosPartDocument
{
    QAR_CLASS(TestPartAutomation, QarBaseUnknown, QarosPartDocument)
  public:
    HRESULT get_Part(QarBaseUnknown*& found) override
    {
        found = QarGive(part);
        return S_OK;
    }
    static inline QarBaseUnknown_var part;
};
QAR_EXTENSION(TestPartAutomation, "QarPart");
// Lets a part document have this interface only while a test has set a part, so that the other
// tests get the document's own root.
QAR_CONDITION(TestPartAutomation, QarosPartDocument,
              [](const QarBaseUnknown_var&) { return int(bool(TestPartAutomation::part)); });

QarDocument* Document(const char* type = "QarPart") { return QarDocumentServices::New(type); }
QarIContainer_var ContainerOf(const QarDocument* document) { return document->Containers().front(); }
} // namespace

TEST(KnowledgePlace, OfNewObjectsIsWhereTheUserWorks)
{
    // A document for each source, so that the root found tells which source won.
    const QarDocument *given = Document(), *other = Document(), *active = Document(), *ofWorkbench = Document();
    const QarBaseUnknown_var feature = active->Root(), workbench = QarMake<TestWorkbench>(ofWorkbench->Root()),
                             activated = QarMake<TestActivatedWorkbench>(ofWorkbench->Root());
    // Together the rows show the order: an active part, an activated workbench, the active
    // feature, the given feature, the container. In the "workbench" row all but the part are
    // there, and the root is that of ofWorkbench.
    const struct {
        const char* what;
        ActiveObjects active;
        QarISpecObject_var feature;
        QarIContainer_var container;
        const QarDocument* place;
    } cases[] = {
        {"feature before container", {}, given->Root(), ContainerOf(other), given},
        {"container alone", {}, NULL_var, ContainerOf(other), other},
        {"nothing", {}, NULL_var, NULL_var, nullptr},
        {"active feature", {{"QarISpecObject", feature}}, given->Root(), ContainerOf(other), active},
        {"workbench",
         {{"QarILiteralsRoot", activated}, {"QarISpecObject", feature}},
         given->Root(),
         ContainerOf(other),
         ofWorkbench},
        {"workbench that isn't activated", {{"QarILiteralsRoot", workbench}}, given->Root(), NULL_var, given},
        {"part in front of a workbench",
         {{"QarIPrtPart", feature}, {"QarILiteralsRoot", activated}, {"QarISpecObject", feature}},
         given->Root(),
         NULL_var,
         active},
    };
    // Nothing hands it to the service: being alive is enough for it to be found.
    const auto application = QarMake<TestApplication>();
    for (const auto& row : cases) {
        application->active = row.active;
        const QarIParmPublisher_var root = QarJuxServices::GetLiteralsRootInUIContext(row.feature, row.container);
        // A null place stands for a row where no root may be found, so it mustn't be followed.
        EXPECT_TRUE(row.place ? root == row.place->Root() : !root) << row.what;
    }
    // The application still has the active objects of the last row, which lead to another
    // document. The session must be asked before it.
    const ActiveObjects ofSession = {{"QarISpecObject", other->Root()}};
    TestSession::active = &ofSession;
    EXPECT_TRUE(QarJuxServices::GetLiteralsRootInUIContext(NULL_var, NULL_var) == other->Root()) << "session first";
    TestSession::active = nullptr;
}

TEST(KnowledgePlace, OfNewObjectsIsTheDocumentOfAnyOfItsContainers)
{
    // Nothing is active in it, but it has to exist: without an application the answer would be
    // null, as in the batch test below.
    const auto application = QarMake<TestApplication>();
    QarDocument* document = Document();
    const QarIContainer_var container = &document->AddContainer("QarFeatCont");
    // This container has no literals root of its own, so the root can only come by way of its
    // document.
    ASSERT_FALSE(QarILiteralsRoot_var(container));
    EXPECT_TRUE(QarJuxServices::GetLiteralsRootInUIContext(NULL_var, container) == document->Root());
}

TEST(KnowledgePlace, OfNewObjectsIsUnknownInBatch)
{
    // No application is made here, and then even a given feature and container lead nowhere.
    const QarDocument* document = Document();
    EXPECT_FALSE(QarJuxServices::GetLiteralsRootInUIContext(document->Root(), ContainerOf(document)));
}

TEST(KnowledgePlace, EachKindOfDocumentHasARootFeature)
{
    for (const char* type : {"QarPart", "QarProduct", "QarDrawing", "QarAnalysis"}) {
        QarDocument* document = Document(type);
        EXPECT_TRUE(QarJuxServices::GetRootFeature(document) == document->Root()) << type;
    }
    EXPECT_FALSE(QarJuxServices::GetRootFeature(nullptr));
    // Made directly and not by QarDocumentServices::New, it must give a null root.
    const auto empty = QarMake<QarDocument>("QarDrawing");
    EXPECT_FALSE(QarJuxServices::GetRootFeature(empty));

    // An object that isn't the document's root, so the comparison shows that the automation
    // interface is asked first.
    TestPartAutomation::part = QarMake<QarBaseUnknown>();
    EXPECT_TRUE(QarJuxServices::GetRootFeature(Document()) == TestPartAutomation::part);
    // Left set, it would be the root of each part document in later tests.
    TestPartAutomation::part = NULL_var;
}

TEST(HiddenContent, IsCountedInPlacesBelow)
{
    KnownDocument document;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    // Gives the object back so that it can be hidden and passed on in one expression.
    const auto hide = [](const QarBaseUnknown_var& object) {
        QarosKnowledgeObject_var(object)->put_Hidden(VARIANT_TRUE);
        return object;
    };
    hide(document.AddCheck("1 < 2"));
    document.AddCheck("1 < 3");
    // This hidden check lies one place deeper, in a relation set. So 0 counts only "1 < 2", and 1
    // counts both.
    QarZebParmServices::AddToCurrentRelationSet(hide(document.AddCheck("1 < 4")), root);
    EXPECT_EQ(QarJuxServices::HasHiddenObjectsInside(root, 0), 1);
    EXPECT_EQ(QarJuxServices::HasHiddenObjectsInside(root, 1), 2);
    EXPECT_EQ(QarJuxServices::HasHiddenObjectsInside(NULL_var, 1), 0);

    const QarIZebParm_var width = document.AddReal("width", 1);
    width->SetHidden(QarZeb::True);
    QarZebParmServices::AddToCurrentParameterSet(width, root);
    const QarIParmPublisher_var set = QarZebParmServices::GetCurrentParameterSet(root);
    // A set within the set, so that something hidden lies one place below the one where width is.
    const QarISpecObject_var inner = QarStartUps::Find("ParameterSet")->Instanciate("", set->GetContainer());
    set->Append(inner);
    QarIParmPublisher_var(inner)->Append(hide(document.AddCheck("1 < 5")));
    // Without the places below only width counts. With them the hidden check in the inner set is
    // added, which makes 2.
    EXPECT_EQ(QarJuxServices::HasHiddenParametersInside(set, 0), 1);
    EXPECT_EQ(QarJuxServices::HasHiddenParametersInside(set, 1), 2);
    // From the root these are the checks "1 < 2", "1 < 4" and "1 < 5"; width is left out.
    EXPECT_EQ(QarJuxServices::HasHiddenObjectsInside(root, 1), 3) << "parameters are no objects";
}
