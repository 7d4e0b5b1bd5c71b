/*
 * Calls Undo from inside a change notification, while rules, actions or reactions are still at
 * work on that change, and compares the printed document with the expected state. A Listener
 * counts the changes of one parameter and acts on a chosen one. ForEachEvent builds a new document
 * for each combination of relations, parameter, order and count, arms the listener and leaves the
 * change itself to the test. The last three tests build their documents themselves, for reactions,
 * for steps closed in between and for a second document.
 */
#include "DirectSession.h"
#include "DocumentNames.h"
#include "QarCallbackManager.h"
#include "QarDocument.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <functional>

// Who hears of a change may take it back while a rule that follows it runs. The document is then as it was before, and
// the rule goes on from there with the next change.

namespace
{
// Looks only in the document that is current at the time of the call, so a listener has to be made
// while its own document is current.
QarIZebParm_var Find(const char* name) { return DocumentNames(CurrentDocument().GetLiteralsRoot()).Find(name); }

// Acts once, when it hears of a change of the parameter after so many others.
class Listener
{
  public:
    // The parameter must exist already. The callback keeps the address of this object, which is
    // why a Listener can't be copied and is built in place where it is optional.
    Listener(const char* parameter, std::function<void()> act) : act_(std::move(act))
    {
        const QarIParmEvents_var events = Find(parameter);
        AddCallback(nullptr, events, events->GetChangeValueNotification(), &Hear, this);
    }
    Listener(const Listener&) = delete;

    // Counts from now on. Await(0) acts on the very next change; Await(2) sets the counter to 3,
    // lets two changes pass and acts on the third.
    void Await(int others) { awaited_ = others + 1; }
    // Also true before the first Await, as the counter starts at 0. Ask only after arming.
    bool HasActed() const { return !awaited_; }

  private:
    static void Hear(const char*, void*, QarNotification*, void* data, int)
    {
        auto& listener = *static_cast<Listener*>(data);
        // The counter is 0 before the action runs. The changes that the action makes, such as
        // those of Undo, come back here and find nothing to count, so it can't call itself.
        if (listener.awaited_ && !--listener.awaited_) listener.act_();
    }

    const std::function<void()> act_;
    int awaited_ = 0;
};

struct Case {
    std::vector<const char*> relations;
    // Both are what print shows. The second continues from the first as if a had never been 2:
    // with the plain appending rule, List(1, 10) becomes List(1, 10, 3, 30), without 2 and 20.
    const char *first, *next; // for a = 1, and then for a = 3
};
// The cases differ in where an undo can interrupt: between two appends, after a local variable was
// set, in a loop, in a called script or action, or behind a formula that feeds the rule. Where
// nothing else sets them, b stays 100 and c stays 0.
const Case cases[] = {
    {{"rule L.RemoveAll() L.Append(1*a) L.Append(10*a)"},
     "a = 1\nb = 100\nc = 0\nL = List(1, 10)\n",
     "a = 3\nb = 100\nc = 0\nL = List(3, 30)\n"},
    {{"rule L.Append(1*a) L.Append(10*a)"},
     "a = 1\nb = 100\nc = 0\nL = List(1, 10)\n",
     "a = 3\nb = 100\nc = 0\nL = List(1, 10, 3, 30)\n"},
    {{"rule let k = 0 k = 2*a L.Append(k) b = k c = k"},
     "a = 1\nb = 2\nc = 2\nL = List(2)\n",
     "a = 3\nb = 6\nc = 6\nL = List(2, 6)\n"},
    {{"rule let i = 1 for i while i <= 3 { if a > 0 { L.AddItem(i*a, 0) } }"},
     "a = 1\nb = 100\nc = 0\nL = List(1, 2, 3)\n",
     "a = 3\nb = 100\nc = 0\nL = List(1, 2, 3, 3, 6, 9)\n"},
    {{"script Take(s) = s = s - 1", "rule if a > 0 { Take.Run(b) Take.Run(b) }"},
     "a = 1\nb = 98\nc = 0\nL = List()\n",
     "a = 3\nb = 96\nc = 0\nL = List()\n"},
    {{"action Fill() = L.Append(1*a) L.Append(2*a)", "rule Fill.Run() L.Append(3*a)"},
     "a = 1\nb = 100\nc = 0\nL = List(1, 2, 3)\n",
     "a = 3\nb = 100\nc = 0\nL = List(1, 2, 3, 3, 6, 9)\n"},
    {{"formula b = 2*a", "rule L.Append(1*b) c = 2*b L.Append(2*b)"},
     "a = 1\nb = 2\nc = 4\nL = List(2, 4)\n",
     "a = 3\nb = 6\nc = 12\nL = List(2, 4, 6, 12)\n"},
};
constexpr const char* names[] = {"a", "b", "c", "L"};

// Calls the check for each case, and for each change that somebody can hear of.
void ForEachEvent(const std::function<void()>& act,
                  const std::function<void(DirectSession& session, const Case& relations, Listener& listener)>& check)
{
    // Must exist before the sessions. The loops below make 7 * 4 * 2 * 4 = 224 combinations, each
    // with its own folder and session, so that no undone change reaches the next one.
    const Engine engine;
    for (const Case& relations : cases)
        for (const char* heard : names)
            for (const bool isFirst : {true, false}) // to hear
                for (int others = 0; others < 4; ++others) {
                    SCOPED_TRACE(std::string(relations.relations.back()) + ", when " + heard + " changes after " +
                                 std::to_string(others) + (isFirst ? " others, first" : " others"));
                    const TestFolder folder;
                    DirectSession session(folder.Path("box.qar"));
                    for (const char* command : {"parameter a = 1", "parameter b = 100", "parameter c = 0"})
                        session.Run(command);
                    session.Run("parameter L: List");
                    std::optional<Listener> listener;
                    // Subscribed before the relations are made, the listener hears of a change
                    // ahead of them; subscribed after them, behind them. Undo has to work in both
                    // positions.
                    if (isFirst) listener.emplace(heard, act);
                    for (const char* command : relations.relations) session.Run(command);
                    if (!isFirst) listener.emplace(heard, act);
                    // Checks the start before the listener is armed, so that changes during the
                    // setup don't count. If it fails, the remaining combinations are skipped.
                    ASSERT_EQ(session.Run("print"), relations.first);
                    listener->Await(others);
                    check(session, relations, *listener);
                }
}
} // namespace

TEST(UndoInEvent, EndsTheRunsThatFollowWhatItTakesBack)
{
    const auto undo = [] { CurrentDocument().Undo(); };
    ForEachEvent(undo, [](DirectSession& session, const Case& relations, const Listener& listener) {
        session.Run("set a = 2");
        // Not every combination has enough changes: c, for example, never changes in the first
        // case. Then nothing was undone and there is nothing to compare.
        if (!listener.HasActed()) return;
        EXPECT_EQ(session.Complaints(), "");
        EXPECT_EQ(session.Run("print"), relations.first);
        // An update must find nothing left to do. A run that was only put off by the undo would
        // show here.
        session.Run("update");
        EXPECT_EQ(session.Run("print"), relations.first);
        // The listener has acted and stays silent now, so this change goes through and shows that
        // the relations still follow a.
        session.Run("set a = 3");
        EXPECT_EQ(session.Run("print"), relations.next);
    });
}

TEST(UndoInEvent, IsFollowedByWhatTheListenerSetsInstead)
{
    // The new value is set while the notification for a = 2 is still being handled. The outcome
    // must equal an undo followed later by a = 3, with no trace of the 2.
    const auto setAnother = [] {
        CurrentDocument().Undo();
        Find("a")->Valuate(3);
    };
    ForEachEvent(setAnother, [](DirectSession& session, const Case& relations, const Listener& listener) {
        session.Run("set a = 2");
        if (!listener.HasActed()) return;
        EXPECT_EQ(session.Run("print"), relations.next);
    });
}

TEST(UndoInEvent, EndsAnActionThatTheUserHasCalled)
{
    const auto undo = [] { CurrentDocument().Undo(); };
    ForEachEvent(undo, [](DirectSession& session, const Case& relations, const Listener& listener) {
        // The call is one step: an undo heard at a later change also takes back a = 2 and the 5
        // appended before it, and the rest of the action must not run.
        session.Run("action Change() = a = 2 L.Append(5) a = 7 L.Append(6)");
        session.Run("run Change()");
        if (!listener.HasActed()) return;
        EXPECT_EQ(session.Run("print"), relations.first);
    });
}

// Whoever would have heard of the change after the listener doesn't.
TEST(UndoInEvent, KeepsListsAndReactionsFromWhatItTakesBack)
{
    const auto undo = [] { CurrentDocument().Undo(); };
    const Engine engine;
    for (const char* reaction : {"reaction a = L.Append(7*a) b = b + 1", "reaction L = b = b + 1"})
        for (const char* heard : {"a", "L", "b"})
            for (const bool isFirst : {true, false}) {
                SCOPED_TRACE(std::string(reaction) + ", when " + heard + " changes" + (isFirst ? ", first" : ""));
                const TestFolder folder;
                DirectSession session(folder.Path("box.qar"));
                for (const char* command : {"parameter a = 1", "parameter b = 0", "parameter L: List"})
                    session.Run(command);
                std::optional<Listener> listener;
                if (isFirst) listener.emplace(heard, undo);
                // The last command gives the list some history, so that the comparison would
                // notice an entry too many as well as one too few.
                for (const char* command : {reaction, "rule L.Append(a)", "rule L.Append(L.Size())", "set a = 3"})
                    session.Run(command);
                if (!isFirst) listener.emplace(heard, undo);
                const std::string before = session.Run("print");
                listener->Await(0);
                session.Run("set a = 2");
                // Unlike above, this is required: with either reaction, a = 2 changes a, L and b,
                // so the first change of each is certain to come.
                EXPECT_TRUE(listener->HasActed());
                EXPECT_EQ(session.Run("print"), before);
            }
}

// Who hears of the change may also end the step, and take back only what he has done next.
TEST(UndoInEvent, LetsRunsGoOnWhenOnlyALaterStepIsTakenBack)
{
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    for (const char* command : {"parameter a = 1", "parameter b = 0", "parameter L: List",
                                "rule L.Append(1*a) L.Append(10*a)", "reaction a = L.Append(7)"})
        session.Run(command);
    for (const char* heard : {"a", "L"}) {
        // Closing the step puts the change of a out of reach of the undo, which takes back only b
        // = 5. So b is 0 again, and the interrupted rule still appends its second value.
        Listener listener(heard, [] {
            CurrentDocument().CloseUndoStep();
            Find("b")->Valuate(5);
            CurrentDocument().Undo();
        });
        listener.Await(0);
        session.Run(heard[0] == 'a' ? "set a = 2" : "set a = 3");
        EXPECT_TRUE(listener.HasActed());
        // Both passes use the same document, so the list grows: 1 and 10 from the start, then 2,
        // 20 and 7, then 3, 30 and 7.
        EXPECT_EQ(session.Run("print"), heard[0] == 'a' ? "a = 2\nb = 0\nL = List(1, 10, 2, 20, 7)\n"
                                                        : "a = 3\nb = 0\nL = List(1, 10, 2, 20, 7, 3, 30, 7)\n");
    }
}

TEST(UndoInEvent, LetsTheRunsOfOtherDocumentsGoOn)
{
    const Engine engine;
    const TestFolder folder;
    DirectSession other(folder.Path("other.qar"));
    // Taken now, because the next session makes its own document the current one.
    QarDocument& otherDocument = CurrentDocument();
    for (const char* command : {"parameter x = 1", "set x = 2"}) other.Run(command);
    DirectSession session(folder.Path("box.qar"));
    for (const char* command : {"parameter a = 1", "parameter L: List", "rule L.Append(1*a) L.Append(10*a)"})
        session.Run(command);
    // Acts when the rule has appended 2 but not yet 20. The undo sets x back to 1 in the other
    // document, and 20 must still follow here.
    Listener listener("L", [&] { otherDocument.Undo(); });
    listener.Await(0);
    session.Run("set a = 2");
    EXPECT_EQ(other.Run("print"), "x = 1\n");
    EXPECT_EQ(session.Run("print"), "a = 2\nL = List(1, 10, 2, 20)\n");
}
