/*
 * Listeners act from inside the notification of a change: they undo, drop or end the step in
 * progress, or throw, and the tests check what is left and what can be redone. A test builds a
 * Part, hangs Hear on an object, puts the refusal into the shared function refuse and then makes
 * the change. Hear empties refuse as it runs it, so an empty refuse afterwards shows that the
 * notification came. The set-up has to be in a closed step by then, or an undo would take it back
 * as well.
 */
#include "KnownDocument.h"
#include "QarCallbackManager.h"
#include "QarIList.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarIZebParmFactory.h"
#include "QarZebList.h"

#include <gtest/gtest.h>

#include <functional>

// A host's listener takes back a change that it doesn't want, before all have followed it.

namespace
{
std::function<void()> refuse;

void Hear(const char*, void*, QarNotification*, void*, int)
{
    // Emptied before the call, since an undo inside the refusal can notify again and would
    // otherwise start the refusal a second time.
    if (refuse) std::exchange(refuse, nullptr)();
}

// Lengths are given in metres, so x starts at 10mm, which makes y 20mm and z 21mm. A change of x
// reaches z only by way of y.
struct Part : KnownDocument {
    Part()
    {
        y = AddLength("y", 0);
        z = AddLength("z", 0);
        AddFormula(y, "2*x");
        AddFormula(z, "y + 1mm");
        Get().CloseUndoStep();
    }
    std::string State() const { return (x->Show() + " " + y->Show() + " " + z->Show()).CastToCharPtr(); }

    QarIZebParm_var x = AddLength("x", 0.01), y, z;
};

void Listen(const QarIZebParm_var& parameter)
{
    AddCallback(nullptr, parameter, QarIParmEvents_var(parameter)->GetChangeValueNotification(), QarEventMethod(&Hear));
}
} // namespace

TEST(RefusedChange, CantBeMadeAgain)
{
    const struct {
        const char* what;
        void (*refuse)(QarDocument& document);
        // What State gives after the refused change, and after a Redo that follows it. With x at
        // 10mm and 100mm undone or dropped, a Redo must not bring back 100mm, so the first rows
        // have the same text twice.
        const char *state, *redone;
    } cases[] = {
        {"undone", [](QarDocument& document) { document.Undo(); }, "10mm 20mm 21mm", "10mm 20mm 21mm"},
        {"undone after its step has ended",
         [](QarDocument& document) {
             document.CloseUndoStep("too long");
             document.Undo();
         },
         "10mm 20mm 21mm", "10mm 20mm 21mm"},
        {"dropped", [](QarDocument& document) { document.DropUndoStep(); }, "10mm 20mm 21mm", "10mm 20mm 21mm"},
        {"undone and redone at once",
         [](QarDocument& document) {
             document.Undo();
             EXPECT_FALSE(document.Redo());
         },
         "10mm 20mm 21mm", "10mm 20mm 21mm"},
        {"undone with the step before, which all have followed",
         [](QarDocument& document) {
             // The first Undo takes back the unfinished 100mm, the second the finished step from
             // 5mm to 10mm. Only the latter can be redone.
             document.Undo();
             document.Undo();
         },
         "5mm 10mm 11mm", "10mm 20mm 21mm"},
        {"only ended", [](QarDocument& document) { document.CloseUndoStep(); }, "100mm 200mm 201mm",
         "100mm 200mm 201mm"},
    };
    for (const auto& each : cases)
        for (const char* heard : {"x", "y", "z"}) {
            SCOPED_TRACE(std::string(each.what) + " by who hears of " + heard);
            Part part;
            part.x->Valuate(QarUnicodeString("5mm"));
            part.Get().CloseUndoStep();
            part.x->Valuate(QarUnicodeString("10mm"));
            part.Get().CloseUndoStep();
            Listen(part.Find(heard));
            refuse = [&] { each.refuse(part.Get()); };
            part.x->Valuate(QarUnicodeString("100mm"));
            EXPECT_FALSE(refuse);
            EXPECT_EQ(part.State(), each.state);
            part.Get().Redo();
            EXPECT_EQ(part.State(), each.redone);
            // An update would show a formula that the interrupted change had left waiting.
            part.Get().Update();
            EXPECT_EQ(part.State(), each.redone);
            part.Get().Undo();
            part.Get().Redo();
            EXPECT_EQ(part.State(), each.redone) << "as any other step";
        }
}

TEST(RefusedChange, MayBeOneOfAList)
{
    const struct {
        const char* what;
        void (*change)(const QarIList_var& list, const QarIZebParm_var& last);
    } cases[] = {
        {"other items",
         [](const QarIList_var& list, const QarIZebParm_var& last) {
             const QarIList_var other = QarMake<QarZebList>("");
             // As many items as before, but with last in both places, so item 1 would be 20mm.
             for (int i = 0; i < 2; ++i) other->SetItem(0, last);
             QarIZebParm_var(list)->ValuateObject(other);
         }},
        {"another item", [](const QarIList_var& list, const QarIZebParm_var& last) { list->SetItem(1, last); }},
        {"another order", [](const QarIList_var& list, const QarIZebParm_var&) { list->Reorder(2, 1); }},
    };
    for (const auto& [what, change] : cases) {
        SCOPED_TRACE(what);
        Part part;
        const QarIList_var list = QarIZebParmFactory_var(part.Get().Containers().front())->CreateList("Widths");
        part.Get().GetLiteralsRoot()->Append(list);
        const QarIZebParm_var last = part.AddLength("last", 0.02), first = part.AddLength("first", 0);
        // Position 0 appends: x becomes item 1 and last item 2. Each of the changes would put last
        // in the first place, and the rule would then give 20mm instead of 10mm.
        list->SetItem(0, part.x);
        list->SetItem(0, last);
        part.AddRule("first = Widths[1]");
        part.Get().CloseUndoStep();
        Listen(list);
        refuse = [&] { part.Get().Undo(); };
        change(list, last);
        EXPECT_FALSE(refuse);
        part.Get().Redo();
        EXPECT_EQ(first->Show(), "10mm");
        EXPECT_EQ(QarTake(list->GetItem(1)), part.x);
    }
}

TEST(RefusedChange, LeavesWhatOtherDocumentsCanDoAgain)
{
    Part part, other;
    other.x->Valuate(QarUnicodeString("30mm"));
    other.Get().CloseUndoStep();
    Listen(part.x);
    // Another document is undone while this one is in the midst of its change. The step there was
    // complete, so it must stay redoable.
    refuse = [&] { EXPECT_TRUE(other.Get().Undo()); };
    part.x->Valuate(QarUnicodeString("100mm"));
    EXPECT_EQ(part.State() + ", " + other.State(), "100mm 200mm 201mm, 10mm 20mm 21mm");
    EXPECT_TRUE(other.Get().Redo());
    EXPECT_EQ(other.State(), "30mm 60mm 61mm");
}

// The formula of the deleted parameter, which goes with it, would come back alone.
TEST(RefusedChange, IsNoDeletionThatIsHalfDone)
{
    Part part;
    AddCallback(nullptr, part.y, QarIParmEvents_var(part.y)->GetDeleteNotification(), QarEventMethod(&Hear));
    refuse = [&] {
        // While the deletion runs, an Undo is turned down. The step can be dropped, but the
        // deletion still goes on to its end.
        EXPECT_FALSE(part.Get().Undo());
        part.Get().DropUndoStep();
    };
    QarDelete(part.y);
    EXPECT_FALSE(refuse);
    // y has taken its formula along, and only that of z is left. The Undo has to bring back both y
    // and its formula, or z would not reach 41mm below.
    EXPECT_EQ(part.Relations().Size(), 1);
    EXPECT_TRUE(part.Get().Undo());
    part.x->Valuate(QarUnicodeString("20mm"));
    EXPECT_EQ(part.State(), "20mm 40mm 41mm");
}

TEST(RefusedChange, IsADeletionAfterWhichTheRelationFollowsAgain)
{
    // A type of its own, so that no error of the engine can pass for the refusal.
    struct Refusal {
    };
    const struct {
        const char* event;
        QarBaseUnknown_var (*of)(Part& part);
    } cases[] = {
        {"OnDelete", [](Part& part) { return part.Relations()[1]; }},
        {"QarSpecDelete", [](Part& part) { return part.Relations()[1]; }},
        {"OnChangeVisu", [](Part& part) -> QarBaseUnknown_var { return part.z; }}, // its formula lets go of it
    };
    for (const auto& [event, of] : cases) {
        SCOPED_TRACE(event);
        Part part;
        const QarBaseUnknown_var deleted = of(part);
        AddCallback(nullptr, deleted, event, QarEventMethod(&Hear));
        refuse = [] { throw Refusal(); };
        EXPECT_THROW(QarDelete(deleted), Refusal);
        part.x->Valuate(QarUnicodeString("20mm"));
        EXPECT_EQ(part.State(), "20mm 40mm 41mm");
    }
}
