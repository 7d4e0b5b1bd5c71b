/*
 * Follows reactions through activation, undo, loading, copying, deletion and sources in other
 * documents. AddTo makes one whose action writes "run(name) " for its arguments into the shared
 * string "calls". Change and ChangeWidthOf empty that string, cause one event and return what ran,
 * so an expectation tells both how many reactions heard it and for which object. After new
 * sources, a new reaction type or a new action, the tests call Restore before they expect the
 * reaction to follow them.
 */
#include "KnownReaction.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIInstance.h"
#include "QarIJuxActivable.h"
#include "QarIParmRestore.h"
#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSignature.h"
#include "QarStartUps.h"
#include "QarZebServices.h"
#include "QarZebValueServices.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

namespace
{
const char* const valueChange = "ValueChange";
// The part after the colon is the attribute name that ChangeWidthOf announces.
const char* const widthChange = "AttributeModification:Width";

class Reaction : public testing::Test
{
  protected:
    // Puts the feature into the first container of the document. Tests that need it below the root
    // or another feature append it there themselves.
    QarISpecObject_var Make(const char* lateType, const char* name)
    {
        return QarStartUps::Declare(lateType, nullptr)->Instanciate(name, document.Get().Containers().front());
    }
    QarIParmPublisher_var Root() { return document.Get().GetLiteralsRoot(); }

    // Its action notes what it runs with.
    QarISpecObject_var AddTo(const QarIParmPublisher_var& place, const QarListValQarBaseUnknown_var& sources,
                             const char* event = valueChange, int type = 0)
    {
        const QarISpecObject_var reaction = AddReaction(document, event, sources, [](const auto& arguments) {
            for (const QarIZebParm_var argument : arguments) calls += "run(" + argument->Name() + ") ";
        });
        // The helper has already put the reaction below the root, so it is appended just for
        // another place. Place and type must be set before Restore, as they decide what it listens
        // to.
        if (place != Root()) place->Append(reaction);
        QarIJuxReaction_var(reaction)->SetReactionType(type);
        Restore(reaction);
        return reaction;
    }
    static void Restore(const QarIParmRestore_var& object) { object->Restore(); }
    QarISpecObject_var Find(const char* name) { return QarZebFindChild(Root(), name, IID_QarIJuxReaction); }
    // The activity is a parameter below the reaction, so tests can switch it like any other value
    // and undo that.
    static QarIZebParm_var ActivityOf(const QarISpecObject_var& reaction)
    {
        return QarZebFindChild(reaction, "Activity", IID_QarIZebParm);
    }

    // What runs when the parameter gets another value.
    static QarUnicodeString Change(const QarIZebParm_var& parameter)
    {
        calls = "";
        parameter->Valuate(parameter->Value()->AsReal() + 1);
        return calls;
    }
    // What runs when an attribute of the object is said to have changed.
    static QarUnicodeString ChangeWidthOf(const QarIInstance_var& object)
    {
        calls = "";
        object->AdviseAttributeChanged("Width", NULL_var);
        return calls;
    }

    // Static, so that the action needs no pointer to the fixture. It outlasts a test, which is why
    // the two functions above empty it first.
    static inline QarUnicodeString calls;
    KnownDocument document;
    const QarIZebParm_var width = document.AddReal("Width", 1), height = document.AddReal("Height", 1);
};
} // namespace

TEST_F(Reaction, RunsItsActionWhileItIsActive)
{
    const QarISpecObject_var reaction = AddTo(Root(), {width});
    EXPECT_EQ(reaction->GetDisplayName(), "Reaction.1");
    EXPECT_EQ(Change(width), "run(Width) ");
    EXPECT_EQ(Change(height), "");
    // The parameter and QarIJuxActivable are two ways to switch the reaction, and either one stops
    // the runs.
    const QarIZebParm_var activity = ActivityOf(reaction);
    activity->Valuate(QarZeb::Boolean(QarZeb::False));
    EXPECT_EQ(Change(width), "");
    activity->Valuate(QarZeb::Boolean(QarZeb::True));
    EXPECT_EQ(Change(width), "run(Width) ");
    // Starts as active, so the check below fails if IsActivated does not write it.
    int active = 1;
    QarIJuxActivable_var(reaction)->SetActivationStatus(0);
    QarIJuxActivable_var(reaction)->IsActivated(active);
    EXPECT_FALSE(active);
    EXPECT_EQ(Change(width), "");
}

TEST_F(Reaction, FollowsUndoAndRedo)
{
    const QarISpecObject_var part = Make("MechanicalPart", "part"), other = Make("MechanicalPart", "other");
    QarISpecObject_var reaction;
    // Pairs a change with what must run once it is made. The empty first entry stands for the time
    // before the reaction exists, which the last undo returns to.
    const std::pair<std::function<void()>, const char*> steps[] = {
        {[] {}, ""},
        {[&] { reaction = AddTo(Root(), {part}, widthChange); }, "run(part) "},
        {[&] {
             QarIJuxReaction_var(reaction)->SetSourceList({other});
             Restore(reaction);
         },
         "run(other) "},
        {[&] { ActivityOf(reaction)->Valuate(QarZeb::Boolean(QarZeb::False)); }, ""},
        {[&] { ActivityOf(reaction)->Valuate(QarZeb::Boolean(QarZeb::True)); }, "run(other) "},
        {[&] { QarZebServices::DeleteObject(reaction); }, ""},
    };
    // Asks both parts, so a reaction that still listens to its former source shows up as well.
    const auto runs = [&] { return ChangeWidthOf(part) + ChangeWidthOf(other); };
    for (const auto& [change, expected] : steps) {
        change();
        document.Get().CloseUndoStep();
        EXPECT_EQ(runs(), expected);
    }
    constexpr int last = std::size(steps) - 1;
    // Undoing step i + 1 leads to the state after step i. With six steps last is 5, and the first
    // undo takes back the deletion and expects steps[4], "run(other) ".
    for (int i = last - 1; i >= 0; --i) {
        document.Get().Undo();
        EXPECT_EQ(runs(), steps[i].second) << "undone to " << i;
    }
    // Starts at 1 because the first redo leads from state 0 to state 1.
    for (int i = 1; i <= last; ++i) {
        document.Get().Redo();
        EXPECT_EQ(runs(), steps[i].second) << "redone to " << i;
    }
}

TEST_F(Reaction, WorksAgainInALoadedDocument)
{
    const QarISpecObject_var made = AddTo(Root(), {width, height});
    QarIJuxReaction_var(made)->SetTypeSource("Real");
    document.SaveAndReopen();
    // Has to be found by name, since the object made above belongs to the document before it was
    // reopened.
    const QarIJuxReaction_var reaction = Find("Reaction.1");
    ASSERT_TRUE(reaction);
    EXPECT_EQ(Change(document.Find("Height")), "run(Height) ");
    QarUnicodeString type;
    reaction->GetTypeSource(type);
    EXPECT_EQ(type, "Real");
}

// Whatever the attributes say by then.
TEST_F(Reaction, LetsGoAtOnceOfAllThatItListenedTo)
{
    // One reaction listens to the part as its source, the other as its owner, so a change of the
    // part normally gives two runs.
    const QarISpecObject_var part = Make("MechanicalPart", "part"), other = Make("MechanicalPart", "other"),
                             onSource = AddTo(Root(), {part}, widthChange), onOwner = AddTo(part, {}, widthChange, 1);
    const auto run = QarUnicodeString("run(part) ");
    // Restoring again must replace the connections and not add to them, or the part would be heard
    // several times by the same reaction.
    for (int i = 0; i < 3; ++i) Restore(onSource);
    Restore(onOwner);
    EXPECT_EQ(ChangeWidthOf(part), run + run) << "once each";
    // With type 0 and no sources nothing is left to listen to, so just the run of the other
    // reaction remains.
    QarIJuxReaction_var(onOwner)->SetReactionType(0);
    Restore(onOwner);
    EXPECT_EQ(ChangeWidthOf(part), run);
    QarIJuxReaction_var(onSource)->SetSourceList({other});
    Restore(onSource);
    EXPECT_EQ(ChangeWidthOf(part), "");
    EXPECT_EQ(ChangeWidthOf(other), "run(other) ");
    // There is no Restore here on purpose of the case: the attribute no longer names the source
    // while the reaction still listens to it. Deletion has to end that connection even so.
    QarIJuxReaction_var(onSource)->SetSourceList({});
    QarZebServices::DeleteObject(onSource);
    EXPECT_EQ(ChangeWidthOf(other), "");
}

TEST_F(Reaction, OfAnOwnerLooksBeyondItsSets)
{
    const QarISpecObject_var part = Make("MechanicalPart", "part");
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // The reaction sits in a set within a set. Its owner is the part around both, and that is the
    // name it runs with.
    const QarIParmPublisher_var set = factory->CreateRelationSet("Relations"),
                                inner = factory->CreateRelationSet("Inner");
    QarIParmPublisher_var(part)->Append(set);
    set->Append(inner);
    AddTo(inner, {}, widthChange, 1);
    EXPECT_EQ(ChangeWidthOf(part), "run(part) ");
}

TEST_F(Reaction, WaitsForDocumentsThatHoldItsSources)
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("sources.part");
    KnownDocument other;
    const QarIZebParm_var depth = other.AddReal("Depth", 1);
    ASSERT_EQ(QarDocumentServices::SaveAs(&other.Get(), file), S_OK);
    AddTo(Root(), {width, depth});
    EXPECT_EQ(Change(depth), "run(Depth) ");
    // Reopening replaces the Depth object, and the reaction must find the new one. The second
    // round shows that it can do so again after it has already reconnected once.
    for (int i = 0; i < 2; ++i) {
        other.Reopen(file);
        EXPECT_EQ(Change(other.Find("Depth")), "run(Depth) ");
        EXPECT_EQ(Change(width), "run(Width) ");
    }
}

// Small letters are steps in the document of the source, capitals the same in that of the reaction.
TEST_F(Reaction, HearsAgainOfASourceWhoseDeletionIsTakenBackInAnotherDocument)
{
    // In "vdUu", Height changes in the document of the reaction, Depth is deleted in the other,
    // then first Height and last Depth are brought back. The undo of the reaction's document thus
    // happens while its source is missing.
    for (const char* steps : {"du", "duru", "vdUu", "vdUuR", "dvUu", "vduU", "dc"}) {
        SCOPED_TRACE(steps);
        const TestFolder folder;
        KnownDocument other;
        // The reaction's document stays the same for all the rounds, with the reactions of earlier
        // ones still in it. A new Own in each round keeps them out of the last expectation.
        const QarIZebParm_var depth = other.AddReal("Depth", 1), own = document.AddReal("Own", 1);
        AddTo(Root(), {own, depth});
        const auto endStep = [&] {
            // Closes a step in both documents, so that an undo takes back one letter and no more.
            for (QarDocument* each : {&other.Get(), &document.Get()}) each->CloseUndoStep();
        };
        endStep();
        // Saved before the steps, so the file still holds Depth. In "dc" it comes back by
        // reopening and not by undo.
        ASSERT_EQ(QarDocumentServices::SaveAs(&other.Get(), folder.Path("other")), S_OK);
        for (const char* step = steps; *step; ++step) {
            QarDocument& place = std::islower(*step) ? other.Get() : document.Get();
            switch (std::tolower(*step)) {
            case 'd':
                QarZebServices::DeleteObject(other.Find("Depth"));
                break;
            case 'v':
                height->Valuate(ValueOf(height) + 1);
                break;
            case 'u':
                EXPECT_TRUE(place.Undo());
                break;
            case 'r':
                EXPECT_TRUE(place.Redo());
                break;
            case 'c':
                other.Reopen(folder.Path("other"));
            }
            endStep();
        }
        // Looked up again because the step "c" leaves another object in its place.
        EXPECT_EQ(Change(other.Find("Depth")), "run(Depth) ");
        EXPECT_EQ(Change(own), "run(Own) ");
    }
}

TEST_F(Reaction, WorksByItselfInACopy)
{
    const QarISpecObject_var part = Make("MechanicalPart", "part"), onSource = AddTo(part, {width}),
                             onOwner = AddTo(part, {}, widthChange, 1);
    // Width lies outside the part, so the copied reaction watches the same parameter and a change
    // gives two runs. The one that listens to its owner turns to the copy instead.
    const QarISpecObject_var copy = part->Instanciate("copy", document.Get().Containers().front());
    EXPECT_EQ(Change(width), "run(Width) run(Width) ");
    EXPECT_EQ(ChangeWidthOf(copy), "run(copy) ");
    // Switching off or deleting the original must leave its copy alone, hence one run stays in
    // both cases.
    ActivityOf(onSource)->Valuate(QarZeb::Boolean(QarZeb::False));
    EXPECT_EQ(Change(width), "run(Width) ") << "that of the copy";
    QarZebServices::DeleteObject(onOwner);
    EXPECT_EQ(ChangeWidthOf(copy), "run(copy) ");
}

// A program of its own, as designers write it.
TEST_F(Reaction, TakesItsActionAlong)
{
    const QarISpecObject_var part = Make("MechanicalPart", "part"), reaction = AddTo(part, {width});
    Root()->Append(part);
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    QarListValQarBaseUnknown_var parameters = document.Parameters();
    // Created without a body first; ModifyAction then gives it the signature and the text. The
    // list of parameters is what lets the body find Height.
    const QarIJuxAction_var action = factory->CreateAction("", "", "", NULL_var, &parameters, "", Root(), QarZeb::True);
    EXPECT_TRUE(
        action->ModifyAction(&parameters, "(x : #In Real) : #Void", "Height = Height + 1", Root(), QarZeb::True));
    QarIJuxReaction_var(reaction)->SetAction(action);
    Restore(reaction);
    Change(width);
    EXPECT_EQ(ValueOf(height), 2);
    // As the action of a reaction it shows the reaction's name.
    EXPECT_EQ(QarISpecObject_var(action)->GetDisplayName(), "Reaction.1");

    const QarISpecObject_var copy = part->Instanciate("copy", document.Get().Containers().front());
    Root()->Append(copy);
    // Height goes from 2 to 4, as the original and the copy each add 1. The copy must have its own
    // action, since it goes on adding after the original and its action are deleted.
    Change(width);
    EXPECT_EQ(ValueOf(height), 4) << "both";
    QarZebServices::DeleteObject(reaction);
    EXPECT_TRUE(action->IsNull());
    Change(width);
    EXPECT_EQ(ValueOf(height), 5) << "that of the copy";
    document.SaveAndReopen();
    Change(document.Find("Width"));
    EXPECT_EQ(ValueOf(document.Find("Height")), 6);
}

TEST_F(Reaction, WarnsOnceOfEachDeletedSource)
{
    // Remembers how many messages it has seen, starting with those already there, and returns the
    // later ones. A second call without news gives an empty text.
    auto warnings = [seen = QarZebValueServices::DelayedMessages().size()]() mutable {
        QarUnicodeString text;
        const auto messages = QarZebValueServices::DelayedMessages();
        for (; seen < messages.size(); ++seen) text += messages[seen].kind + ": " + messages[seen].text + "\n";
        return text;
    };
    // Height is listed twice and the reaction restored twice, yet its deletion may give one
    // warning only. Width goes on being watched.
    const QarISpecObject_var reaction = AddTo(Root(), {width, height, height});
    Restore(reaction);
    QarZebServices::DeleteObject(height);
    EXPECT_EQ(warnings(), "W: The object \"Height\" was deleted. The reaction \"Reaction.1\" watched it.\n");
    EXPECT_EQ(Change(width), "run(Width) ");

    const QarISpecObject_var part = Make("MechanicalPart", "part"), inside = Make("MechanicalPart", "inside");
    QarIParmPublisher_var(part)->Append(inside);
    // Source and reaction are both inside the part. Deleting it takes the reaction away as well,
    // so nobody needs to hear of the lost source.
    AddTo(part, {inside});
    QarDelete(part);
    EXPECT_EQ(warnings(), "") << "it goes, too";
}

TEST_F(Reaction, RecordsItsChanges)
{
    const QarISpecObject_var made = AddTo(Root(), {});
    const QarIJuxReaction_var reaction = made;
    const QarIParmPublisher_var publisher = made;
    const QarISpecObject_var part = Make("MechanicalPart", "part");
    // The cases share one reaction and run in this order: the feature must be appended before it
    // can be removed, and the deletion has to come last.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"Reaction : Append d'un feature", [&] { publisher->Append(part); }},
        {"Reaction : Remove d'un feature", [&] { publisher->RemoveChild(part); }},
        {"Reaction : change ReactionType", [&] { reaction->SetReactionType(1); }},
        {"Reaction : change SourceList", [&] { reaction->SetSourceList({width}); }},
        {"Reaction : change TypeSource", [&] { reaction->SetTypeSource("Real"); }},
        {"Reaction : change EventToReact", [&] { reaction->SetEventToReact(widthChange); }},
        {"Reaction : change Action", [&] { reaction->SetAction(NULL_var); }},
        {"Reaction : change Activity", [&] { QarIJuxActivable_var(made)->SetActivationStatus(0); }},
        {"Suppression Reaction", [&] { QarDelete(made); }},
    };
    for (const auto& [label, change] : cases) {
        // Closing a step on both sides of the change makes the label that of this change alone.
        document.Get().CloseUndoStep();
        change();
        document.Get().CloseUndoStep();
        EXPECT_EQ(document.Get().UndoLabel(), label);
    }
}

// Its message names the action, which is no change of the document.
TEST_F(Reaction, TellsOfItsFailureWithoutAStepOfItsOwn)
{
    const QarISpecObject_var part = Make("MechanicalPart", "part"), reaction = AddTo(Root(), {part}, widthChange);
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    QarListValQarBaseUnknown_var parameters = document.Parameters();
    const QarIJuxAction_var action = factory->CreateAction("", "", "", NULL_var, &parameters, "", Root(), QarZeb::True);
    // The division by zero makes the action fail when it runs, while the text itself is accepted.
    ASSERT_TRUE(action->ModifyAction(&parameters, "(x : #In Feature) : #Void", "if 1/0 > 2 { Height = 3 }", Root(),
                                     QarZeb::True));
    QarIJuxReaction_var(reaction)->SetAction(action);
    Restore(reaction);
    document.Get().CloseUndoStep();
    // A step whose only purpose is to be undone and redone below.
    width->Valuate(7.0);
    document.Get().CloseUndoStep();
    for (const char* time : {"first", "second"}) {
        // After the undo there is something to redo. If the failure recorded a step of its own,
        // that would be lost and Redo would fail. The second round repeats this once the action
        // has already failed before.
        document.Get().Undo();
        const QarErrorScope errors(QarErrorScope::Forget);
        ChangeWidthOf(part);
        EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), 1);
        document.Get().CloseUndoStep();
        EXPECT_TRUE(document.Get().Redo()) << time;
    }
}
