/*
 * Checks which events start a reaction, what its action gets and where chains of reactions stop.
 * The fixture makes features, sends them events and lets actions append the names of their
 * arguments to ran, which Ran hands out and empties, so an expectation shows what ran since the
 * last one and in which order. Later tests let actions send events themselves, to pin down when a
 * reaction is held back: while it is still running, too deep inside others, or too often before
 * the first event is over.
 */
#include "KnownReaction.h"
#include "QarEventTable.h"
#include "QarIAlias.h"
#include "QarIInstance.h"
#include "QarIJuxActivable.h"
#include "QarIJuxScriptDetector.h"
#include "QarIKnowledgeUpdateEvent.h"
#include "QarIMechanicalProperties.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarIZebSignature.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebExprServices.h"
#include "QarZebValueServices.h"
#include "ScriptSetting.h"

#include <gtest/gtest.h>

// Events that run a reaction at once.
namespace
{
const char* const update = "Update (MechanicalFeature: Feature): VoidType";
const char* const instantiation = "Instantiation (feature: Feature): VoidType";

// Takes part in the shape of its part, or doesn't.
class Pocket : public virtual QarIMechanicalProperties
{
    QAR_CLASS(Pocket, QarBaseUnknown, QarIMechanicalProperties)
  public:
    int IsDeactivated() override { return isDeactivated; }
    static inline int isDeactivated = 0;
};
QAR_EXTENSION(Pocket, "TestPocket");

// Is solved by its own library, which tells of that.
class Sketch : public virtual QarIKnowledgeUpdateEvent
{
    QAR_CLASS(Sketch, QarBaseUnknown, QarIKnowledgeUpdateEvent)
  public:
    const char* GetUpdateNotification() override { return "SketchSolved"; }
};
QAR_EXTENSION(Sketch, "TestSketch");

class ReactionEvent : public testing::Test
{
  protected:
    // A kind of the features that publish their children and have listeners.
    QarISpecObject_var AddFeature(const char* lateType, const char* name)
    {
        QarStartUps::Declare("TestShape", nullptr);
        const QarISpecObject_var feature =
            QarStartUps::Declare(lateType, "TestShape")->Instanciate(name, document.Get().Containers().front());
        document.Get().GetLiteralsRoot()->Append(feature);
        return feature;
    }
    // Notes the objects that the action gets.
    QarISpecObject_var React(
        const char* event, const QarBaseUnknown_var& source, std::function<void()> run = [] {})
    {
        return AddReaction(document, event, {source}, [this, run = std::move(run)](const auto& arguments) {
            for (const QarIZebParm_var argument : arguments) {
                // An argument for a feature holds an object, whose alias is noted, as in "Pocket
                // ". An argument for a value holds none, so the parameter's own name is noted, as
                // in "x ".
                const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(argument);
                ran += (object ? QarAliasOf(object) : argument->Name()) + " ";
            }
            run();
        });
    }
    QarUnicodeString Ran() { return std::exchange(ran, {}); }

    static void Update(const QarISpecObject_var& feature)
    {
        // Marked as out of date first, or Update would have nothing to do.
        feature->SetUpToDate(0);
        feature->Update();
    }
    static void ChangeAttribute(const QarIInstance_var& object, const char* name)
    {
        object->AdviseAttributeChanged(name, NULL_var);
    }
    // The name must be the one in front of the bracket in the reaction's event, as Drop in "Drop
    // (feature: Feature): VoidType". The object is both the one that sends the event and its
    // argument.
    void Send(const char* name, const QarIInstance_var& object)
    {
        const QarIZebSignature_var event = QarParmDictionary::CreateEventW(name);
        event->AddArgument(
            QarParmDictionary::CreateArg("feature", QarParmDictionary::FindType("Feature"), QarIZebArg::In));
        object->AdviseSpecificEvent(event, {object});
    }

    KnownDocument document;
    const QarISpecObject_var pocket = AddFeature("TestPocket", "Pocket");
    QarUnicodeString ran;
};

void Delete(const QarISpecObject_var& feature) { feature->Remove(feature); }
} // namespace

// Whatever the document goes through.
TEST_F(ReactionEvent, EachGivesItsObjectsToTheAction)
{
    const QarIZebParm_var x = document.AddReal("x", 0), steps = document.AddReal("steps", 0);
    const struct {
        const char* event;
        const char* source;
        std::function<void(const QarISpecObject_var& source)> send;
    } rows[] = {
        {"ValueChange", "x", [](const QarIZebParm_var& x) { x->Valuate(ValueOf(x) + 1); }},
        {update, "Pocket", [](const auto& pocket) { Update(pocket); }},
        {"AttributeModification:Width", "Pocket", [](const auto& pocket) { ChangeAttribute(pocket, "Width"); }},
        {"Drop (feature: Feature): VoidType", "Pocket", [this](const auto& pocket) { Send("Drop", pocket); }},
        {instantiation, "Pocket", [this](const auto& pocket) { Send("Instantiation", pocket); }},
    };
    const auto find = [&](const char* name) {
        return QarISpecObject_var(QarZebFindChild(document.Get().Root(), name, IID_QarISpecObject));
    };
    // An instantiation takes its reaction away, which undo brings back.
    const auto ranAfter = [&](const auto& row) {
        // Some events write nothing that could be undone. This write gives the step a content, so
        // the Undo below takes back this round and not the change before it, such as the making of
        // the reaction.
        document.Find("steps")->Valuate(ValueOf(document.Find("steps")) + 1);
        row.send(find(row.source));
        document.Get().CloseUndoStep();
        document.Get().Undo();
        return Ran();
    };
    // Leaves the change in force, but as redo has restored it, so what follows also tests that the
    // reaction still listens after undo and redo.
    const auto redone = [&](const std::function<void()>& change) {
        change();
        document.Get().CloseUndoStep();
        document.Get().Undo();
        document.Get().Redo();
    };
    for (const auto& row : rows) {
        const QarUnicodeString once = QarUnicodeString(row.source) + " ";
        QarISpecObject_var reaction;
        redone([&] { reaction = React(row.event, find(row.source)); });
        // The events of all rows are sent, and only the one of this row may start the reaction.
        // Rows are told apart by address, so both loops must go over references.
        for (const auto& sent : rows) EXPECT_EQ(ranAfter(sent), &sent == &row ? once : "") << row.event;
        redone([&] { QarIJuxActivable_var(reaction)->SetActivationStatus(0); });
        EXPECT_EQ(ranAfter(row), "") << row.event;
        // ranAfter has undone its own step, so this takes back the switching off.
        document.Get().Undo();
        EXPECT_EQ(ranAfter(row), once) << row.event;
        Delete(reaction);
        // Without a step of its own the deletion would be undone by ranAfter, and the reaction
        // would be back for the next rows.
        document.Get().CloseUndoStep();
        EXPECT_EQ(ranAfter(row), "") << row.event;
    }
    for (const auto& row : rows) React(row.event, find(row.source));
    document.SaveAndReopen();
    EXPECT_EQ(Ran(), "");
    for (const auto& row : rows) EXPECT_EQ(ranAfter(row), QarUnicodeString(row.source) + " ") << row.event;
}

TEST_F(ReactionEvent, AnUpdateCountsOnlyForFeaturesOfTheShape)
{
    const QarISpecObject_var other = AddFeature("TestPocket", "Other");
    AddReaction(document, update, {pocket, other}, [this](const auto&) { ran += "run "; });
    Pocket::isDeactivated = 1;
    Update(pocket);
    Pocket::isDeactivated = 0;
    EXPECT_EQ(Ran(), "");
    Delete(other);
    Update(pocket);
    EXPECT_EQ(Ran(), "run ");
}

TEST_F(ReactionEvent, AFeatureMayHaveAnUpdateEventOfItsOwn)
{
    const QarISpecObject_var sketch = AddFeature("TestSketch", "Sketch");
    React(update, sketch);
    // Since Sketch names a notification of its own, the usual update doesn't count; only the
    // dispatch of SketchSolved below starts the reaction.
    Update(sketch);
    EXPECT_EQ(Ran(), "");
    QarEventTable::Dispatch(QarSpecObject::Of(sketch), "SketchSolved", nullptr);
    EXPECT_EQ(Ran(), "Sketch ");
}

TEST_F(ReactionEvent, AnInstantiationIsOnlyOnce)
{
    const QarISpecObject_var reaction = React(instantiation, pocket);
    Send("Instantiation", pocket);
    EXPECT_EQ(Ran(), "Pocket ");
    EXPECT_TRUE(reaction->IsNull());

    // But the definition of a user feature keeps it for the next instance.
    const QarISpecObject_var kept = React(instantiation, pocket), user = AddFeature("UdfFeature", "User");
    const QarISpecAttribute_var parts = user->AddAttribute("parts", TCList, TCComponent);
    // The user feature now has the reaction as a component, which keeps it from being removed
    // after its first run, so two events give two runs.
    QarISpecAttrAccess_var(user)->SetSpecObject(parts->GetKey(), kept);
    for (int i = 0; i < 2; ++i) Send("Instantiation", pocket);
    EXPECT_EQ(Ran(), "Pocket Pocket ");
}

TEST_F(ReactionEvent, AReactionIsNotEnteredAgain)
{
    QarISpecObject_var reaction;
    reaction = React("AttributeModification:Width", pocket, [&] {
        QarIParmRestore_var(reaction)->Restore(); // makes a new listener
        // Isn't entered, as this reaction is still running. The next line starts the one for
        // Height, whose own change of Width is held back for the same reason: "Pocket " from here,
        // then "Pocket " and "- " from there.
        ChangeAttribute(pocket, "Width");
        ChangeAttribute(pocket, "Height");
    });
    React("AttributeModification:Height", pocket, [&] {
        ran += "- ";
        ChangeAttribute(pocket, "Width");
    });
    // The second round shows that the reaction is free again after it has ended and that Restore
    // hasn't left it with two listeners.
    for (int i = 0; i < 2; ++i) {
        ChangeAttribute(pocket, "Width");
        EXPECT_EQ(Ran(), "Pocket Pocket - ");
    }
}

TEST_F(ReactionEvent, TwentyMayBeInsideEachOther)
{
    for (int i = 0; i < 25; ++i)
        React(("AttributeModification:" + std::to_string(i)).c_str(), pocket, [this, i] {
            // Replaces what React has noted, so the innermost reaction that ran leaves its number.
            // Reactions 0 to 19 are twenty; 19 writes "20", and its change of attribute 20 starts
            // nothing but adds one message.
            ran = std::to_string(i + 1).c_str();
            ChangeAttribute(pocket, std::to_string(i + 1).c_str());
        });
    const std::size_t former = QarZebValueServices::DelayedMessages().size();
    ChangeAttribute(pocket, "0");
    EXPECT_EQ(Ran(), "20");
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), former + 1);
}

// Without a limit, nine that start each other would run 109,601 times, and each further one ten times as often.
TEST_F(ReactionEvent, ThoseThatStartEachOtherHaveAHundredRunsUntilAllIsOver)
{
    struct Source {
        QarISpecObject_var object;
        const char* event;
        std::function<void(const QarISpecObject_var&)> send;
    };
    const auto change = [](const QarIZebParm_var& value) { value->Valuate(ValueOf(value) + 1); };
    std::vector<Source> attributes, drops, updates, mixed;
    for (int i = 0; i < 9; ++i) {
        const std::string name = std::to_string(i);
        const QarISpecObject_var feature = AddFeature("TestPocket", ("P" + name).c_str());
        attributes.push_back(
            {feature, "AttributeModification:Width", [](const auto& o) { ChangeAttribute(o, "Width"); }});
        drops.push_back({feature, "Drop (feature: Feature): VoidType", [this](const auto& o) { Send("Drop", o); }});
        updates.push_back({feature, update, Update});
        const Source value{document.AddReal(("x" + name).c_str(), 0), "ValueChange", change};
        // Taken for i = 0, 3 and 6, so this group has twelve sources, three of each kind.
        if (i % 3 == 0) mixed.insert(mixed.end(), {attributes.back(), drops.back(), updates.back(), value});
    }
    for (const auto& sources : {attributes, drops, updates, mixed}) {
        // Has its full size from the start, as the actions keep references to its elements.
        std::vector<int> runs(sources.size());
        std::vector<QarISpecObject_var> reactions;
        for (int& ownRuns : runs) {
            const Source& source = sources[reactions.size()];
            reactions.push_back(AddReaction(document, source.event, {source.object}, [&](const auto&) {
                ++ownRuns;
                for (const Source& other : sources) other.send(other.object);
            }));
        }
        for (int time = 1; time <= 2; ++time) {
            const std::size_t former = QarZebValueServices::DelayedMessages().size();
            std::ranges::fill(runs, 0);
            sources.front().send(sources.front().object);
            // The first reaction is running until all is over, so it has a single run, while
            // others can end and start again up to the limit.
            EXPECT_EQ(runs.front(), 1);
            EXPECT_EQ(std::ranges::max(runs), 100) << sources.back().event;
            EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), former + 1) << sources.back().event;
        }
        // The actions refer to runs, which ends with this round, and the next groups use the same
        // features.
        for (const QarISpecObject_var& reaction : reactions) Delete(reaction);
    }
}

TEST_F(ReactionEvent, WhatNoReactionHasCausedHasNoLimit)
{
    const QarIZebParm_var x = document.AddReal("x", 0);
    const QarISpecObject_var named = document.AddFormula(document.AddReal("y", 0), "1");
    // Writing 150 to x renames the formula from F0 to F149 in one go. That is more than a hundred
    // starts, but they come from the rule and not from a reaction, so none is held back.
    document.AddRule("let i = 0 for i while i < x { Formula.1.Name = \"F\" + ToString(i) }", {named});
    int runs = 0;
    AddReaction(document, "AttributeModification:Name", {named}, [&](const auto&) { ++runs; });
    const std::size_t former = QarZebValueServices::DelayedMessages().size();
    x->Valuate(150.);
    EXPECT_EQ(runs, 150);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), former);
}

TEST_F(ReactionEvent, ValuesThatItsActionWritesAreFollowedAfterIt)
{
    const QarIZebParm_var x = document.AddReal("x", 0);
    React("ValueChange", x, [&] {
        ran += x->Show() + " ";
        ChangeAttribute(pocket, "Width");
    });
    React("AttributeModification:Width", pocket, [&] {
        // The hundred writes start the value reaction once, after this loop has ended, when x is
        // 100. Its change of Width then doesn't start this reaction again, or the two would go on
        // in turn.
        for (int i = 1; i <= 100; ++i) x->Valuate(double(i));
    });
    ChangeAttribute(pocket, "Width");
    EXPECT_EQ(Ran(), "Pocket x 100 ");
}

// Also when relations follow what the action writes only after it has ended, since one of them has started it.
TEST_F(ReactionEvent, WhatFollowsThroughRelationsDoesNotStartItAgain)
{
    const QarIZebParm_var x = document.AddReal("x", 0), y = document.AddReal("y", 0);
    const QarISpecObject_var named = document.AddFormula(document.AddReal("z", 0), "y");
    document.AddRule("Formula.1.Name = \"F\" + ToString(x + z)", {named});
    React("AttributeModification:Name", named, [&] { y->Valuate(ValueOf(y) + 1); });
    // x = 1 makes the name F1, and the action sets y to 1. Then z is 1 and the name F2, which
    // doesn't start the reaction. x = 2 gives 2 + 1, so F3, and with y = 2 the name ends as F4.
    for (const char* expected : {"F1 ", "F3 "}) {
        x->Valuate(ValueOf(x) + 1);
        EXPECT_EQ(Ran(), expected);
    }
    EXPECT_EQ(QarAliasOf(named), "F4") << "the rule follows the action";
}

TEST_F(ReactionEvent, AScriptOfALoadedDocumentRunsOnlyWhenItIsAllowed)
{
    const ScriptSetting refuseAll(2);
    const std::pair<const char*, const char*> sources[] = {{"x", "ValueChange"}, {"y", "AttributeModification:Width"}};
    for (const auto& [name, event] : sources) {
        const QarISpecObject_var reaction = React(event, document.AddReal(name, 0));
        // Takes the place of the action given by React, so a 1 in the source tells that the script
        // ran.
        QarIJuxReaction_var(reaction)->SetAction(document.AddScript("Run", "p", "p.Value = 1"));
        QarIParmRestore_var(reaction)->Restore();
    }
    const auto sendBoth = [&] {
        QarUnicodeString values;
        for (const auto& [name, event] : sources) {
            const QarIZebParm_var source = document.Find(name);
            // Adds 5 before each check: 0 + 5 is set to 1 by the script; after the reopening 1 + 5
            // stays 6, as the script is refused; once allowed, 6 + 5 becomes 1 again.
            source->Valuate(source->Value()->AsReal() + 5);
            ChangeAttribute(source, "Width");
            values += source->Show() + " ";
        }
        return values;
    };
    EXPECT_EQ(sendBoth(), "1 1 ") << "typed into a new document";
    document.SaveAndReopen();
    EXPECT_EQ(sendBoth(), "6 6 ");
    QarListValQarISpecObject_var reactions;
    document.Get().GetLiteralsRoot()->GetAllChildren(QarIJuxReaction::ClassName(), reactions);
    for (const QarIJuxScriptDetector_var reaction : reactions)
        reaction->SetExecutionMode(QarIJuxScriptDetector::Allowed);
    EXPECT_EQ(sendBoth(), "1 1 ");
}
