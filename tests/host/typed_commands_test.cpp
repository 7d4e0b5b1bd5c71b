#include "Terminal.h"
#include "WorkFolder.h"

using TypedCommands = WorkFolder;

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
        terminal.Type(CommandOfLength(length) + "print N\n");
        terminal.ReadTo("qareval --document 'my box.qar' < FILE\n");
        terminal.ReadTo("there is no parameter \"N\"\n");
    }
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
