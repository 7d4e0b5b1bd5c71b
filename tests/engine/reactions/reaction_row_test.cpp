/*
 * Tests in which order and how often reactions run when parameters change. A reaction made by
 * React writes its name and the value it sees to the stream "ran", then calls a function of the
 * test that may write, delete or switch off something. RanAfter increases a parameter and returns
 * that text; reading it also empties it, so the next expectation starts afresh. The expected texts
 * show that a reaction set off by an action waits until that action has ended.
 */
#include "KnownReaction.h"
#include "QarDocumentServices.h"
#include "QarIJuxActivable.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIZebFunction.h"
#include "QarIZebInst.h"
#include "QarIZebRelationFactory.h"
#include "QarZebValueServices.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <sstream>

// Reactions to changed values.
namespace
{
void Set(const QarIZebParm_var& parameter, double value) { parameter->Valuate(value); }
void Increase(const QarIZebParm_var& parameter) { Set(parameter, ValueOf(parameter) + 1); }
void Switch(const QarIJuxActivable_var& reaction, int on) { reaction->SetActivationStatus(on); }
void Restore(const QarIParmRestore_var& reaction) { reaction->Restore(); }
void Delete(const QarISpecObject_var& feature) { feature->Remove(feature); }

class ReactionRow : public testing::Test
{
  protected:
    using Parameters = std::vector<QarIZebParm_var>;

    QarIZebParm_var Add(const char* name) { return document.AddReal(name, 0); }
    // Notes its name and the value that it sees.
    QarISpecObject_var React(
        const char* name, const Parameters& sources, std::function<void()> run = [] {})
    {
        QarListValQarBaseUnknown_var objects;
        for (const QarIZebParm_var& source : sources) objects.Append(source);
        // The lambda keeps the pointer to the name and not a copy, so pass a literal or something
        // that outlives the reaction. The functions of the tests mostly capture locals by
        // reference, which must last as long.
        return AddReaction(document, "ValueChange", objects, [this, name, run = std::move(run)](const auto& arguments) {
            ran << name << ValueOf(arguments[1]) << " ";
            run();
        });
    }
    std::string Ran()
    {
        const std::string names = ran.str();
        ran.str("");
        return names;
    }
    std::string RanAfter(const QarIZebParm_var& changed)
    {
        Increase(changed);
        return Ran();
    }

    // Declared before x, y and z because their initialisers call Add, which uses it.
    KnownDocument document;
    std::ostringstream ran;
    const QarIZebParm_var x = Add("x"), y = Add("y"), z = Add("z");
};
} // namespace

TEST_F(ReactionRow, RelationsComeFirstAndFollowEachWriteOfAnAction)
{
    const auto twice = Add("twice"), end = Add("end");
    document.AddFormula(twice, "2*x");
    document.AddFormula(end, "3*y");
    // The formula has already made twice 10 when the action starts. Inside it, end follows both
    // writes at once, 6 and then 9, while "b" waits and runs a single time with 9.
    React("a", {x}, [&] {
        EXPECT_EQ(ValueOf(twice), 10);
        Set(y, 2);
        EXPECT_EQ(ValueOf(end), 6);
        Set(y, 3);
        EXPECT_EQ(ValueOf(end), 9);
    });
    React("b", {end});
    Set(x, 5);
    EXPECT_EQ(Ran(), "a5 b9 ");
    Set(x, 5);
    EXPECT_EQ(Ran(), "") << "without a change";
}

TEST_F(ReactionRow, EachWriteOfTheUserCountsButOfOthersOnlyTheLast)
{
    React("a", {y});
    const QarBaseUnknown_var started[] = {
        document.AddScript("Count", "p", "For i = 1 To 3\np.Value = i\nNext"),
        document.AddAction("x : #In Real", "let i = 1 for i while i <= 3 { y = i }"),
    };
    // Started directly and not by a reaction, both programs write 1, 2 and 3, and all three writes
    // run "a".
    for (const QarIZebFunction_var function : started) {
        QarListValQarBaseUnknown_var arguments{y};
        function->Run(&arguments, NULL_var, nullptr);
        EXPECT_EQ(Ran(), "a1 a2 a3 ");
    }

    // A rule counts as one change with its last value. With x at 0, y goes from 3 to 0; with x at
    // 2, the hundred writes end at 100*2 and "a" sees just 200.
    document.AddRule("let i = 1 for i while i <= 100 { y = i*x }");
    EXPECT_EQ(Ran(), "a0 ");
    Set(x, 2);
    EXPECT_EQ(Ran(), "a200 ");
    // The same holds for an action: y rises from 200 to 300 in a hundred steps, and "a" runs once.
    React("b", {z}, [&] {
        for (int i = 0; i < 100; ++i) Increase(y);
    });
    EXPECT_EQ(RanAfter(z), "b1 a300 ");
}

TEST_F(ReactionRow, WhatFollowsFromAReactionDoesNotStartItAgain)
{
    // The two would set each other off without end. Increasing x to 1 runs "a", y becomes 1 and
    // runs "b", and x becomes 2 without starting "a" again.
    const auto back = React("a", {x}, [&] { Increase(y); });
    const auto forth = React("b", {y}, [&] { Increase(x); });
    EXPECT_EQ(RanAfter(x), "a1 b1 ");
    EXPECT_EQ(RanAfter(y), "b2 a3 ");
    EXPECT_EQ(ValueOf(x), 3);
    Delete(forth);
    // With x and y at 3, the increase makes x 4, "a" raises y to 4, and the rule then writes 4 to
    // x.
    document.AddRule("if y > 3 { x = y }");
    EXPECT_EQ(RanAfter(x), "a4 ") << "through a relation";
    EXPECT_EQ(ValueOf(x), 4);
    Delete(back);

    // Two write what the third one follows, which runs once for both.
    React("c", {z}, [&] { Set(y, -1); });
    React("d", {z}, [&] { Set(y, -2); });
    // It waits while "c" and "d" write y, so it sees -2 and not -1. Its own write to z starts
    // neither of them again.
    React("e", {y}, [&] { Increase(z); });
    EXPECT_EQ(RanAfter(z), "c1 d1 e-2 ");
}

TEST_F(ReactionRow, LeavesOutWhatNoLongerWaits)
{
    QarISpecObject_var deleted, off, elsewhere, restored;
    // Made first, so it runs first, with the other four already waiting for the same change. They
    // are assigned later, which is why it reaches them by reference.
    React("a", {x}, [&] {
        Delete(deleted);
        Switch(off, 0);
        QarIJuxReaction_var(elsewhere)->SetSourceList({y});
        Restore(elsewhere);
        Restore(restored);
        // An exception from an action must not stop the row: "e" still runs after it.
        throw 1;
    });
    deleted = React("b", {x});
    off = React("c", {x});
    elsewhere = React("d", {x});
    restored = React("e", {x});
    // Deleted, switched off or moved to another source, a reaction loses its place. Restoring one
    // that still watches x does not cost it its run.
    EXPECT_EQ(RanAfter(x), "a1 e1 ");
    EXPECT_EQ(RanAfter(y), "d1 ");
    // Switching it on does not make up for the change it missed.
    Switch(off, 1);
    EXPECT_EQ(Ran(), "");
}

TEST_F(ReactionRow, AnActionMayDeleteOneThatWaitsAndStartAnother)
{
    QarISpecObject_var deleted;
    React("a", {x});
    // The increase puts "a" into the row again with 2. "b" is not started by its own consequences,
    // and "c" is gone before its turn.
    React("b", {x}, [&] {
        Delete(deleted);
        Increase(x);
    });
    deleted = React("c", {x});
    EXPECT_EQ(RanAfter(x), "a1 b1 a2 ");
}

TEST_F(ReactionRow, AnActionMayDeleteWhatItRunsFor)
{
    QarISpecObject_var reaction;
    // The action goes on after its source and its reaction are deleted. The increase of y starts
    // "b", but no longer "a", although "a" watched y too.
    reaction = React("a", {x, y}, [&] {
        Delete(x);
        Delete(reaction);
        Increase(y);
    });
    React("b", {y});
    EXPECT_EQ(RanAfter(x), "a1 b1 ");
    EXPECT_EQ(RanAfter(y), "b2 ");
}

TEST_F(ReactionRow, RefusesTheRunsOfOneThatNeverEnds)
{
    // One action changes 120 sources, and each would be a run of its own. After 100 the rest are
    // refused with a single message.
    Parameters many;
    for (int i = 0; i < 120; ++i) many.push_back(Add(("p" + std::to_string(i)).c_str()));
    int runs = 0;
    React("", many, [&] { ++runs; });
    React("", {x}, [&] {
        for (const QarIZebParm_var& parameter : many) Increase(parameter);
    });
    // The second round shows that the count starts anew with the next change.
    for (int i = 1; i <= 2; ++i) {
        const std::size_t former = QarZebValueServices::DelayedMessages().size();
        runs = 0;
        Increase(x);
        EXPECT_EQ(runs, 100);
        EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), former + 1);
    }
}

TEST_F(ReactionRow, IsSilentWhileTheDocumentBecomesWhatItWas)
{
    document.AddFormula(z, "2*x");
    React("a", {x});
    // Looks x up by name because this action also runs after SaveAndReopen, when the member x
    // belongs to the former document.
    React("b", {y}, [&] { Increase(document.Find("x")); });
    React("c", {z});
    document.Get().CloseUndoStep();
    EXPECT_EQ(RanAfter(y), "b1 a1 c2 ");
    document.Get().CloseUndoStep();
    // Undo, redo, update and reopening all bring back or recompute values, yet none of them may
    // start a reaction. The text is not read until after all four.
    document.Get().Undo();
    EXPECT_EQ(ValueOf(x), 0);
    document.Get().Redo();
    EXPECT_EQ(ValueOf(z), 2);
    document.Get().Update();
    document.SaveAndReopen();
    EXPECT_EQ(Ran(), "");
    EXPECT_EQ(RanAfter(document.Find("y")), "b2 a2 c4 ");
}

// The value follows what has happened in the other document meanwhile.
TEST_F(ReactionRow, IsSilentWhenADocumentOpensThatAnotherOneReads)
{
    const TestFolder folder;
    const QarUnicodeString own = folder.Path("own.part");
    KnownDocument other;
    const QarIZebParm_var width = other.AddReal("width", 1);
    QarListValQarBaseUnknown_var candidates{width};
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // The formula belongs to one document and reads Width of the other, which makes z depend on
    // both.
    document.Get().GetLiteralsRoot()->Append(
        factory->CreateFormula("", "", "", z, &candidates, "2*width", document.Get().GetLiteralsRoot(), QarZeb::True));
    React("a", {z});
    Set(width, 2);
    EXPECT_EQ(Ran(), "a4 ");
    QarDocumentServices::SaveAs(&other.Get(), folder.Path("other.part"));
    QarDocumentServices::SaveAs(&document.Get(), own);
    // Comes after the saving, so the file holds z as 4 while the open document has it at 10.
    // Reopening must give 2*5 without running "a".
    Set(width, 5);
    EXPECT_EQ(Ran(), "a10 ");
    document.Reopen(own); // where it is still 4
    EXPECT_EQ(ValueOf(document.Find("z")), 10);
    EXPECT_EQ(Ran(), "");
}

TEST_F(ReactionRow, ChainsNeedNoRecursion)
{
    constexpr int length = 1000;
    Parameters chain;
    for (int i = 0; i <= length; ++i) chain.push_back(Add(("p" + std::to_string(i)).c_str()));
    // The index is captured by value because the loop variable is gone when the action runs.
    // Nested calls would go a thousand deep here; the 7 is handed on from one action to the next
    // instead.
    for (int i = 0; i < length; ++i) React("", {chain[i]}, [&, i] { Set(chain[i + 1], ValueOf(chain[i])); });
    Set(chain.front(), 7);
    EXPECT_EQ(ValueOf(chain.back()), 7);
}
