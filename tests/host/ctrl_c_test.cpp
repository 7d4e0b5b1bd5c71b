/*
 * Types commands and Ctrl+C into a terminal session and follows what comes back. The tests first
 * wait for a text that proves the program has reached a certain state, because the same key stops
 * a running relation, ends an idle program or only asks while changes aren't saved. ReadTo hands
 * over what came before the awaited text, so comparing its result also shows that nothing
 * unexpected was printed. The last test leaves the terminal out and raises the signal in its own
 * process.
 */
#include "QarUserStop.h"
#include "StopAtCtrlC.h"
#include "Terminal.h"
#include "WorkFolder.h"

#include <csignal>

namespace
{
struct CtrlC : WorkFolder {
    // An ignored signal stays ignored in the programs that a process starts, so this has to happen
    // before a test makes its Terminal.
    CtrlC() { std::signal(SIGINT, SIG_DFL); } // which is ignored by what a script runs in the background
};

// Each changes N, and says so before it goes on without end, or for centuries.
constexpr const char* made[] = {
    "parameter N: Integer = 1",
    "parameter Width = 20mm",
    "parameter Ratio: Real",
    "script Tell() = MsgBox \"begins\"",
    "action Loop() = let i = 0 N = 2 Tell.Run() for i while true { i = 0 }",
    ("action Search() = let l (List) let k (Integer) let i = 1 l = List(5) for i while i < 16 { l = l + l } "
     "N = 2 Tell.Run() for k inside l { l = l.Filter(\"Integer\", \"x > 3\") }"),
    "action Turn(n : #In Integer) = N = n",
    "action Back(n : #In Integer) = if n > 0 { Turn.Run(n - 1) Turn.Run(n - 1) }",
    "modify Turn = if n > 0 { Back.Run(n - 1) Back.Run(n - 1) }",
    "action Play() = N = 2 Tell.Run() Turn.Run(41)",
    "script Repeat(p) = p = 2 : MsgBox \"begins\" : Do : i = i + 1 : Loop",
    "script Count(p) = p = 2 : MsgBox \"begins\" : For i = 1 To 2 : i = 1 : Next",
    "action Start() = Repeat.Run(N)",
    "rule if N == 5 { let i = 0 Tell.Run() for i while true { i = 0 } }",
    "reaction N = if N == 6 { let i = 0 Tell.Run() for i while true { i = 0 } }",
};

struct Endless {
    const char *command, *stopped;
};
// The name in the message is that of the innermost relation: Start only calls Repeat, so Repeat is
// named. Search takes long because its list holds nothing but 5, so the filter "x > 3" keeps each
// item and the list never gets shorter.
constexpr Endless endless[] = {
    {"run Loop()", "\"Loop\" was stopped."},
    {"run Search()", "\"Search\" was stopped."},
    {"run Repeat(N)", "\"Repeat\" was stopped."},
    {"run Count(N)", "\"Count\" was stopped."},
    {"run Start()", "\"Repeat\" was stopped."},
    {"set N = 5", "\"Rule.1\" was stopped until the next update."},
    {"set N = 6", "\"Reaction.1\" was stopped."},
    {"rule let i = 0 Tell.Run() for i while Width > 0m { i = 0 } N = 2",
     "\"Rule.2\" was stopped until the next update."},
};
} // namespace

TEST_F(CtrlC, StopsWhatRunsAndTheDocumentGoesOn)
{
    Terminal terminal({"--document", "box.qar"});
    // Turn is made with a simple body first, so that Back can name it, and is then modified to
    // call Back. Each level calls the next one twice, so Turn.Run(41) leads to 2^41 calls at the
    // bottom, about 2.2 million million.
    for (const char* command : made) terminal.Type(std::string(command) + "\n");
    // Presses the key only after "begins" has come, when the command surely runs. The text up to
    // the next ": " is dropped, and the rest of that line is the message to compare.
    const auto stop = [&](const char* command) {
        terminal.Type(std::string(command) + "\n");
        terminal.ReadTo(": begins\n");
        terminal.Type(Terminal::ctrlC);
        terminal.ReadTo(": ");
        return terminal.ReadTo("\n");
    };
    for (const auto& [command, stopped] : endless) {
        SCOPED_TRACE(command);
        EXPECT_EQ(stop(command), stopped);
        // This further line has to be read here, or it would turn up in the comparison with "Ratio
        // = 3" below.
        if (std::string_view(command).starts_with("rule")) terminal.ReadTo("to compute it, write 'update'\n");
        // The first undo takes back Ratio, the second the whole stopped command with what it did
        // to N. So N is 1 again for the next row.
        terminal.Type("set Ratio = 3\nprint Ratio\nundo\nundo\nprint N\n");
        EXPECT_EQ(terminal.ReadTo("N = 1\n"), "Ratio = 3\n");
    }
    // The two call each other, so the key may meet either of them.
    const std::string player = stop("run Play()");
    EXPECT_TRUE(player == "\"Turn\" was stopped." || player == "\"Back\" was stopped.") << player;

    terminal.Type("save\nprint N\n");
    EXPECT_EQ(terminal.ReadTo("N = 2\n"), "");
    terminal.Type(Terminal::ctrlD);
    EXPECT_EQ(terminal.WaitForEnd(), 0);
    EXPECT_TRUE(std::filesystem::exists("box.qar"));
}

// What was stopped runs only when it is asked for, and the update goes on where nothing had its turn any more.
TEST_F(CtrlC, LeavesTheRestToTheUpdate)
{
    Terminal terminal({"--document", "box.qar"});
    terminal.Type("parameter N: Integer = 1\nparameter Y: Integer\nparameter Z: Integer\n"
                  "script Tell() = MsgBox \"begins\"\n"
                  "rule let i = 0 Y = N if N > 5 { Tell.Run() for i while true { i = 0 } }\n"
                  "formula Z = Y + N\n");
    // Both commands stop at the same point: the rule has set Y to 6 already, but Z still has its
    // old value 1 + 1 = 2. Only "set" also tells which parameters are out of date.
    for (const char* command : {"set N = 6\n", "update\n"}) {
        const bool isUpdate = std::string_view(command).starts_with("update");
        terminal.Type(command);
        terminal.ReadTo(": begins\n");
        terminal.Type(Terminal::ctrlC);
        terminal.ReadTo("stopped until the next update.\n");
        if (!isUpdate) terminal.ReadTo("\"Y\" and \"Z\" are out of date; to compute them, write 'update'\n");
        terminal.Type("print\n");
        EXPECT_EQ(terminal.ReadTo("Z = 2\n"), "N = 6\nY = 6\n");
    }
    // Without the loop the update gets through to the formula: Z = 6 + 6 = 12.
    terminal.Type("modify Rule.1 = Y = N\nupdate\nprint\n");
    EXPECT_EQ(terminal.ReadTo("Z = 12\n"), "N = 6\nY = 6\n");
}

// Which a document can send without end.
TEST_F(CtrlC, EndsTheMessagesOfACommand)
{
    Terminal terminal({"--document", "box.qar"});
    terminal.Type("parameter N = 1\n"
                  "rule if N > 1 { let t = \"long\" let i = 0 for i while i < 12 { t = t + t } "
                  "for i while i < 100 { Message(\"number # #\", i, t) } }\n"
                  "set N = 2\n");
    // The message text was doubled again and again, so much output is still to come when the key
    // is pressed. The value that was set stays.
    terminal.ReadTo("number 12 ");
    terminal.Type(Terminal::ctrlC);
    terminal.Type("print N\n");
    EXPECT_EQ(terminal.ReadTo("N = 2\n").find("number 99 "), std::string::npos);
}

TEST_F(CtrlC, OpensADocumentThatHangs)
{
    const std::vector<std::string> box = {"--document", "box.qar"};
    {
        Terminal terminal(box);
        terminal.Type("parameter X: Integer\nparameter Y: Integer\nparameter Z: Real\n"
                      "script Tell() = MsgBox \"begins\"\n"
                      "law X, Y = let i = 0 if X > 0 { Tell.Run() } for i while X > 0 { i = 0 } Y = X\n"
                      "formula Z = Law.1.Evaluate(2)\n");
        terminal.ReadTo(": begins\n");
        terminal.Type(Terminal::ctrlC);
        terminal.ReadTo("\"Law.1\" was stopped.\n");
        terminal.Type(std::string("save\n") + Terminal::ctrlD);
        EXPECT_EQ(terminal.WaitForEnd(), 0);
    }
    Terminal terminal(box);
    // Opening the file computes Law.1.Evaluate(2) again, which hangs as before. A key pressed too
    // early would end the program instead of stopping the law.
    terminal.WaitUntilCtrlCStops();
    terminal.Type(Terminal::ctrlC);
    terminal.ReadTo("was stopped");
    terminal.ReadTo("Ctrl+D ends");
    terminal.Type("modify Law.1 = Y = 3*X\nupdate\nprint Z\n");
    terminal.ReadTo("Z = 6\n");
}

// A "save" behind the commands would write half of the work.
TEST_F(CtrlC, EndsTheProgramWithCommandsAsArguments)
{
    Terminal terminal({"--document", "box.qar", "script Loop() = MsgBox \"begins\" : Do : Loop", "run Loop()", "save"});
    terminal.ReadTo(": begins\n");
    terminal.Type(Terminal::ctrlC);
    // The rest of the arguments is dropped with the program, so "save" leaves no file.
    EXPECT_EQ(terminal.WaitForEnd(), SIGINT);
    EXPECT_FALSE(std::filesystem::exists("box.qar"));
}

TEST_F(CtrlC, EndsTheProgramWhileNothingRuns)
{
    Terminal terminal({"--document", "box.qar"});
    terminal.ReadTo("Ctrl+D ends");
    terminal.Type(Terminal::ctrlC);
    EXPECT_EQ(terminal.WaitForEnd(), SIGINT);
}

// It takes back the line that is being typed.
TEST_F(CtrlC, AsksWhileChangesArentSaved)
{
    Terminal terminal({"--document", "box.qar"});
    terminal.Type("parameter N = 1\nprint\n");
    terminal.ReadTo("N = 1\n");
    for (const char* value : {"2", "3"}) {
        terminal.WaitUntilItWaits();
        // The key discards the typed "set N = 9", so the next print shows 2 or 3. The second round
        // shows that after other commands the key asks again instead of ending the program.
        terminal.Type(std::string("set N = 9") + Terminal::ctrlC);
        terminal.ReadTo("or press Ctrl+C again\n");
        terminal.Type(std::string("set N = ") + value + "\nprint\n");
        EXPECT_EQ(terminal.ReadTo("\n"), std::string("N = ") + value);
    }
    terminal.WaitUntilItWaits();
    terminal.Type(Terminal::ctrlC);
    terminal.ReadTo("or press Ctrl+C again\n");
    terminal.Type(Terminal::ctrlC);
    EXPECT_EQ(terminal.WaitForEnd(), SIGINT);
}

TEST(CtrlCTwice, EndsTheProgramUnlessTheFirstOneWasObeyed)
{
    const StopAtCtrlC key;
    std::raise(SIGINT);
    EXPECT_THROW(QarUserStop::Obey(), QarError::ThrowSmartPtr);
    // The first signal was used up by the throw, so this one counts as a first one again and is
    // only noted.
    std::raise(SIGINT);
    // The child process dies of the second signal. In this process the noted one is still open,
    // and TakeBack clears it, so Obey has nothing to throw.
    EXPECT_EXIT(std::raise(SIGINT), testing::KilledBySignal(SIGINT), "");
    EXPECT_TRUE(QarUserStop::TakeBack());
    EXPECT_NO_THROW(QarUserStop::Obey());
}
