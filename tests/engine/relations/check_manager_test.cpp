/*
 * Tests how the check manager counts failed checks and passes the number to the icon. The icon
 * shows -2 when no check is active, -1 when an active one is out of date, and otherwise how many
 * active checks fail. The tests put checks into documents, make one document active through the
 * editor, then change values, statuses or documents and read the icon again. The manager is
 * shared, so a check stays in it until it leaves or its document closes.
 */
#include "KnownDocument.h"
#include "QarCheckIcone.h"
#include "QarErrorScope.h"
#include "QarFrmEditor.h"
#include "QarFrmLayout.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttribute.h"
#include "QarIZebCheck.h"
#include "QarMetaClass.h"
#include "QarStartUps.h"
#include "QarZebCheckManager.h"
#include "QarZebUsrFactory.h"

#include <gtest/gtest.h>
#include <memory>
#include <random>

namespace
{
class Checks : public testing::Test
{
  protected:
    Checks() { Show(document); }

    KnownDocument& Open() { return *documents.emplace_back(std::make_unique<KnownDocument>()); }
    void Close(KnownDocument& closed)
    {
        std::erase_if(documents, [&](const auto& document) { return document.get() == &closed; });
    }
    void Show(const KnownDocument& shown)
    {
        editor.SetUIActivePath(QarMake<QarPathElement>(QarBaseUnknown_var(shown.Get().Root())));
    }

    // The manager keeps two values for a check: whether it fails (0 or 1), and whether it is
    // inactive (-1), up to date (0) or out of date (1).
    static void Register(const QarBaseUnknown_var& check, int status, int updateStatus)
    {
        QarZebCheckManager::GetCheckManager()->AddElement(check, status);
        QarZebCheckManager::GetCheckManager()->AddElementToUpdate(check, updateStatus);
    }
    // As if it stood like that.
    QarISpecObject_var Add(KnownDocument& to, int status, int updateStatus)
    {
        // AddCheck already brings the check to the manager, and an entry that exists keeps its old
        // values, so the check must leave before it can come back with the given ones.
        const QarISpecObject_var check = to.AddCheck("1 < 2");
        QarZebCheckManager::GetCheckManager()->Leave(check);
        Register(check, status, updateStatus);
        return check;
    }

    // Held by pointer so that references to a document, such as the last member here, survive when
    // the vector grows. Must be declared before that member, whose initializer calls Open.
    std::vector<std::unique_ptr<KnownDocument>> documents;
    QarCheckIcone icon;
    QarFrmEditor editor;
    QarZebCheckManager& manager = *QarZebCheckManager::GetCheckManager();
    KnownDocument& document = Open();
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

void Refer(const KnownDocument& from, const KnownDocument& to)
{
    const QarISpecObject_var root = from.Get().Root();
    const QarISpecAttribute_var list = root->AddAttribute("others", TCList, TCReference);
    QarISpecAttrAccess_var(root)->SetSpecObject(list->GetKey(), to.Get().Root());
}

void Dispatch(const QarBaseUnknown_var& object, const char* event)
{
    object->GetImpl(0)->GetCallbackManager()->DispatchCallbacks(event, nullptr, object);
}

// What the icon must show, from all that there is.
int CountAll(const QarZebCheckManager& manager, QarDocument* document)
{
    // Statuses and updates are paired by position, counted from 1. With statuses 1, 1, 0 and
    // updates 0, -1, 0 the second check is skipped, two are active and the result is 1; if the
    // third update were 1, the result would be -1.
    const QarRawCollint statuses = manager.GetListOfStatus(document), updates = manager.GetListOfStatusUpdate(document);
    EXPECT_TRUE(manager.GetListOfCheck(document) == manager.GetListOfUpdate(document));
    int active = 0, outdated = 0, failed = 0;
    for (int i = 1; i <= updates.Size(); ++i) {
        if (updates[i] < 0) continue;
        ++active;
        outdated += updates[i];
        failed += statuses[i];
    }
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
        KnownDocument& part = Open();
        Show(part);
        for (const auto& [status, update] : test.checks) Add(part, status, update);
        manager.ModifyIcone();
        EXPECT_EQ(icon.GetValue(), test.shown);
    }
    editor.SetUIActivePath(NULL_var);
    manager.ModifyIcone();
    EXPECT_EQ(icon.GetValue(), -2);
}

TEST_F(Checks, CountTogetherWithThoseOfDocumentsReferredTo)
{
    // The last one is reached twice, and leads back.
    KnownDocument &a = Open(), &b = Open(), &c = Open(), &apart = Open();
    // Following the references must end in spite of the circle and count the third document once,
    // though both a and b lead to it. Nothing refers to the one that stands apart, so its checks
    // don't count.
    for (const auto& [from, to] : {std::pair(&document, &a), {&document, &b}, {&a, &c}, {&b, &c}, {&c, &document}})
        Refer(*from, *to);
    std::vector<QarISpecObject_var> checks;
    for (KnownDocument* place : {&c, &b, &a, &document, &apart})
        for (int i = 0; i < 3; ++i) checks.push_back(Add(*place, 1, 0));
    EXPECT_EQ(icon.GetValue(), 12);
    const QarListValQarBaseUnknown_var all = manager.GetListOfCheck(&document.Get());
    // Checks were added in the order c, b, a, document, but are listed depth first from the
    // document: its own (9 to 11), then a (6 to 8), c through a (0 to 2), and at last b (3 to 5).
    const int order[] = {9, 10, 11, 6, 7, 8, 0, 1, 2, 3, 4, 5};
    ASSERT_EQ(all.Size(), 12);
    for (int i = 0; i < 12; ++i) EXPECT_TRUE(all[i + 1] == checks[order[i]]) << i;

    // Default seed, so each run takes the same steps and the step number of a failure can be
    // reached again.
    std::mt19937 random;
    const auto below = [&](int end) { return static_cast<int>(random() % end); };
    for (int step = 0; step < 1000; ++step) {
        const QarISpecObject_var& check = checks[below(checks.size())];
        switch (below(8)) {
        case 0:
            manager.Leave(check);
            break;
        case 1:
            Register(check, below(2), below(3) - 1);
            break;
        case 2:
        case 3:
            manager.CheckChangeStatus(check, below(3) - 1);
            break;
        default:
            // Mostly 0: a single outdated check among the twelve makes the icon -1, and with
            // evenly spread values the number of failures would hardly ever be compared.
            manager.ChangeStatusUpdate(check, below(8) ? 0 : below(3) - 1);
        }
        ASSERT_EQ(icon.GetValue(), CountAll(manager, &document.Get())) << step;
    }

    // Register only brings back those that have left; for the rest, the two loops after it set the
    // status and the update.
    for (const QarISpecObject_var& check : checks) Register(check, 1, 0);
    for (const QarISpecObject_var& check : checks) manager.CheckChangeStatus(check, 1);
    for (const QarISpecObject_var& check : checks) manager.ChangeStatusUpdate(check, 0);
    EXPECT_EQ(icon.GetValue(), 12);
    // Its three checks go, 12 - 3 = 9, while c is still reached through b. Once b is closed too, c
    // is cut off though still open, and only the document's own three remain.
    Close(a);
    EXPECT_EQ(icon.GetValue(), 9);
    Close(b);
    EXPECT_EQ(icon.GetValue(), 3) << "nothing leads to the last one any more";
}

TEST_F(Checks, AreFollowed)
{
    const QarIZebParm_var width = document.AddLength("width", 0.001);
    const QarIZebRelation_var check = document.AddCheck("width < 5mm");
    EXPECT_EQ(icon.GetValue(), 0);
    width->Valuate(0.006);
    EXPECT_EQ(icon.GetValue(), 1);
    check->Desactivate();
    EXPECT_EQ(icon.GetValue(), -2);
    EXPECT_EQ(manager.GetListOfStatus(&document.Get()), QarRawCollint{0});
    check->Activate();
    EXPECT_EQ(icon.GetValue(), 1);

    const QarIZebRelation_var ratio = document.AddCheck("1mm/width > 0");
    EXPECT_EQ(icon.GetValue(), 1);
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        // A width of 0 satisfies the first check but makes the second divide by zero. That one has
        // no result and still counts as failed, so the icon stays at 1 for another reason than
        // before.
        width->Valuate(0.0);
    }
    EXPECT_EQ(icon.GetValue(), 1) << "nobody knows whether it holds";
    EXPECT_FALSE(QarIZebCheck_var(ratio)->GetResultParameter()->IsSet());
    QarDelete(ratio);
    EXPECT_EQ(icon.GetValue(), 0);

    manager.RemoveElementToUpdate(check);
    width->Valuate(0.006);
    EXPECT_EQ(manager.GetListOfStatus(&document.Get()), QarRawCollint{0}) << "only followed while it is to be updated";
}

TEST_F(Checks, WaitForAnUpdateOfWhatLeadsToThem)
{
    const QarISpecObject_var feature =
        QarStartUps::Declare("TestSolid", nullptr)->Instanciate("", document.Get().Containers().front());
    QarIZebParm_var input;
    QarZebRelation::ParameterFromSpec(feature, input);
    // The sum reads a parameter of the feature, so it is out of date as long as the feature is.
    const QarIZebRelation_var relation = MakeSum(document.Get(), "Sum", {input}, document.AddLength("sum", 0));
    relation->Activate();
    manager.AddElementToUpdate(relation, 0);
    for (const int upToDate : {0, 1}) {
        feature->SetUpToDate(upToDate);
        Dispatch(relation, QarIRelationEvents_var(relation)->GetChangeVisuNotification());
        EXPECT_EQ(icon.GetValue(), upToDate ? 0 : -1);
    }
}

// Also those that only read what such a relation computes, and that nothing tells of it.
TEST_F(Checks, AreOutOfDateWhileARelationThatLeadsToThemWaitsForTheUpdate)
{
    const QarIZebParm_var width = document.AddLength("width", 0.001), twice = document.AddLength("twice", 0);
    const QarIZebRelation_var formula = document.AddFormula(twice, "2*width"), check = document.AddCheck("width < 5mm");
    document.AddCheck("twice < 5mm");
    EXPECT_EQ(icon.GetValue(), 0);
    for (const QarIZebRelation_var& waiting : {formula, check}) {
        waiting->SetSynchronous(QarZeb::False);
        document.Get().EnableUndo(1);
        // Ends the step here so that Undo takes back the new width and nothing before it.
        document.Get().CloseUndoStep();
        width->Valuate(0.002);
        EXPECT_EQ(icon.GetValue(), -1);
        document.Get().Undo();
        EXPECT_EQ(icon.GetValue(), 0);
        width->Valuate(0.002);
        waiting->Desactivate();
        EXPECT_EQ(icon.GetValue(), 0) << "an update wouldn't change anything";
        waiting->Activate();
        // In the round where the formula waits, twice still has its old value here. The update
        // makes it 12 mm, and both checks fail.
        width->Valuate(0.006);
        EXPECT_EQ(icon.GetValue(), -1);
        document.Get().Update();
        EXPECT_EQ(icon.GetValue(), 2);
        waiting->SetSynchronous(QarZeb::True);
        width->Valuate(0.001);
        EXPECT_EQ(icon.GetValue(), 0);
    }
}

TEST_F(Checks, TellOthersOfChanges)
{
    const QarISpecObject_var check = document.AddCheck("1 < 2");
    // The check must be gone first, or Register would find it there and tell nobody.
    manager.Leave(check);
    Listener checks(manager, manager.GetCheckChangedNotification()),
        updates(manager, manager.GetUpdateChangedNotification());
    Register(check, 1, 0);
    EXPECT_EQ(std::pair(checks.heard, updates.heard), std::pair(1, 1));
    Register(check, 0, 1);
    manager.CheckChangeStatus(check, QarZebCheckManager::Unchanged);
    EXPECT_EQ(std::pair(checks.heard, updates.heard), std::pair(1, 1));
    EXPECT_EQ(icon.GetValue(), 1) << "it keeps the status that it came with";
    for (const char* event : {manager.GetCheckChangedNotification(), manager.GetUpdateChangedNotification(),
                              manager.GetManagerDestroyedNotification()})
        EXPECT_TRUE(QarMetaClass::Find(event)->IsAKindOf("QarNotification")) << event;
}

TEST_F(Checks, LeaveWhenTheyAreDeletedOrTheirDocumentCloses)
{
    KnownDocument& other = Open();
    Refer(document, other);
    const QarISpecObject_var deleted = Add(document, 1, 0), closed = Add(other, 1, 0), stays = Add(document, 1, 0);
    // Held here beyond the life of their checks, to show that a late change of a result brings no
    // check back.
    const QarIZebParm_var results[] = {QarIZebCheck_var(deleted)->GetResultParameter(),
                                       QarIZebCheck_var(closed)->GetResultParameter()};
    EXPECT_EQ(icon.GetValue(), 3);
    deleted->Remove(deleted);
    EXPECT_EQ(icon.GetValue(), 2);
    Close(other);
    EXPECT_EQ(icon.GetValue(), 1);
    for (const QarIZebParm_var& result : results) result->Valuate(QarZeb::False);
    EXPECT_EQ(manager.GetListOfUpdate(&document.Get()), QarListValQarBaseUnknown_var{stays});
    EXPECT_EQ(manager.GetListOfCheck(&document.Get()), QarListValQarBaseUnknown_var{stays});
}

TEST_F(Checks, OutsideADocumentAreIgnored)
{
    const QarBaseUnknown_var loose = QarZebUsrFactory::Current()->CreateReal("loose", 1);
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
    // From here on the fixture's reference to the manager is no longer valid; go through
    // GetCheckManager, as Add does.
    QarZebCheckManager::DeleteStaticCheckManager();
    EXPECT_FALSE(QarZebCheckManager::GetCheckManager());
    QarZebCheckManager::NewStaticCheckManager()->Init();
    KnownDocument& other = Open();
    Add(other, 1, 0);
    EXPECT_EQ(icon.GetValue(), -2);
    Show(other);
    // On this event the manager counts for the document that is active now, without a call of
    // ModifyIcone.
    Dispatch(layout, QarFrmEditor::UIACTIVEOBJECT_CHANGED);
    EXPECT_EQ(icon.GetValue(), 1);
}
