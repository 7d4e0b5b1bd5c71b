#include "Shell.h"
#include "Terminal.h"
#include "WorkFolder.h"

#include <csignal>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace
{
constexpr int closed = SIGHUP;

struct Hangups : WorkFolder {
    Hangups() { std::signal(SIGHUP, SIG_DFL); } // which nohup ignores

    // How a session ends that its user doesn't end.
    static void End(Terminal& terminal, int signal = closed)
    {
        if (signal == closed)
            terminal.Close();
        else
            terminal.Send(signal);
        EXPECT_EQ(terminal.WaitForEnd(), signal);
    }
    // A shell command, in the folder of the test.
    Outcome Run(const std::string& command) const
    {
        const Outcome outcome = RunCommand("cd '" + folder.string() + "'; " + command);
        EXPECT_EQ(outcome.status, 0) << command;
        return outcome;
    }
    // The commands that the next opening of the document shows for its unsaved changes.
    std::vector<std::string> CommandsShownFor(const std::string& document) const
    {
        const std::string told = Run("qareval --document " + document + " print").error;
        std::vector<std::string> commands;
        for (std::size_t at = 0; (at = told.find("qareval --document ", at)) != told.npos;) {
            const std::size_t end = told.find('\n', at);
            commands.push_back(told.substr(at, end - at));
            at = end;
        }
        return commands;
    }
};
} // namespace

TEST_F(Hangups, KeepWhatWasntSavedButNoHalfCommand)
{
    const struct {
        std::string keys, shown;
        int signal;
    } moments[] = {
        {"print N\n", "N = ", closed},
        {"run Loop()\n", ": begins\n", closed},
        {Terminal::ctrlD, "press Ctrl+D again\n", closed},
        {"set N = 7", "", SIGTERM},
        {"set N = 5\n", ": begins\n", SIGTERM},
    };
    Run("qareval --document box.qar 'parameter N: Integer = 1' 'script Tell() = MsgBox \"begins\"' "
        "'action Loop() = let i = 0 N = 2 Tell.Run() for i while true { i = 0 }' "
        "'rule if N == 5 { let i = 0 Tell.Run() for i while true { i = 0 } }' save");
    int number = 10;
    for (const auto& [keys, shown, signal] : moments) {
        SCOPED_TRACE(keys);
        Terminal terminal({"--document", "box.qar"});
        terminal.Type("allow\nset N = " + std::to_string(++number) + "\nprint N\n");
        terminal.ReadTo("N = ");
        terminal.Type(keys);
        terminal.ReadTo(shown);
        End(terminal, signal);
    }
    EXPECT_EQ(Run("qareval --document box.qar 'print N'").output, "N = 1\n");
    const std::vector<std::string> commands = CommandsShownFor("box.qar");
    ASSERT_EQ(commands.size(), std::size(moments));
    number = 10;
    for (const std::string& command : commands) {
        const Outcome outcome = Run(command + " 'print N'");
        EXPECT_EQ(outcome.output, "N = " + std::to_string(++number) + "\n");
        EXPECT_NE(outcome.error.find("can't start scripts"), std::string::npos) << "until they are allowed again";
    }
}

TEST_F(Hangups, ReplaceNothingAndKeepTheRights)
{
    Run("qareval --document 'my box.qar' 'parameter N: Integer = 1' save");
    fs::permissions("my box.qar", fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("other", "my box.qar.unsaved");
    fs::create_directory("my box.qar.unsaved-2");
    const auto work = [](const char* document, const std::string& value) {
        Terminal terminal({"--document", document});
        terminal.Type("record steps.vbs\nset N = " + value + "\nprint N\n");
        terminal.ReadTo("N = ");
        End(terminal);
    };
    work("my box.qar", "2");
    work("my box.qar.unsaved-3", "3");
    EXPECT_NE(Run("cat steps.vbs").output.find("Valuate \"3\""), std::string::npos);
    EXPECT_FALSE(fs::exists("other"));

    const std::vector<std::string> commands = CommandsShownFor("'my box.qar'");
    ASSERT_EQ(commands.size(), 2u);
    EXPECT_EQ(Run(commands[0] + " 'print N'").output, "N = 2\n");
    EXPECT_EQ(Run(commands[1] + " 'print N' 'save my box.qar'").output, "N = 3\n");
    EXPECT_EQ(Run("qareval --document 'my box.qar' 'print N'").output, "N = 3\n");
    struct stat status;
    ASSERT_EQ(stat("my box.qar.unsaved-4", &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
}

TEST_F(Hangups, StayIgnoredWhereTheyWere)
{
    const auto former = std::signal(SIGHUP, SIG_IGN);
    Terminal terminal({"--document", "box.qar"});
    std::signal(SIGHUP, former);
    terminal.ReadTo("Ctrl+D ends");
    terminal.Send(SIGHUP);
    terminal.Type("parameter N: Integer = 1\nprint N\n");
    terminal.ReadTo("N = 1\n");
    terminal.Close();
    EXPECT_EQ(terminal.WaitForEnd(), 0);
    EXPECT_TRUE(fs::exists("box.qar.unsaved")) << "the input has ended all the same";
}

TEST_F(Hangups, DontWaitForAScreenThatStandsStill)
{
    constexpr const char* ctrlS = "\x13";
    Terminal terminal({"--document", "box.qar"});
    terminal.Type("parameter N: Integer = 1\nprint N\n");
    terminal.ReadTo("N = 1\n");
    terminal.Type(std::string(ctrlS) + "print N\n");
    End(terminal, SIGTERM);
    EXPECT_TRUE(fs::exists("box.qar.unsaved"));
}
