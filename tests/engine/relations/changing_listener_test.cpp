/*
 * Lets listeners change values, delete parameters, edit relations or throw while a relation is at
 * work, and checks that the results then still fit the inputs. The table of kinds gives eight ways
 * to make y twice x in a Plate, and many tests go through them, with or without an update. The
 * usual course is that x gets 100mm, y becomes 200mm, the listener on y puts x back to 50mm, and y
 * must end at 100mm. A Listener hears from its construction to its destruction, so its place in a
 * test matters.
 */
#include "KnownTable.h"
#include "QarCallbackManager.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIEquivalentDimensions.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIRelationEvents.h"
#include "QarIZebCheck.h"
#include "QarIZebFunction.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebParser.h"
#include "QarZebRelationKind.h"
#include "QarZebRelationSym.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"

#include <gtest/gtest.h>

#include <functional>
#include <optional>
#include <stdexcept>

// A host that changes values while it hears of others.

namespace
{
// Calls the function at each event of that name, as long as it lives.
class Listener
{
  public:
    // The callback gets this as its data, so the object must stay where it is. id_ comes last
    // among the members, so that the function is in place before the first event can arrive.
    Listener(const QarBaseUnknown_var& publisher, const char* event, std::function<void()> act)
        : publisher_(publisher), act_(std::move(act)), id_(AddCallback(nullptr, publisher, event, &Hear, this))
    {
    }
    Listener(const QarIZebParm_var& parameter, std::function<void()> act)
        : Listener(parameter, QarIParmEvents_var(parameter)->GetChangeValueNotification(), std::move(act))
    {
    }
    Listener(const Listener&) = delete;
    ~Listener() { RemoveCallback(nullptr, publisher_, id_); }

  private:
    // An exception of the function goes on to whoever sends the event, which the tests of errors
    // need.
    static void Hear(const char*, void*, QarNotification*, void* data, int) { static_cast<Listener*>(data)->act_(); }

    QarBaseUnknown_var publisher_;
    std::function<void()> act_;
    int id_;
};

std::string Shown(const QarIZebParm_var& parameter) { return parameter->Show().CastToCharPtr(); }

// Values are in metres. The test for more than 0.05 ends the chain: the write may call the
// listener again, which then finds 50mm and does nothing.
void LimitTo50mm(const QarIZebParm_var& parameter)
{
    if (ValueOf(parameter) > 0.05) parameter->Valuate(0.05);
}

struct Plate : KnownDocument {
    const QarIZebParm_var x = AddLength("x", 0.01), y = AddLength("y", 0.02), z = AddLength("z", 0),
                          other = AddLength("other", 0);

    QarIZebParm_var AddList(const char* name)
    {
        const QarIZebParmFactory_var factory = Get().Containers().front();
        const QarIZebParm_var list = factory->CreateParm(QarParmDictionary::ListType, name);
        Get().GetLiteralsRoot()->Append(list);
        return list;
    }
    // Relations made by a factory or a start-up are put below the root by hand, and are returned
    // so that one expression can do both.
    QarIZebRelation_var Place(const QarIZebRelation_var& relation)
    {
        Get().GetLiteralsRoot()->Append(relation);
        return relation;
    }
};

// Relations that give y twice the value of x.
const struct {
    const char* name;
    QarIZebRelation_var (*add)(Plate& plate);
    bool hasOutput = true; // that it knows of, so that updates build it
} kinds[] = {
    {"formula", [](Plate& plate) { return plate.AddFormula(plate.y, "2*x"); }},
    {"rule", [](Plate& plate) { return plate.AddRule("y = 2*x"); }},
    {"rule that goes on",
     [](Plate& plate) { return plate.AddRule("let former (Length)\nformer = x\ny = 2*former\nz = former"); }},
    {"rule that calls an action",
     [](Plate& plate) {
         // The rule calls the action by its name, so it is renamed before the rule is written.
         const QarIZebRelation_var action = plate.AddAction("from : #In Length, to : #Out Length", "to = 2*from");
         action->Rename("Double");
         return plate.AddRule("Double.Run(x, y)", {action});
     },
     false},
    {"law",
     [](Plate& plate) {
         // The formal parameters are the real ones here, so the text may speak of x and y.
         QarListValQarBaseUnknown_var parameters{plate.x, plate.y}, formal = parameters;
         const QarIZebRelationFactory_var factory = plate.Get().Containers().front();
         return plate.Place(factory->CreateLaw("", "", "", &parameters, &formal, "y = 2*x",
                                               plate.Get().GetLiteralsRoot(), QarZeb::True));
     }},
    {"symmetric relation",
     [](Plate& plate) {
         return plate.Place(
             QarZebRelationSym::Create("", "", "", plate.x, plate.y, 2, 0, plate.Get().Containers().front()));
     }},
    {"relation without text",
     [](Plate& plate) {
         // x is given twice, which makes the sum 2*x without any text.
         const QarIZebRelation_var sum = MakeSum(plate.Get(), "", {plate.x, plate.x}, plate.y);
         sum->Activate();
         return sum;
     }},
    {"formula over a list",
     [](Plate& plate) {
         // x reaches y through two relations: the rule fills the list with x twice, and the
         // formula adds that up. What is returned is the formula.
         plate.AddList("Both");
         plate.AddRule("Both = List(x, x)");
         return plate.AddFormula(plate.y, "Both.Sum()");
     }},
};
} // namespace

TEST(ChangingListener, IsFollowedByTheRelationWhoseResultItHears)
{
    for (const auto& [name, add, hasOutput] : kinds)
        for (const bool isThereBefore : {true, false}) {
            SCOPED_TRACE(name);
            SCOPED_TRACE(isThereBefore ? "before" : "after");
            Plate plate;
            // With the listener there first, x is already 100mm when the relation is added, so the
            // listener hears its first result. Otherwise the relation is added while x is 10mm,
            // and the later change of x is what leads to the event.
            if (isThereBefore) plate.x->Valuate(0.1);
            const auto limit = [&] { LimitTo50mm(plate.x); };
            // Optional, so that it can be made before or after the relation and still live to the
            // end of the pass.
            std::optional<Listener> listener;
            if (isThereBefore) listener.emplace(plate.y, limit);
            const QarIZebRelation_var relation = add(plate);
            if (!isThereBefore) {
                listener.emplace(plate.y, limit);
                plate.x->Valuate(0.1);
            }
            // y went to 200mm first. A relation that missed the change made meanwhile would leave
            // it there.
            EXPECT_EQ(Shown(plate.x), "50mm");
            EXPECT_EQ(Shown(plate.y), "100mm");
            EXPECT_TRUE(relation->IsUpdated());
            // 20mm is below the limit, so this checks that the relation still follows when the
            // listener does nothing.
            plate.x->Valuate(0.02);
            EXPECT_EQ(Shown(plate.y), "40mm");
        }
}

// Before the relation hears of the last change, or after that.
TEST(ChangingListener, LeavesTheLastValueOfWhatItDeletes)
{
    for (const auto& [name, add, hasOutput] : kinds)
        for (const bool isFirst : {true, false}) {
            if (name == std::string_view("symmetric relation")) continue; // ends with what it ties
            SCOPED_TRACE(name);
            SCOPED_TRACE(isFirst ? "before" : "after");
            Plate plate;
            const auto deleteIt = [&] { QarDelete(plate.x); };
            std::optional<Listener> listener;
            if (isFirst) listener.emplace(plate.x, deleteIt);
            const QarIZebRelation_var relation = add(plate);
            if (!isFirst) listener.emplace(plate.x, deleteIt);
            plate.x->Valuate(0.1);
            // x is gone, but the 100mm that it was given last still count.
            EXPECT_EQ(Shown(plate.y), "200mm");
            EXPECT_TRUE(relation->IsUpdated());
        }
}

// While a copy takes the place of a deleted input, also by relations that never read that.
TEST(ChangingListener, IsFollowedWhileAnInputGoes)
{
    Plate plate;
    const QarIZebRelation_var sum = plate.AddFormula(plate.y, "x + other");
    plate.AddFormula(plate.z, "2*other");
    // x is 10mm, and other goes from 0 to 50mm while x is being replaced. So y is due 60mm, and z,
    // which has nothing to do with x, 100mm.
    const Listener listener(sum, QarIRelationEvents_var(sum)->GetChangeVisuNotification(),
                            [&] { plate.other->Valuate(0.05); });
    QarDelete(plate.x);
    EXPECT_EQ(Shown(plate.y), "60mm");
    EXPECT_EQ(Shown(plate.z), "100mm");
}

TEST(ChangingListener, IsFollowedInAnUpdate)
{
    for (const auto& [name, add, hasOutput] : kinds) {
        if (!hasOutput) continue;
        SCOPED_TRACE(name);
        Plate plate;
        const QarIZebParm_var triple = plate.AddLength("triple", 0), sum = plate.AddLength("sum", 0);
        // triple depends on x alone and may be built before the listener lowers x. It would then
        // stand at 300mm, so the update has to build it again to get 150mm.
        const QarIZebRelation_var early = plate.AddFormula(triple, "3*x"), relation = add(plate);
        plate.AddFormula(sum, "y + x");
        // These two wait for the update, while the sum keeps the mode it was made with.
        for (const QarIZebRelation_var& late : {early, relation}) late->SetSynchronous(QarZeb::False);
        const Listener listener(plate.y, [&] { LimitTo50mm(plate.x); });
        plate.x->Valuate(0.1);
        EXPECT_EQ(plate.Get().Update(), S_OK);
        EXPECT_EQ(Shown(triple) + " " + Shown(plate.y) + " " + Shown(sum), "150mm 100mm 150mm");
        EXPECT_TRUE(relation->IsUpdated());
    }
}

// An update builds the feature first, then the rule.
TEST(ChangingListener, IsFollowedByARuleThatReadsAFeature)
{
    for (const bool isSynchronous : {true, false}) {
        SCOPED_TRACE(isSynchronous);
        Plate plate;
        const QarIZebRelation_var check = plate.AddCheck("x < 60mm");
        check->Rename("Narrow");
        const QarIZebRelation_var rule = plate.AddRule("if Narrow.Activity == true { y = 2*x }", {check});
        // Without a feature among its inputs the rule would be an ordinary one, and the test would
        // show nothing new.
        ASSERT_TRUE(QarZebRelation_var(rule)->HasFeaturesInside());
        rule->SetSynchronous(QarZeb::Boolean(isSynchronous));
        const Listener listener(plate.y, [&] { LimitTo50mm(plate.x); });
        plate.x->Valuate(0.1);
        // Marked by hand, so that the update has the check to build as well as the rule.
        QarISpecObject_var(check)->SetUpToDate(0);
        EXPECT_EQ(plate.Get().Update(), S_OK);
        EXPECT_EQ(Shown(plate.x) + " " + Shown(plate.y), "50mm 100mm");
        EXPECT_TRUE(rule->IsUpdated());
        EXPECT_TRUE(check->IsUpdated());
    }
}

TEST(ChangingListener, MayGiveTheRelationAnotherText)
{
    for (const auto& [name, add, hasOutput] : kinds)
        for (const bool isEdited : {true, false})
            for (const bool isSynchronous : {true, false}) {
                if (!isSynchronous && !hasOutput) continue;
                SCOPED_TRACE(std::string(name) + (isEdited ? "" : " by Modify") +
                             (isSynchronous ? "" : " in an update"));
                Plate plate;
                const QarIZebRelationExp_var relation = add(plate);
                // Relations that can't be seen as an expression give null here and have no text to
                // replace.
                if (!relation) continue;
                relation->SetSynchronous(QarZeb::Boolean(isSynchronous));
                const Listener listener(plate.y, [&] {
                    // The first text gives 200mm and is replaced, the second gives 300mm and is
                    // left alone. Without this the listener would edit again when it hears of its
                    // own new result.
                    if (ValueOf(plate.y) > 0.25) return;
                    const QarIParmPublisher_var root = plate.Get().GetLiteralsRoot();
                    QarListValQarBaseUnknown_var candidates = plate.Parameters();
                    // A formula has just the right side, while the other kinds name y in their
                    // text.
                    const char* text = QarZebIsFormula(relation) ? "3*x" : "y = 3*x";
                    if (isEdited) {
                        QarZebParser::Create(relation, root, 0)->Validate(text, &candidates);
                    } else {
                        relation->Modify(&candidates, text, root, QarZeb::True);
                        relation->Activate();
                    }
                });
                plate.x->Valuate(0.1);
                EXPECT_TRUE(isSynchronous || plate.Get().Update() == S_OK);
                EXPECT_EQ(Shown(plate.y), "300mm");
                EXPECT_TRUE(relation->IsUpdated());
            }
}

TEST(ChangingListener, MayGiveACheckAnotherText)
{
    Plate plate;
    const QarIZebCheck_var check = plate.AddCheck("x < 60mm");
    const QarIZebRelationExp_var relation = check;
    const Listener listener(check->GetResultParameter(), [&] {
        // At 100mm the check fails under its first text, and the new limit of 200mm makes it true.
        // Below 60mm the text stays as it is.
        if (ValueOf(plate.x) < 0.06) return;
        QarListValQarBaseUnknown_var candidates = plate.Parameters();
        relation->Modify(&candidates, "x < 200mm", plate.Get().GetLiteralsRoot(), QarZeb::True);
        relation->Activate();
    });
    plate.x->Valuate(0.1);
    EXPECT_EQ(Shown(check->GetResultParameter()), "true");
}

TEST(ChangingListener, MayHearOfTheResultOfACheck)
{
    Plate plate;
    const QarIZebCheck_var check = plate.AddCheck("x < 60mm");
    // 100mm makes the result false, the listener answers with 50mm, and the check has to run again
    // to be true.
    const Listener listener(check->GetResultParameter(), [&] { LimitTo50mm(plate.x); });
    plate.x->Valuate(0.1);
    EXPECT_EQ(Shown(plate.x) + " " + Shown(check->GetResultParameter()), "50mm true");
}

TEST(ChangingListener, MayHearOfTheEndOfAnEvaluation)
{
    Plate plate;
    const QarIZebRelation_var formula = plate.AddFormula(plate.y, "2*x");
    // Hears the formula's own event instead of that of y, so the first result of 200mm has to be
    // followed by a second evaluation.
    const Listener listener(formula, QarIRelationEvents_var(formula)->GetEvaluateNotification(),
                            [&] { LimitTo50mm(plate.x); });
    plate.x->Valuate(0.1);
    EXPECT_EQ(Shown(plate.y), "100mm");
    EXPECT_TRUE(formula->IsUpdated());
}

TEST(ChangingListener, MayHearOfAListThatARuleFills)
{
    Plate plate;
    const QarIZebParm_var list = plate.AddList("Both");
    // The list is filled first, so x changes while y is still to be given.
    const QarIZebRelation_var rule = plate.AddRule("Both = List(x, 3*x)\ny = 2*x");
    const Listener listener(list, [&] { LimitTo50mm(plate.x); });
    plate.x->Valuate(0.1);
    EXPECT_EQ(Shown(plate.y), "100mm");
    EXPECT_TRUE(rule->IsUpdated());
}

TEST(ChangingListener, MayChooseAnotherRowOfATable)
{
    Plate plate;
    // The first row is the heading, so row 3 holds 150mm. That is over the 120mm of the listener,
    // which turns to row 2 with its 100mm and leaves it there.
    const KnownTable table(plate, {{"y (mm)"}, {"50"}, {"100"}, {"150"}});
    table.Bind();
    const QarIZebParm_var row = table->ConfigurationParameter();
    const Listener listener(plate.y, [&] {
        if (ValueOf(plate.y) > 0.12) row->Valuate(2);
    });
    row->Valuate(3);
    EXPECT_EQ(Shown(row) + " " + Shown(plate.y), "2 100mm");
    EXPECT_TRUE(table.Relation()->IsUpdated());
}

TEST(ChangingListener, MayChangeTheValueOfEquivalentDimensions)
{
    Plate plate;
    const QarISpecObject_var feature =
        QarStartUps::Find("EquivalentDimensions")->Instanciate("", plate.Get().Containers().front());
    const QarIZebRelation_var relation = plate.Place(feature);
    QarIParmRestore_var(feature)->Restore();
    QarIEquivalentDimensions_var(relation)->SetEqDimType(QarParmDictionary::LengthType);
    // Both are outputs, and the value they share is the first input, counted from 1 below. Setting
    // it to 100mm reaches x, whose listener sets it to 50mm, and y must follow too.
    relation->Add(plate.x, QarIZebArg::Out);
    relation->Add(plate.y, QarIZebArg::Out);
    relation->Activate();
    const QarIZebParm_var value = (*relation->InParameters())[1];
    const Listener listener(plate.x, [&] { LimitTo50mm(value); });
    value->Valuate(0.1);
    EXPECT_EQ(Shown(plate.x) + " " + Shown(plate.y), "50mm 50mm");
    EXPECT_TRUE(relation->IsUpdated());
}

// What the listener runs isn't run by the relation, either.
TEST(ChangingListener, MayRunAnAction)
{
    Plate plate;
    const QarIZebRelation_var formula = plate.AddFormula(plate.y, "2*x");
    // Its parameter is an output that is read as well: run on x at 100mm, it finds more than 50mm
    // and writes 50mm.
    const QarIZebFunction_var action = plate.AddAction("limited : #Out Length", "if limited > 50mm { limited = 50mm }");
    const Listener listener(plate.y, [&] {
        QarListValQarBaseUnknown_var arguments{plate.x};
        action->Run(&arguments, NULL_var, nullptr);
    });
    plate.x->Valuate(0.1);
    EXPECT_EQ(Shown(plate.y), "100mm");
    EXPECT_TRUE(formula->IsUpdated());
}

TEST(ChangingListener, StartsNoRuleAgainThatOnlyFollowsItself)
{
    Plate plate;
    const QarIZebRelation_var action = plate.AddAction("grown : #Out Length", "grown = grown + 1mm");
    action->Rename("Grow");
    // The rule changes its own input. If it started again for that, x would grow on and on; so y
    // keeps twice the 100mm that were read, and x ends at 101mm.
    plate.AddRule("y = 2*x\nGrow.Run(x)", {action});
    int calls = 0;
    // Added after the rule, so it counts just the change by the test and the one by Grow, two in
    // all.
    const Listener listener(plate.x, [&] { ++calls; });
    plate.x->Valuate(0.1);
    EXPECT_EQ(Shown(plate.x) + " " + Shown(plate.y), "101mm 200mm");
    EXPECT_EQ(calls, 2);
}

TEST(ChangingListener, ComesToAnEndThatIsTold)
{
    for (const auto& [name, add, hasOutput] : kinds)
        for (const bool isSynchronous : {true, false}) {
            if (!isSynchronous && !hasOutput) continue;
            SCOPED_TRACE(name);
            SCOPED_TRACE(isSynchronous);
            ShownBoxes user;
            Plate plate;
            const QarIZebRelation_var relation = add(plate);
            relation->SetSynchronous(QarZeb::Boolean(isSynchronous));
            int calls = 0;
            // Gives x another value at each call, 1mm, 2mm, 3mm and so on, so y never settles.
            const Listener listener(plate.y, [&] { plate.x->Valuate(0.001 * ++calls); });
            plate.x->Valuate(0.1);
            if (isSynchronous) {
                // Without an update the failure is told in a delayed message, which has to be
                // shown before its text can be searched. An update returns E_FAIL instead.
                QarZebValueServices::ShowDelayedMessages();
                EXPECT_GE(user.text.SearchSubString("The relation depends on itself"), 0) << user.text.CastToCharPtr();
            } else {
                EXPECT_EQ(plate.Get().Update(), E_FAIL);
            }
            // The relation must allow more than ten rounds before it gives up, but has to give up
            // before fifty.
            EXPECT_GT(calls, 10);
            EXPECT_LT(calls, 50);
            EXPECT_FALSE(relation->IsUpdated());
        }
}

TEST(ChangingListener, LeavesValuesThatStayWhenTheDocumentIsOpenedAgain)
{
    for (const auto& [name, add, hasOutput] : kinds) {
        SCOPED_TRACE(name);
        Plate plate;
        add(plate);
        {
            // Gone before the document is saved, so nothing corrects the values after it is opened
            // again.
            const Listener listener(plate.y, [&] { LimitTo50mm(plate.x); });
            plate.x->Valuate(0.1);
        }
        plate.SaveAndReopen();
        // Found anew by name, since the members of plate were made before the document was
        // reopened.
        const QarIZebParm_var x = plate.Find("x"), y = plate.Find("y");
        EXPECT_EQ(Shown(x) + " " + Shown(y), "50mm 100mm");
        EXPECT_EQ(plate.Get().Update(), S_OK);
        EXPECT_EQ(Shown(x) + " " + Shown(y), "50mm 100mm");
        x->Valuate(0.02);
        EXPECT_EQ(Shown(y), "40mm");
    }
}

TEST(ChangingListener, MayChangeAnotherDocument)
{
    // Declared before the plate that reads from it, so it is destroyed after that.
    KnownDocument other;
    const QarIZebParm_var width = other.AddLength("width", 0.01), area = other.AddLength("area", 0);
    const QarIZebRelation_var own = other.AddFormula(area, "3*width");
    Plate plate;
    QarListValQarBaseUnknown_var candidates{width};
    const QarIZebRelationFactory_var factory = plate.Get().Containers().front();
    const QarIZebRelation_var formula = plate.Place(factory->CreateFormula(
        "", "", "", plate.y, &candidates, "2*width", plate.Get().GetLiteralsRoot(), QarZeb::True));
    // The listener on a parameter of one document lowers the width in the other: at 50mm, area
    // gets 150mm there and y 100mm here.
    const Listener listener(plate.y, [&] { LimitTo50mm(width); });
    width->Valuate(0.1);
    for (const bool isUpdated : {false, true}) {
        SCOPED_TRACE(isUpdated);
        EXPECT_TRUE(!isUpdated || plate.Get().Update() == S_OK);
        EXPECT_EQ(Shown(width) + " " + Shown(area) + " " + Shown(plate.y), "50mm 150mm 100mm");
        EXPECT_TRUE(own->IsUpdated());
        EXPECT_TRUE(formula->IsUpdated());
    }
}

namespace
{
// What may go wrong in a listener, and a part of what the user is told.
const struct {
    const char* name;
    void (*act)(Plate& plate);
    const char* told;
} mistakes[] = {
    {"a refused value", [](Plate& plate) { plate.other->Valuate("1kg"); }, "can't take the value 1kg"},
    {"an action that fails",
     [](Plate& plate) {
         const QarIZebFunction_var action = plate.AddAction("", "other = 1mm*sqrt(-1)");
         QarListValQarBaseUnknown_var arguments;
         action->Run(&arguments, NULL_var, nullptr);
     },
     "Action.1"},
    {"an evaluation that fails", [](Plate&) { QarDuvEvaluationError(QarIZebNaming_var(), "It is too wide.").Throw(); },
     "It is too wide."},
    {"an error that is thrown", [](Plate&) { QarError::Throw((new QarError)->Setup("It has no place.", 0)); },
     "It has no place."},
    {"an exception of the host", [](Plate&) { throw std::runtime_error("of the host"); }, "|"},
};
} // namespace

TEST(ChangingListener, AnswersForItsOwnErrors)
{
    for (const auto& [name, add, hasOutput] : kinds)
        for (const auto& [mistake, act, told] : mistakes)
            for (const bool isSynchronous : {true, false}) {
                if (!isSynchronous && !hasOutput) continue;
                SCOPED_TRACE(std::string(name) + ": " + mistake + (isSynchronous ? "" : " in an update"));
                ShownBoxes user;
                Plate plate;
                const QarIZebRelation_var relation = add(plate);
                relation->SetSynchronous(QarZeb::Boolean(isSynchronous));
                int heard = 0;
                // The one that fails is added first. The other has to hear the event all the same,
                // and exactly once, since the mistake of a listener is no reason to run the
                // relation again.
                const Listener failing(plate.y, [&] { act(plate); }), next(plate.y, [&] { ++heard; });
                plate.x->Valuate(0.1);
                EXPECT_TRUE(isSynchronous || plate.Get().Update() == S_OK);
                EXPECT_EQ(Shown(plate.y), "200mm");
                EXPECT_TRUE(relation->IsUpdated());
                EXPECT_EQ(heard, 1);
                QarZebValueServices::ShowDelayedMessages();
                EXPECT_GE(user.text.SearchSubString(told), 0) << user.text.CastToCharPtr();
                // The user is told of the mistake, but the relation's name must not appear, as it
                // isn't the relation that failed. A negative place means not found.
                EXPECT_LT(user.text.SearchSubString(relation->Name()), 0) << user.text.CastToCharPtr();
            }
}

TEST(ChangingListener, AnswersForItsOwnErrorsWhenAResultIsShownOrAFormulaUpdated)
{
    for (const auto& [mistake, act, told] : mistakes)
        for (const bool isSynchronous : {true, false})
            for (const char* event : {"OnChangeVisu", "QarSpecUpdate"}) {
                SCOPED_TRACE(std::string(mistake) + (isSynchronous ? "" : " in an update") + " at " + event);
                ShownBoxes user;
                Plate plate;
                const QarIZebRelation_var formula = plate.AddFormula(plate.y, "2*x");
                formula->SetSynchronous(QarZeb::Boolean(isSynchronous));
                const Listener failing(plate.y, event, [&] { act(plate); }), next(formula, event, [&] { act(plate); });
                plate.x->Valuate(0.1);
                EXPECT_TRUE(isSynchronous || plate.Get().Update() == S_OK);
                EXPECT_EQ(Shown(plate.y), "200mm");
                EXPECT_TRUE(formula->IsUpdated());
                QarZebValueServices::ShowDelayedMessages();
                EXPECT_GE(user.text.SearchSubString(told), 0) << user.text.CastToCharPtr();
                EXPECT_LT(user.text.SearchSubString(formula->Name()), 0) << user.text.CastToCharPtr();
            }
}

TEST(ChangingListener, MayAskForItsOwnErrors)
{
    ShownBoxes user;
    Plate plate;
    const QarIZebRelation_var formula = plate.AddFormula(plate.y, "2*x");
    int errors = 0;
    // The second listener fails while z is being set, within the error scope of the first. The
    // error is counted before that scope ends, and the user is told nothing of it.
    const Listener listener(plate.y,
                            [&] {
                                const QarErrorScope own(QarErrorScope::Forget);
                                plate.z->Valuate(0.1);
                                errors += QarDuvErrorManager::Instance()->ErrorCount(QarJUXError::ClassName());
                            }),
        called(plate.z, [&] { plate.other->Valuate("1kg"); });
    plate.x->Valuate(0.1);
    EXPECT_EQ(errors, 1);
    EXPECT_TRUE(formula->IsUpdated());
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.text, "");
}

// The host has caused the event himself, so he gets the exception.
TEST(ChangingListener, KeepsNobodyFromFollowingWhenItThrows)
{
    Plate plate;
    const Listener failing(plate.x, [] { throw std::runtime_error("of the host"); });
    // Added between the two listeners: the formula and the second listener both come after the one
    // that throws, and must still hear of x before the exception reaches the caller.
    plate.AddFormula(plate.y, "2*x");
    int heard = 0;
    const Listener next(plate.x, [&] { ++heard; });
    EXPECT_THROW(plate.x->Valuate(0.1), std::runtime_error);
    EXPECT_EQ(Shown(plate.x) + " " + Shown(plate.y), "100mm 200mm");
    EXPECT_EQ(heard, 1);
}
