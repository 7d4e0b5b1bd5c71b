/*
 * Checks relations of the plane that read Width from the wing and Length from the body while those
 * documents are closed, changed, undone or lack an object. The tests build a Hangar with these
 * documents, add a relation, and then save, close, change and open in a chosen order. They compare
 * the result that the plane shows, and mostly also the messages that the user was given. Rules
 * that append to a list or go on from their own last result show whether a relation has run once
 * too often.
 */
#include "Hangar.h"
#include "QarCallbackManager.h"
#include "QarFiles.h"
#include "QarIDesignTable.h"
#include "QarIParmEvents.h"
#include "QarIParmTolerance.h"
#include "QarIZebRelationExp.h"

#include <algorithm>
#include <array>
#include <fstream>

// Relations of a part whose inputs lie in others, which aren't always open.

namespace
{
using Parameters = QarListValQarBaseUnknown_var;

// Width and Length are 1mm and 2mm first, and 10mm and 20mm once the plane was closed.
const struct {
    const char* name;
    void (*add)(Hangar&);
    // Differs from the result before the closing, so a relation that didn't follow is noticed: 1mm
    // + 2mm = 3mm becomes 10mm + 20mm = 30mm.
    const char* result;
} readers[] = {
    {"formula", [](Hangar& hangar) { hangar.AddFormula(); }, "30mm"},
    {"rule", [](Hangar& hangar) { hangar.AddRule("if Width > 5mm { Sum = Width + Length }"); }, "30mm"},
    {"check",
     [](Hangar& hangar) {
         Parameters candidates = hangar.Candidates();
         // True at first, as 3mm < 5mm, and false for 30mm.
         hangar.Root()->Append(hangar.Factory()->CreateCheck("", "", "", &candidates, "Width + Length < 5mm",
                                                             hangar.Root(), QarZeb::True));
     },
     "false"},
    {"law",
     [](Hangar& hangar) {
         hangar.AddLaw("Value = Place + Width + Length");
         // Reads the law's own output, where Place is 1mm: 1mm + 10mm + 20mm = 31mm.
         hangar.AddFormula("Value");
     },
     "31mm"},
    {"list",
     [](Hangar& hangar) {
         hangar.Root()->Append(
             QarIZebParmFactory_var(hangar.Factory())->CreateParm(QarParmDictionary::ListType, "Sizes"));
         hangar.AddRule("Sizes = List(1 * Width, 1 * Length)");
         hangar.AddFormula("Sizes.Sum()");
     },
     "30mm"},
    {"list of another part",
     [](Hangar& hangar) {
         hangar.AddListToWing();
         // The list in the wing holds the Width, so its sum is 10mm and Length adds 20mm.
         hangar.AddFormula("Sizes.Sum() + Length");
     },
     "30mm"},
    {"argument of a law",
     [](Hangar& hangar) {
         hangar.AddLaw("Value = 2*Place");
         // The law reads nothing from other documents here, its argument does: 2*20mm + 10mm =
         // 50mm.
         hangar.AddFormula("Law.1.Evaluate(Length) + Width");
     },
     "50mm"},
    {"called law",
     [](Hangar& hangar) {
         hangar.AddLaw("Value = Place + Width + Length");
         hangar.AddFormula("Law.1.Evaluate(5mm)");
     },
     "35mm"},
    {"called law that is switched off",
     [](Hangar& hangar) {
         // Switching a law off stops it from writing Value, but it can still be called: 5mm + 10mm
         // + 20mm = 35mm.
         hangar.AddLaw("Value = Place + Width + Length")->Desactivate();
         hangar.AddFormula("Law.1.Evaluate(5mm)");
     },
     "35mm"},
    {"design table",
     [](Hangar& hangar) {
         const QarUnicodeString file = hangar.Path("sizes.txt");
         std::ofstream(QarNativePath(file)) << "Width (mm)\tLength (mm)\n1\t2\n3\t4\n";
         const QarIDesignTable_var table = hangar.Factory()->CreateDesignTable("", "", file, 1, 0);
         hangar.Root()->Append(table);
         const Parameters candidates = hangar.Candidates();
         EXPECT_EQ(table->AutomaticAssociations(hangar.Root(), NULL_var, &candidates), 2);
         QarIZebRelation_var(table)->Activate();
         // The second row gives 3mm and 4mm. The table writes Width and Length, so what was set
         // while the plane was closed must give way to the row: 7mm, not 30mm.
         table->ConfigurationParameter()->Valuate(2);
         hangar.AddFormula();
     },
     "7mm"},
    {"equivalent dimensions",
     [](Hangar& hangar) {
         const QarIZebRelation_var relation = hangar.Factory()->CreateEquivalentDimensions("", "", "");
         hangar.Root()->Append(relation);
         for (const QarIZebParm_var& output : {hangar.Width(), hangar.Length()}) relation->Add(output, QarIZebArg::Out);
         relation->Activate();
         // Setting the shared value to 5mm sets both outputs. As with the table, they win over the
         // 10mm and 20mm set meanwhile: 5mm + 5mm.
         QarIZebParm_var((*relation->InParameters())[1])->Valuate(0.005);
         hangar.AddFormula();
     },
     "10mm"},
};
} // namespace

TEST(AwaitedDocument, IsAwaitedInSilenceInWhateverOrderAllAreOpened)
{
    for (const char* type : {"QarPart", "QarProduct"})
        for (const auto& [name, add, result] : readers) {
            std::array<std::string, 3> order = {"body", "plane", "wing"};
            // Each document comes first once: body, plane, wing, then plane, wing, body, then
            // wing, body, plane.
            for (std::size_t i = 0; i < order.size(); ++i, std::ranges::rotate(order, order.begin() + 1)) {
                SCOPED_TRACE(std::string(type) + ", " + name + ": " + order[0] + ", " + order[1] + ", " + order[2]);
                ShownBoxes user;
                Hangar hangar(type);
                add(hangar);
                for (const std::string& document : order) hangar.Save(document);
                // The plane goes first, so its relation can't follow the two changes and has to
                // catch up when it is opened.
                hangar.Close("plane");
                hangar.Width()->Valuate(0.01);
                hangar.Length()->Valuate(0.02);
                for (const char* document : {"wing", "body"}) {
                    hangar.Save(document);
                    hangar.Close(document);
                }
                for (const std::string& document : order) {
                    hangar.Open(document);
                    // Asked after each opening, because a relation whose inputs are still partly
                    // closed must wait without a message, and not just be quiet in the end.
                    EXPECT_EQ(Told(user), "") << "after " << document;
                }
                EXPECT_STREQ(hangar.Shown().CastToCharPtr(), result);
            }
        }
}

// Opening the fleet gives the wing another Width.
TEST(AwaitedDocument, IsAwaitedInSilenceWhileOthersFollow)
{
    ShownBoxes user;
    Hangar hangar("QarPart");
    hangar.AddFormula();
    const QarIZebParm_var span = MakeLength(hangar.New("fleet"), "Span", 0.002);
    // A sum with one input, so the wing's Width follows the fleet's Span: 2mm now, 50mm once the
    // fleet has been opened again.
    MakeSum(hangar.Get("wing"), "Follower", {span}, hangar.Width())->Activate();
    for (const char* document : {"fleet", "wing", "body", "plane"}) hangar.Save(document);
    for (const char* document : {"wing", "body", "plane"}) hangar.Close(document);
    span->Valuate(0.05);
    hangar.Save("fleet");
    hangar.Close("fleet");
    // The wing comes with a Width of 2mm, the fleet then makes it 50mm, and the body brings the
    // Length last: 50mm + 2mm = 52mm. The formula must be silent while Length is awaited.
    for (const char* document : {"plane", "wing", "fleet", "body"}) hangar.Open(document);
    EXPECT_EQ(Told(user), "");
    EXPECT_STREQ(hangar.Shown().CastToCharPtr(), "52mm");
}

TEST(AwaitedDocument, IsNamedWhenAValueChangesMeanwhile)
{
    const struct {
        const char* name;
        void (*leave)(Hangar&);
        const char* told;
        void (*comeBack)(Hangar&);
        const char* result;
    } absences[] = {
        {"closed",
         [](Hangar& hangar) {
             // Saved first, so that there is a file and the message can ask for that document by
             // name.
             hangar.Save("body");
             hangar.Close("body");
         },
         "Open \"body\", which", [](Hangar& hangar) { hangar.Open("body"); }, "6mm"},
        {"both closed, the plane opened again",
         [](Hangar& hangar) {
             for (const char* document : {"body", "plane"}) {
                 hangar.Save(document);
                 hangar.Close(document);
             }
             hangar.Open("plane");
         },
         "Open \"body\", which", [](Hangar& hangar) { hangar.Open("body"); }, "6mm"},
        {"closed without file", [](Hangar& hangar) { hangar.Close("body"); }, "document that had no file",
         [](Hangar&) {}, "3mm"},
        {"undone", [](Hangar& hangar) { hangar.Get("body").Undo(); }, "is missing",
         [](Hangar& hangar) { hangar.Get("body").Redo(); }, "6mm"},
    };
    for (const bool isLawCalled : {false, true})
        for (const auto& [name, leave, told, comeBack, result] : absences) {
            SCOPED_TRACE(std::string(name) + (isLawCalled ? ", read by a law" : ""));
            ShownBoxes user;
            Hangar hangar("QarPart");
            if (isLawCalled) hangar.AddLaw("Value = Place + Width + Length");
            hangar.AddFormula(isLawCalled ? "Law.1.Evaluate(0mm)" : "Width + Length");
            hangar.Get("plane").CloseUndoStep();
            leave(hangar);
            EXPECT_EQ(Told(user), "");
            // Both changes must be told, not just the first, and the result stays at the 3mm from
            // before the absence.
            for (const double width : {0.003, 0.004}) {
                hangar.Width()->Valuate(width);
                const std::string shown = Told(user);
                EXPECT_NE(shown.find(told), std::string::npos) << shown;
                EXPECT_STREQ(hangar.Shown().CastToCharPtr(), "3mm");
            }
            comeBack(hangar);
            EXPECT_EQ(Told(user), "");
            // The last width of 4mm and the Length of 2mm give 6mm. A body closed without a file
            // doesn't return, so there the 3mm remain.
            EXPECT_STREQ(hangar.Shown().CastToCharPtr(), result);
        }
}

// A product goes on with the last values of another document, but doesn't know its lists while that is closed. Of
// deleted ones it has a copy.
TEST(AwaitedDocument, IsNeededByAProductForItsLists)
{
    const struct {
        void (*leave)(Hangar&);
        // An empty text stands for no message at all. Meanwhile the product shows its former 1mm +
        // 2mm while the wing is closed, but 1mm + 20mm from its copy of a deleted list.
        const char *told, *meanwhile;
        void (*comeBack)(Hangar&);
    } absences[] = {
        {[](Hangar& hangar) { hangar.Close("wing"); }, "Open \"wing\", which", "3mm",
         [](Hangar& hangar) { hangar.Open("wing"); }},
        {[](Hangar& hangar) { QarDelete(QarISpecObject_var(hangar.Find("wing", "Sizes"))); }, "", "21mm",
         [](Hangar& hangar) { hangar.Get("wing").Undo(); }},
        {[](Hangar& hangar) {
             // Ends with the list deleted as in the case before, but by way of a redo, which must
             // leave a copy as well.
             QarDelete(QarISpecObject_var(hangar.Find("wing", "Sizes")));
             hangar.Get("wing").Undo();
             hangar.Get("wing").Redo();
         },
         "", "21mm", [](Hangar& hangar) { hangar.Get("wing").Undo(); }},
    };
    for (const auto& [leave, told, meanwhile, comeBack] : absences) {
        SCOPED_TRACE(told);
        ShownBoxes user;
        Hangar hangar("QarProduct");
        hangar.AddListToWing();
        hangar.AddFormula("Sizes.Sum() + Length");
        hangar.Save("wing");
        // Begins after the list and the formula were made, so that the undo in comeBack takes back
        // just the deletion.
        hangar.Get("wing").EnableUndo(1);
        leave(hangar);
        // Throws away what the absence itself has told, as only the change of Length counts here.
        Told(user);
        hangar.Length()->Valuate(0.02);
        const std::string shown = Told(user);
        EXPECT_TRUE(*told ? shown.find(told) != std::string::npos : shown.empty()) << shown;
        EXPECT_STREQ(hangar.Shown().CastToCharPtr(), meanwhile);
        comeBack(hangar);
        EXPECT_STREQ(hangar.Shown().CastToCharPtr(), "21mm");
    }
}

// The plane has put the length into a list of the wing, which a rule there fills, too.
TEST(AwaitedDocument, OutdatesNobodyWhoOnlyFillsAListThatHoldsItsValue)
{
    Hangar hangar("QarProduct", "QarProduct");
    hangar.AddListToWing();
    hangar.AddRule("Sizes.Append(Length)");
    Parameters candidates{MakeLength(hangar.Get("wing"), "Depth", 0.003), hangar.Find("wing", "Sizes")};
    const QarIZebRelationFactory_var factory = hangar.Get("wing").Containers().front();
    const QarIParmPublisher_var root = hangar.Get("wing").GetLiteralsRoot();
    const QarIZebRelation_var rule =
        factory->CreateProgram("", "", "", &candidates, "Sizes.Append(Depth)", root, QarZeb::True);
    root->Append(rule);
    // Saved before the change, so the reopened body brings the former Length back and an item of
    // the wing's list has another value than before.
    hangar.Save("body");
    hangar.Length()->Valuate(0.02);
    hangar.Close("body");
    hangar.Open("body");
    // The wing's rule appends to the list and doesn't read it, so a changed item is no reason to
    // run again.
    EXPECT_TRUE(rule->IsUpdated());
    const QarIList_var sizes = hangar.Find("wing", "Sizes");
    const int size = sizes->GetSize();
    // The list counts from 1, so this is Depth. Its item leaves the list, and a rule that ran
    // again would have made the size differ by something else than one.
    QarDelete(candidates[1]);
    EXPECT_EQ(sizes->GetSize(), size - 1) << "the rule has filled the list again";
}

TEST(AwaitedDocument, IsNoReasonToAppendAtEachOpening)
{
    for (const char* type : {"QarPart", "QarProduct"}) {
        SCOPED_TRACE(type);
        Hangar hangar(type);
        hangar.AddFilledList("Counts.Append(1*Width)");
        EXPECT_EQ(hangar.CountAppended(), 1);
        // The rule has lost its input for good, so at each opening it finds less than it was made
        // with, which must not count as a change.
        QarDelete(QarISpecObject_var(hangar.Width()));
        for (const char* name : {"wing", "plane"}) hangar.Save(name);
        // Three rounds in which the plane is opened before the wing and has to wait for it, then
        // two in which the wing stays open.
        for (const bool isWingClosed : {true, true, true, false, false}) {
            hangar.Close("plane");
            if (isWingClosed) hangar.Close("wing");
            hangar.Open("plane");
            if (isWingClosed) hangar.Open("wing");
            EXPECT_EQ(hangar.CountAppended(), 1);
            // The next round starts from what this one has left, so items appended by mistake
            // would add up.
            hangar.Save("plane");
        }
    }
}

// A rule that goes on from its own last result does so only for what has changed.
TEST(AwaitedDocument, IsNoReasonToGoOnCountingAtEachOpening)
{
    static const struct {
        // Sum starts at 0mm. The third rule first gives 2*0 + 1 + 2 = 3mm, then 2*3 + 10 + 2 =
        // 18mm. The second adds a constant and reads Width just in its condition, which is enough
        // to make it run again.
        const char *rule, *first, *second; // the sum for a Width of 1mm, and once it has become 10mm
    } rules[] = {
        {"if Width < 0mm { Sum = 0mm } Sum = Sum + Width", "1mm", "11mm"},
        {"if Width < 0mm { Sum = 0mm } Sum = Sum + 1mm", "1mm", "2mm"},
        {"if Width < 0mm { Sum = 0mm } Sum = 2*Sum + Width + Length", "3mm", "18mm"},
    };
    for (const char* type : {"QarPart", "QarProduct"})
        for (const auto& [rule, first, second] : rules) {
            SCOPED_TRACE(std::string(type) + ": " + rule);
            Hangar hangar(type);
            hangar.AddRule(rule);
            const auto reopen = [&](std::vector<std::string> closed, const char* expected) {
                for (const std::string& name : closed) {
                    hangar.Save(name);
                    hangar.Close(name);
                }
                for (const std::string& name : closed) {
                    hangar.Open(name);
                    // A rule that wrongly took itself for outdated would run here and raise the
                    // sum.
                    hangar.Get(name).Update();
                }
                EXPECT_STREQ(hangar.Shown().CastToCharPtr(), expected) << closed.front() << " of " << closed.size();
            };
            const std::vector<std::string> ways[] = {
                {"plane"}, {"wing"}, {"plane", "wing"}, {"wing", "plane"}, {"body", "plane", "wing"}};
            for (const std::vector<std::string>& way : ways) reopen(way, first);
            hangar.Save("plane");
            hangar.Close("plane");
            // Changed while the plane is closed, so the rule has to notice on opening that Width
            // isn't what it last computed with, and go on exactly once.
            hangar.Width()->Valuate(0.01);
            hangar.Open("plane");
            EXPECT_STREQ(hangar.Shown().CastToCharPtr(), second);
            // Now that 10mm has been taken in, the same ways of closing and opening must leave the
            // sum alone again.
            for (const std::vector<std::string>& way : ways) reopen(way, second);
        }
}

// Also when nobody has saved it.
TEST(AwaitedDocument, GetsWhatARuleHasComputedMeanwhile)
{
    static const struct {
        // Length of 20mm isn't below 5mm, so the first rule hides Width and keeps its 1mm. The
        // third has run once for 2mm, 1 + 2 = 3mm, and goes on to 3 + 20 = 23mm.
        const char *rule, *result; // the width for a Length of 20mm
    } rules[] = {
        {"Width.Show = Length < 5mm", "1mm, hidden"},
        {"Width = 2*Length Message(\"x\")", "40mm"},
        {"if Length < 0mm { Width = 0mm } Width = Width + Length", "23mm"},
    };
    for (const auto& [rule, result] : rules)
        for (const bool isClosedFirst : {true, false}) {
            SCOPED_TRACE(std::string(rule) + (isClosedFirst ? ", closed first" : ""));
            Hangar hangar("QarProduct");
            hangar.AddRule(rule);
            // The file holds the Width from before the change. Whether the rule runs after the
            // closing or before it, unsaved, the reopened wing is behind and has to be given the
            // result.
            hangar.Save("wing");
            if (isClosedFirst) hangar.Close("wing");
            hangar.Length()->Valuate(0.02);
            if (!isClosedFirst) hangar.Close("wing");
            hangar.Open("wing");
            const QarUnicodeString shown = hangar.Width()->Show() + (hangar.Width()->IsHidden() ? ", hidden" : "");
            EXPECT_STREQ(shown.CastToCharPtr(), result);
        }
}

TEST(AwaitedDocument, MakesARuleGoOnForMoreThanAnotherValue)
{
    static const struct {
        // Adds 0mm in the first run, so the result shows just what the change adds.
        const char* read;
        void (*change)(Hangar&);
        const char* result;
    } changes[] = {
        {"Width.ToleranceMax", [](Hangar& hangar) { QarIParmTolerance_var(hangar.Width())->SetMaximumTolerance(0.1); },
         "0.1mm"},
        {"Law.1.Evaluate(0mm)",
         [](Hangar& hangar) {
             const QarIParmPublisher_var root = hangar.Get("wing").GetLiteralsRoot();
             const QarIZebRelationExp_var law = QarZebFindChild(root, "Law.1", IID_QarIZebRelationExp);
             Parameters candidates{hangar.Find("wing", "Place"), hangar.Find("wing", "Value")};
             // The law was 2*0mm = 0mm and becomes 0mm + 7mm. No parameter that the rule reads has
             // another value, yet it must go on.
             EXPECT_TRUE(law->Modify(&candidates, "Value = Place + 7mm", root, QarZeb::True));
         },
         "7mm"},
    };
    for (const auto& [read, change, result] : changes) {
        SCOPED_TRACE(read);
        Hangar hangar("QarProduct");
        hangar.AddLaw("Value = 2*Place", "wing");
        hangar.AddRule((std::string("if Length < 0mm { Sum = 0mm } Sum = Sum + ") + read).c_str());
        for (const char* document : {"wing", "plane"}) hangar.Save(document);
        hangar.Close("plane");
        // Made while the plane is closed, so the rule can learn of it only when it is opened.
        change(hangar);
        hangar.Open("plane");
        EXPECT_STREQ(hangar.Shown().CastToCharPtr(), result);
    }
}

// An undo may bring back a result, but not the inputs of another document that it was computed from.
TEST(AwaitedDocument, LeavesNoFormerResultOfADeletedLaw)
{
    void (*const changes[])(Hangar & hangar, const QarISpecObject_var& law) = {
        [](Hangar& hangar, const QarISpecObject_var& law) {
            QarDelete(law);
            // Recording starts after the deletion, so the undo below can't bring the law back,
            // though it might bring back a result from before Length was changed.
            hangar.Get("plane").EnableUndo(1);
            hangar.Find("plane", "Other")->Valuate(0.005);
            hangar.Get("plane").CloseUndoStep();
            hangar.Length()->Valuate(0.004);
            hangar.Get("plane").Undo();
        },
        [](Hangar& hangar, const QarISpecObject_var& law) {
            // The formula still follows this, to 3*4mm = 12mm. After the deletion the body's undo
            // changes Length again, and neither 12mm nor the former 6mm may stay.
            hangar.Length()->Valuate(0.004);
            hangar.Get("body").CloseUndoStep();
            QarDelete(law);
            hangar.Get("body").Undo();
        },
        [](Hangar& hangar, const QarISpecObject_var& law) {
            const QarOneChange one;
            hangar.Length()->Valuate(0.004);
            QarDelete(law);
        },
    };
    for (const char* place : {"plane", "wing"})
        for (const auto& change : changes) {
            SCOPED_TRACE(std::string(place) + std::to_string(&change - changes));
            ShownBoxes user;
            Hangar hangar("QarPart");
            const QarISpecObject_var law = hangar.AddLaw("Value = 3*Place", place);
            hangar.AddFormula("Law.1.Evaluate(Length)");
            MakeLength(hangar.Get("plane"), "Other", 0.001);
            hangar.Get("body").CloseUndoStep();
            // The law gives 3*2mm before anything is changed.
            EXPECT_STREQ(hangar.Shown().CastToCharPtr(), "6mm");
            change(hangar, law);
            // Without the law there is no value to show, whatever the undo has restored.
            EXPECT_STREQ(hangar.Shown().CastToCharPtr(), "");
        }
}

// Nobody has a copy of a list or a law that was deleted meanwhile.
TEST(AwaitedDocument, IsToldOnceToLackAnObject)
{
    for (const char* type : {"QarPart", "QarProduct"})
        for (const char* text : {"Sizes.Sum() + Length", "Law.1.Evaluate(0mm) + Length"})
            for (const bool isWingLast : {false, true}) {
                SCOPED_TRACE(std::string(type) + ", " + text + (isWingLast ? ", the wing last" : ""));
                ShownBoxes user;
                Hangar hangar(type);
                hangar.AddListToWing();
                hangar.AddLaw("Value = 2*Place", "wing");
                hangar.AddFormula(text);
                for (const char* document : {"wing", "body", "plane"}) hangar.Save(document);
                hangar.Close("plane");
                // Deleted while the plane is closed, and the wing is then saved without them, so
                // the plane's file refers to objects that no opening brings back.
                QarDelete(QarISpecObject_var(hangar.Find("wing", "Sizes")));
                QarDelete(QarZebFindChild(hangar.Get("wing").Root(), "Law.1", IID_QarISpecObject));
                hangar.Save("wing");
                hangar.Close("wing");
                // The formula is closed along with the plane, so nobody misses the objects yet.
                EXPECT_EQ(Told(user), "");
                for (const char* document : {isWingLast ? "plane" : "wing", isWingLast ? "wing" : "plane"})
                    hangar.Open(document);
                EXPECT_NE(Told(user).find("is missing"), std::string::npos);
                // Saving keeps the knowledge that the object is missing, so the next opening has
                // nothing new to tell.
                hangar.Save("plane");
                hangar.Close("plane");
                hangar.Open("plane");
                EXPECT_EQ(Told(user), "");
            }
}

// What relations have to follow is no step, and leaves what can be done again.
TEST(AwaitedDocument, LeavesTheStepsOfThoseThatFollowLater)
{
    Hangar hangar("QarProduct");
    QarDocument& plane = hangar.Get("plane");
    const QarIZebRelation_var rule = hangar.AddRule("if Width < 0mm { Sum = 0mm } Sum = Sum + Width");
    // Makes the rule wait for an update, so that the change of Width below merely outdates it.
    rule->SetSynchronous(QarZeb::False);
    // Runs the rule once before recording starts, so that nothing of it gets into the step with
    // the name.
    plane.Update();
    plane.EnableUndo(1);
    plane.Root()->SetDisplayName("Jet");
    plane.CloseUndoStep();
    // Leaves one step to be done again, which a new step would drop.
    plane.Undo();
    hangar.Width()->Valuate(0.01);
    // Nothing to close: being outdated by another document isn't recorded in the plane.
    EXPECT_FALSE(plane.CloseUndoStep());
    EXPECT_TRUE(plane.Redo());
}

TEST(AwaitedDocument, MakesARuleAppendForAnItemThatHasChangedMeanwhile)
{
    Hangar hangar("QarPart");
    hangar.AddListToWing();
    const QarIList_var sizes = hangar.Find("wing", "Sizes");
    const QarIZebParm_var length = QarParmDictionary::GetVolatileFactory()->CreateLength("", 0.02);
    // Put before the Width, so item 1 is this length, which belongs to no document, and item 2 is
    // the wing's parameter.
    sizes->InsertItem(1, length);
    hangar.AddFilledList("Counts.Append(1*Sizes.Sum())");
    for (int i = 1; i <= 2; ++i) {
        // One item from the first run, and one more for each item that was changed while the plane
        // was closed.
        EXPECT_EQ(hangar.CountAppended(), i);
        hangar.Save("plane");
        hangar.Close("plane");
        const QarIZebParm_var item = QarTake(sizes->GetItem(i)); // a value of its own, and the Width
        item->Valuate(0.05);
        hangar.Open("plane");
    }
    EXPECT_EQ(hangar.CountAppended(), 3);
}

// The host opens the wing, whose last value wasn't saved, when it hears of the new result.
TEST(AwaitedDocument, IsFollowedWhenItIsOpenedByWhoHearsOfTheResult)
{
    const auto open = [](const char*, void*, QarNotification*, void* hangar, int) {
        // The document comes back in the middle of the evaluation that has just set the result.
        // This function captures nothing, so it can be passed as a plain pointer, and the hangar
        // reaches it through the callback's data.
        static_cast<Hangar*>(hangar)->Open("wing");
    };
    for (const auto& [name, add, result] : readers) {
        SCOPED_TRACE(name);
        Hangar hangar("QarProduct");
        add(hangar);
        hangar.Width()->Valuate(0.01);
        hangar.Save("wing");
        // Never saved, so the plane computes with 50mm while the wing is closed, and the reopened
        // wing has 10mm.
        hangar.Width()->Valuate(0.05);
        hangar.Close("wing");
        const QarIParmEvents_var told = hangar.Result();
        AddCallback(nullptr, told, told->GetChangeValueNotification(), QarEventMethod(+open), &hangar);
        hangar.Length()->Valuate(0.02);
        // For the readers whose result doesn't change while the wing is closed, so that the
        // callback had no occasion to open it.
        hangar.Open("wing");
        // The results are those for 10mm and 20mm as in the table of readers, so a value computed
        // with 50mm must not remain.
        EXPECT_STREQ(hangar.Shown().CastToCharPtr(), result);
    }
}
