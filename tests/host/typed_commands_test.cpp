/*
 * Types into the program through a Terminal and compares what it prints. ReadTo moves on through
 * the output and returns what stood before the given end, so its calls have to follow the order of
 * the output. The last test lets several sessions work on the same files.
 */
#include "Terminal.h"
#include "WorkFolder.h"

#include <fstream>

using TypedCommands = WorkFolder;

// The length leaves out the line break and must be at least 14, the size of the start, or the
// subtraction wraps around. For 4094 it adds 4080 zeros.
static std::string CommandOfLength(std::size_t length)
{
    const std::string start = "parameter N = ";
    return start + std::string(length - start.size(), '0') + "\n";
}

TEST_F(TypedCommands, ALineThatTheTerminalMayHaveCutIsRefused)
{
    constexpr std::size_t longest = 4094;
    Terminal terminal({"--document", "my box.qar"});
    terminal.ReadTo("lists them\n");
    for (const std::size_t length : {longest + 1, 3 * longest}) {
        // The second command proves that nothing of the long line was carried out, not even with a
        // shortened number.
        terminal.Type(CommandOfLength(length) + "print N\n");
        terminal.ReadTo("qareval --document 'my box.qar' < FILE\n");
        terminal.ReadTo("there is no parameter \"N\"\n");
    }
    // N is deleted so that the next "N = 0" can only come from the line of 12282 characters below.
    terminal.Type(CommandOfLength(longest) + "print\ndelete N\n");
    EXPECT_EQ(terminal.ReadTo("N = 0\n"), "");

    terminal.StopEditingLines();
    terminal.Type(CommandOfLength(3 * longest) + "print\n");
    EXPECT_EQ(terminal.ReadTo("N = 0\n"), "");
}

TEST_F(TypedCommands, ATextThatTheTerminalMayHaveCutIsRefused)
{
    Terminal terminal({"-"});
    terminal.Type("1 + \n" + std::string(5000, '1') + "\n" + Terminal::ctrlD);
    terminal.ReadTo("qareval - < FILE\n");
}

TEST_F(TypedCommands, ALineWithTheCodeOfAnArrowKeyIsRefused)
{
    Terminal terminal({"--document", "box.qar"});
    // The first line is refused as a whole: print shows N and no Name.
    terminal.Type("parameter Name = Bpx\x1B[D\x1B[Do\nparameter N = 1\nprint\n");
    terminal.ReadTo("1: keys such as the arrows");
    terminal.ReadTo("\n");
    EXPECT_EQ(terminal.ReadTo("\n"), "N = 1");
}

TEST_F(TypedCommands, CtrlDTwiceEndsThemBehindALineWithoutEnd)
{
    Terminal terminal({"--document", "box.qar"});
    terminal.ReadTo("lists them\n");
    // Behind text, the first Ctrl+D only hands over the line; the second finds nothing typed and
    // counts as the end.
    terminal.Type(std::string("parameter N = 1") + Terminal::ctrlD + Terminal::ctrlD);
    EXPECT_EQ(terminal.ReadTo("press Ctrl+D again\n"), "The changes aren't saved: write save, or ");
    terminal.Type(std::string("print") + Terminal::ctrlD + Terminal::ctrlD);
    EXPECT_EQ(terminal.ReadTo("press Ctrl+D again\n"), "N = 1\nThe changes aren't saved: write save, or ");
    terminal.Type(Terminal::ctrlD);
    EXPECT_EQ(terminal.WaitForEnd(), 0);
}

// Once, as long as it stays as it is. The session's own file is no other one, however it is named.
TEST_F(TypedCommands, SaveAsksBeforeItReplacesAnotherDocument)
{
    const auto make = [](const char* file, const char* command) {
        Terminal terminal({"--document", file, command, "save"});
        terminal.WaitForEnd();
    };
    make("other.qar", "parameter Other = 1");
    std::filesystem::copy("other.qar", "third.qar");
    std::filesystem::create_symlink("box.qar", "link.qar");
    std::ofstream("empty.qar");

    Terminal terminal({"--document", "box.qar"});
    terminal.ReadTo("lists them\n");
    // Commands 2 to 6 pass without a question; only the seventh is held up.
    terminal.Type(
        "parameter Own = 2\nsave\nsave ./box.qar\nsave link.qar\nsave empty.qar\nsave box.qar\nsave other.qar\n");
    EXPECT_EQ(terminal.ReadTo("\n"), "7: \"other.qar\" holds another document; the same command again replaces it");
    const auto saved = [](const char* file) { return Terminal({"--document", file, "print"}).ReadTo("\n"); };
    EXPECT_EQ(saved("other.qar"), "Other = 1");
    // These are commands 8 to 11. Confirmed once, other.qar is replaced again without a question,
    // even after a save elsewhere.
    terminal.Type("save other.qar\nsave box.qar\nsave other.qar\nprint\n");
    EXPECT_EQ(terminal.ReadTo("\n"), "Own = 2");
    EXPECT_EQ(saved("other.qar"), "Own = 2");

    // Now box.qar no longer holds what this session saved. The consent to replace other.qar
    // doesn't cover its copy, third.qar.
    make("box.qar", "parameter Stranger = 3"); // meanwhile
    terminal.Type("save box.qar\nsave third.qar\n");
    EXPECT_TRUE(terminal.ReadTo("\n").starts_with("12: \"box.qar\" holds another"));
    EXPECT_TRUE(terminal.ReadTo("\n").starts_with("13: \"third.qar\" holds another"));
}
