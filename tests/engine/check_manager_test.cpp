/*
 * Tests the manager that keeps the checks of open documents and the icon that sums them up for the
 * active one. A check is registered in two lists, one with its result and one with the state of
 * its update, and the tests expect both to agree. The icon shows -2 when nothing is active, -1
 * when something waits for an update, and otherwise the number of failed checks, including those
 * of documents referred to. Events, deleted checks, closed documents and a change of focus must
 * each bring it up to date.
 */
#include "QarCheckIcone.h"
#include "QarDocumentServices.h"
#include "QarFrmEditor.h"
#include "QarFrmLayout.h"
#include "QarISpecAttribute.h"
#include "QarZebCheckManager.h"
#include "SumRelation.h"
#include "TestCheck.h"
#include "TestDocument.h"

#include <gtest/gtest.h>
#include <random>

namespace
{
// Each test starts with one open, shown document. The manager is shared by the whole process, so
// the destructor closes what is still open, and the checks leave with their documents.
class Checks : public testing::Test
{
  protected:
    Checks() { Show(document); }
    ~Checks() override
    {
        // Closed documents are null in the list and are passed over.
        for (QarDocument* open : documents)
            if (open) QarDocumentServices::Remove(open);
    }

    QarDocument* Open()
    {
        documents.push_back(QarDocumentServices::New("QarPart"));
        return documents.back();
    }
    void Close(QarDocument* closed)
    {
        // The entry is cleared first, or the destructor would remove the same document a second
        // time.
        std::ranges::replace(documents, closed, nullptr);
        QarDocumentServices::Remove(closed);
    }
    void Show(QarDocument* shown)
    {
        editor.SetUIActivePath(QarMake<QarPathElement>(QarBaseUnknown_var(shown->Root())));
    }

    // Status 1 means failed and 0 passed. The update status is -1 for inactive, 0 for up to date
    // and 1 for waiting. The manager is fetched on each call, since one test replaces it.
    static void Register(const QarBaseUnknown_var& check, int status, int updateStatus)
    {
        QarZebCheckManager::GetCheckManager()->AddElement(check, status);
        QarZebCheckManager::GetCheckManager()->AddElementToUpdate(check, updateStatus);
    }
    QarISpecObject_var Add(QarDocument* to, int status, int updateStatus)
    {
        const QarISpecObject_var check = TestCheck::Make(to);
        Register(check, status, updateStatus);
        return check;
    }

    std::vector<QarDocument*> documents;
    QarCheckIcone icon;
    QarFrmEditor editor;
    QarZebCheckManager& manager = *QarZebCheckManager::GetCheckManager();
    // Has to be the last member, because Open adds to the list of documents declared above.
    QarDocument* document = Open();
};

// Counts how often an event of the manager comes.
class Listener : public QarEventSubscriber
{
  public:
    Listener(QarZebCheckManager& manager, const char* event) { AddCallback(&manager, event, &Listener::Hear); }

    int heard = 0;

  private:
    void Hear(const char*, void*, QarNotification*, void*, int) { ++heard; }
};

// Puts the root of one document into a list of references at the root of the other. One document
// may refer to several, as the test of counting does.
void Refer(QarDocument* from, QarDocument* to)
{
    const QarISpecObject_var root = from->Root();
    const QarISpecAttribute_var list = root->AddAttribute("others", TCList, TCReference);
    QarISpecAttrAccess_var(root)->SetSpecObject(list->GetKey(), to->Root());
}

void Dispatch(const QarBaseUnknown_var& object, const char* event)
{
    object->GetImpl(0)->GetCallbackManager()->DispatchCallbacks(event, nullptr, object);
}

// What the icon must show, from all that there is.
int CountAll(const QarZebCheckManager& manager, QarDocument* document)
{
    const QarRawCollint statuses = manager.GetListOfStatus(document), updates = manager.GetListOfStatusUpdate(document);
    // Both lists must have the same order, since the loop below uses one index for the two lists
    // of statuses.
    EXPECT_TRUE(manager.GetListOfCheck(document) == manager.GetListOfUpdate(document));
    int active = 0, outdated = 0, failed = 0;
    for (int i = 1; i <= updates.Size(); ++i) {
        // Inactive checks count for nothing, not even when they have failed.
        if (updates[i] < 0) continue;
        ++active;
        outdated += updates[i];
        failed += statuses[i];
    }
    // Waiting wins over failing: three active checks that failed, one of them outdated, give -1
    // and not 3.
    return !active ? -2 : outdated ? -1 : failed;
}
} // namespace

TEST_F(Checks, ShowHowTheActiveDocumentStands)
{
    const struct {
        std::vector<std::pair<int, int>> checks; // status, and that of the update
        int shown;
    } cases[] = {
        {{}, -2}, {{{1, -1}}, -2}, {{{0, 0}}, 0}, {{{1, 0}, {1, -1}, {0, 0}}, 1}, {{{1, 0}, {1, 0}, {1, 1}}, -1},
    };
    for (const auto& test : cases) {
        // A new document for each case, which nothing refers to, so the checks of earlier cases do
        // not add up.
        QarDocument* part = Open();
        Show(part);
        for (const auto& [status, update] : test.checks) Add(part, status, update);
        manager.ModifyIcone();
        EXPECT_EQ(icon.GetValue(), test.shown);
    }
    // Without an active document the icon looks as it does for one without checks.
    editor.SetUIActivePath(NULL_var);
    manager.ModifyIcone();
    EXPECT_EQ(icon.GetValue(), -2);
}

TEST_F(Checks, CountTogetherWithThoseOfDocumentsReferredTo)
{
    // The last one is reached twice, and leads back.
    QarDocument *a = Open(), *b = Open(), *c = Open(), *apart = Open();
    for (const auto& [from, to] : {std::pair(document, a), {document, b}, {a, c}, {b, c}, {c, document}})
        Refer(from, to);
    std::vector<QarISpecObject_var> checks;
    for (QarDocument* place : {c, b, a, document, apart})
        for (int i = 0; i < 3; ++i) checks.push_back(Add(place, 1, 0));
    // Three failed checks in each of the four documents that can be reached make 12. Those of
    // "apart" are left out, and c counts once although two documents lead to it.
    EXPECT_EQ(icon.GetValue(), 12);
    const QarListValQarBaseUnknown_var all = manager.GetListOfCheck(document);
    // The indices follow the order in which the checks were added: c has 0 to 2, b 3 to 5, a 6 to
    // 8 and document 9 to 11. The list goes depth first, so it is document, then a, then c by way
    // of a, and b last.
    const int order[] = {9, 10, 11, 6, 7, 8, 0, 1, 2, 3, 4, 5};
    ASSERT_EQ(all.Size(), 12);
    for (int i = 0; i < 12; ++i) EXPECT_TRUE(all[i + 1] == checks[order[i]]) << i;

    // The default seed makes each run the same, so the step number in a failure is enough to find
    // it again.
    std::mt19937 random;
    const auto below = [&](int end) { return static_cast<int>(random() % end); };
    for (int step = 0; step < 1000; ++step) {
        const QarISpecObject_var& check = checks[below(checks.size())];
        switch (below(8)) {
        case 0:
            // Taken from both lists, because CountAll expects the two to hold the same checks.
            manager.RemoveElementToUpdate(check);
            manager.RemoveElement(check);
            break;
        case 1:
            Register(check, below(2), below(3) - 1);
            break;
        case 2:
        case 3:
            manager.CheckChangeStatus(check, below(3) - 1);
            break;
        default:
            // Gives 0 in seven of eight cases, and otherwise -1, 0 or 1. Were more checks waiting,
            // the icon would show -1 nearly always and the count of failures would hardly be
            // tested.
            manager.ChangeStatusUpdate(check, below(8) ? 0 : below(3) - 1);
        }
        ASSERT_EQ(icon.GetValue(), CountAll(manager, document)) << step;
    }

    // Brings back the checks that were removed. Registering does not change the status of one that
    // is still there, so the two loops below set both statuses for all of them.
    for (const QarISpecObject_var& check : checks) Register(check, 1, 0);
    for (const QarISpecObject_var& check : checks) manager.CheckChangeStatus(check, 1);
    for (const QarISpecObject_var& check : checks) manager.ChangeStatusUpdate(check, 0);
    EXPECT_EQ(icon.GetValue(), 12);
    Close(a);
    // The three checks of a are gone, but c is still reached through b, which leaves three
    // documents with three checks each.
    EXPECT_EQ(icon.GetValue(), 9);
    Close(b);
    EXPECT_EQ(icon.GetValue(), 3) << "nothing leads to the last one any more";
}

TEST_F(Checks, AreFollowedByTheirEvents)
{
    const QarISpecObject_var feature = Add(document, 0, 1);
    TestCheck& check = TestCheck::Of(feature);
    EXPECT_EQ(icon.GetValue(), -1);
    Dispatch(feature, check.GetEvaluateNotification());
    EXPECT_EQ(icon.GetValue(), 0);
    // The manager hears of the new result from the parameter itself; no event is sent by hand
    // here.
    check.result->Valuate(QarZeb::False);
    EXPECT_EQ(icon.GetValue(), 1);
    check.isActive = false;
    Dispatch(feature, check.GetChangeVisuNotification());
    EXPECT_EQ(icon.GetValue(), -2);
    // An inactive check is no longer listed as failed, though its result is still false. The
    // update below evaluates it again and the failure returns.
    EXPECT_EQ(manager.GetListOfStatus(document), QarRawCollint{0});
    check.isActive = true;
    feature->Update();
    EXPECT_EQ(icon.GetValue(), 1);

    manager.RemoveElementToUpdate(feature);
    check.result->Valuate(QarZeb::True);
    EXPECT_EQ(manager.GetListOfStatus(document), QarRawCollint{1}) << "only followed while it is to be updated";
}

TEST_F(Checks, WaitForAnUpdateOfWhatLeadsToThem)
{
    const QarISpecObject_var feature = TestCheck::Make(document);
    QarIZebParm_var input;
    // The feature serves only to supply an input here. The sum reads its parameter, and so depends
    // on whether the feature is up to date.
    QarZebRelation::ParameterFromSpec(feature, input);
    const QarIZebRelation_var relation = MakeSum(*document, "Sum", {input}, MakeLength(*document, "sum", 0));
    relation->Activate();
    // Entered in the update list alone, with no result that could fail, so the icon can only
    // change between 0 and -1.
    manager.AddElementToUpdate(relation, 0);
    for (const int upToDate : {0, 1}) {
        feature->SetUpToDate(upToDate);
        Dispatch(relation, QarIRelationEvents_var(relation)->GetChangeVisuNotification());
        EXPECT_EQ(icon.GetValue(), upToDate ? 0 : -1);
    }
}

TEST_F(Checks, TellOthersOfChanges)
{
    Listener checks(manager, manager.GetCheckChangedNotification()),
        updates(manager, manager.GetUpdateChangedNotification());
    const QarISpecObject_var check = Add(document, 1, 0);
    // Adding a check sends one event for each list. Registering it again with other values, or
    // reporting an unchanged status, sends none.
    EXPECT_EQ(std::pair(checks.heard, updates.heard), std::pair(1, 1));
    Register(check, 0, 1);
    manager.CheckChangeStatus(check, QarZebCheckManager::Unchanged);
    EXPECT_EQ(std::pair(checks.heard, updates.heard), std::pair(1, 1));
    EXPECT_EQ(icon.GetValue(), 1) << "it keeps the status that it came with";
}

TEST_F(Checks, LeaveWhenTheyAreDeletedOrTheirDocumentCloses)
{
    QarDocument* other = Open();
    Refer(document, other);
    const QarISpecObject_var deleted = Add(document, 1, 0), closed = Add(other, 1, 0), stays = Add(document, 1, 0);
    // Held so that the parameters outlive their checks. Setting them further down must not bring
    // back or alter anything in the manager.
    const QarIZebParm_var results[] = {TestCheck::Of(deleted).result, TestCheck::Of(closed).result};
    // Two checks are in the document itself and one in the document it refers to.
    EXPECT_EQ(icon.GetValue(), 3);
    deleted->Remove(deleted);
    EXPECT_EQ(icon.GetValue(), 2);
    Close(other);
    EXPECT_EQ(icon.GetValue(), 1);
    for (const QarIZebParm_var& result : results) result->Valuate(QarZeb::False);
    EXPECT_EQ(manager.GetListOfUpdate(document), QarListValQarBaseUnknown_var{stays});
    EXPECT_EQ(manager.GetListOfCheck(document), QarListValQarBaseUnknown_var{stays});
}

TEST_F(Checks, OutsideADocumentAreIgnored)
{
    // Belongs to no document, so there is no list to put it in. It and a null object must be
    // passed over by each of these calls.
    const QarBaseUnknown_var loose = QarMake<TestCheck>();
    Register(loose, 1, 0);
    Register(NULL_var, 1, 0);
    manager.RemoveElement(loose);
    manager.CheckChangeStatus(loose, 1);
    EXPECT_EQ(manager.GetListOfCheck(nullptr).Size(), 0);
    EXPECT_EQ(icon.GetValue(), -2);
}

TEST_F(Checks, FollowTheFocus)
{
    const auto layout = QarMake<QarFrmLayout>();
    // From here on the fixture's own reference to the manager must not be used, as its object is
    // deleted. Add still works because Register asks for the current manager.
    QarZebCheckManager::DeleteStaticCheckManager();
    EXPECT_FALSE(QarZebCheckManager::GetCheckManager());
    QarZebCheckManager::NewStaticCheckManager()->Init();
    QarDocument* other = Open();
    Add(other, 1, 0);
    // The new check belongs to a document that is not shown, so it does not count yet.
    EXPECT_EQ(icon.GetValue(), -2);
    Show(other);
    // Showing the other document only sets the path in the editor. This event is what makes the
    // new manager look at the active document again.
    Dispatch(layout, QarFrmEditor::UIACTIVEOBJECT_CHANGED);
    EXPECT_EQ(icon.GetValue(), 1);
}
