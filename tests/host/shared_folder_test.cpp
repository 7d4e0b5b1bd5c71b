/*
 * Lets sessions, forked processes and plain file operations change the same documents and tables,
 * and checks that no row or foreign change is lost without a word. A child process gets a copy of
 * the session as it was at the fork, so two children start from the same knowledge and can meet
 * only in the files. LockedFolder makes sessions wait, either to line up two savers or to see how
 * a wait ends, and a simulated clock keeps the long waits short.
 */
#include "DirectSession.h"
#include "LockedFolder.h"
#include "OtherProgram.h"
#include "QarUserStop.h"
#include "WorkFolder.h"
#include "WorkbookProgram.h"

#include <fstream>
#include <limits>
#include <optional>
#include <set>
#include <sstream>
#include <sys/wait.h>
#include <thread>

// Files that several programs change at the same moment.

namespace
{
struct SharedFolder : WorkFolder {
    const Engine engine;
    // Declared after the engine, so it is destroyed before it.
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
};

// Does something in a process of its own.
class Program
{
  public:
    template <class Action>
    explicit Program(const Action& action) : process_(fork())
    {
        // The child ends here and never returns to the test. _exit also skips destructors and exit
        // handlers, so the child can't clean up what the parent still uses. Only the low eight
        // bits of the action's result arrive.
        if (process_ == 0) _exit(action());
    }
    // A copy would wait a second time for a process that has already been collected.
    Program(const Program&) = delete;
    // What the action gives.
    int WaitForEnd() const
    {
        int status = 0;
        // This collects the child, so it works once for each Program.
        EXPECT_EQ(waitpid(process_, &status, 0), process_);
        EXPECT_TRUE(WIFEXITED(status));
        return WEXITSTATUS(status);
    }

  private:
    const pid_t process_;
};

// Where it would wait for half a minute, that is over at once, or the user presses Ctrl+C. The machine is busy.
struct ImpatientSession : DirectSession {
    using DirectSession::DirectSession;
    void Sleep(int milliseconds) override
    {
        // Time advances by twice what was asked, as on a busy machine, so a wait that merely
        // counts its own sleeps would take too long.
        time += 2 * milliseconds;
        if (isStopped) QarUserStop::Ask();
    }
    int Clock() override { return static_cast<int>(time); }

    // Starts at the largest int, so the first sleep makes Clock() negative. Waiting code has to
    // use differences, not compare times. The field is unsigned because its overflow is well
    // defined.
    unsigned time = std::numeric_limits<int>::max();
    bool isStopped = false;
};
} // namespace

TEST_F(SharedFolder, KeepsAllRowsThatTwoProgramsAppend)
{
    // A multiset, so that a row written twice is noticed as well as a lost one.
    std::multiset<std::string> cells = {"Holes"}, inText, inWorkbook;
    for (int i = 0; i < 20; ++i) cells.insert(std::to_string(i));
    OtherProgram program(folder);
    program.Write("sizes.xlsx", {{"\"Holes"}});
    std::ofstream("sizes.txt") << "Holes\n";
    for (const char* file : {"sizes.txt", "sizes.xlsx"}) {
        DirectSession session(Path("box.qar"));
        session.Run("parameter Holes = 0");
        session.Run(std::string("table ") + file);
        // An active table would set Holes itself.
        session.Run("set Design table.1\\Activity = false");
        session.Run("script Fill(p) = Set t = p.Parent.Relations.Item(\"Design table.1\") : first = p.Value : "
                    "For i = first To first + 9 : p.Value = i : t.AddConfigurationRow : Next");
        const auto fill = [&](const char* first) {
            session.Run(std::string("set Holes = ") + first);
            session.Run("run Fill(Holes)");
            return 0;
        };
        // Both children inherit the table as it was before either appended. One adds 0 to 9 and
        // the other 10 to 19, and each must keep the rows that the other has written meanwhile.
        const Program one([&] { return fill("0"); }), other([&] { return fill("10"); });
        EXPECT_EQ(one.WaitForEnd() + other.WaitForEnd(), 0);
    }
    std::ifstream text("sizes.txt");
    for (std::string line; std::getline(text, line);) inText.insert(line);
    // Text cells carry a leading quote and numbers don't. The comparison gives 1 or 0, which is
    // the number of characters to skip.
    for (const auto& row : program.Read("sizes.xlsx")) inWorkbook.insert(row.front().substr(row.front()[0] == '"'));
    EXPECT_EQ(inText, cells);
    EXPECT_EQ(inWorkbook, cells);
}

TEST_F(SharedFolder, HasSheetsWhoseColumnsKeepTheirParametersFromTheOpeningOn)
{
    const auto write = [](const char* heading, const char* width) {
        std::ofstream("sizes.txt") << heading << "\n" << width << "\n";
    };
    const std::string renamed = "The column \"Width\" is named \"Breadth\" now, and still sets \"Width\".";
    // Each of these is the first command after the change, and each must notice it. The document
    // is removed every time, so that no pass profits from the one before.
    for (const char* command : {"print", "save", "set Load = 2kg"}) {
        SCOPED_TRACE(command);
        write("Width (mm)", "10");
        std::filesystem::remove("box.qar");
        DirectSession session(Path("box.qar"));
        for (const char* first : {"parameter Width = 1mm", "parameter Load = 1kg", "table sizes.txt",
                                  "set Design table.1\\Configuration = 1", "reopen"})
            session.Run(first);
        write("Breadth (mm)", "12");
        session.Run(command);
        EXPECT_NE(session.Complaints().find(renamed), std::string::npos) << session.Complaints();
        EXPECT_EQ(session.Run("print Width"), "Width = 12mm\n");
        // The renaming is told once, not again with the next command.
        EXPECT_EQ(session.Complaints(), "");
    }
}

TEST_F(SharedFolder, TakesOneOfTwoDocumentsThatAreSavedAtOnce)
{
    DirectSession session(Path("box.qar"));
    session.Run("parameter Width = 1mm");
    const auto save = [&] {
        session.Run("save");
        return session.Complaints().find("Somebody else has changed the file") != std::string::npos;
    };
    // The lock holds both savers back until each has started. Without it one might finish before
    // the other begins.
    std::optional<LockedFolder> lock(folder);
    Program one(save), other(save);
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // both have come as far as they can
    lock.reset();
    // Each child returns 1 if its save was refused, so exactly one must have been.
    EXPECT_EQ(one.WaitForEnd() + other.WaitForEnd(), 1);
}

// Only of files that the session knows: the user may mean to replace any other.
TEST_F(SharedFolder, KeepsWhatOthersPutInPlaceOfASavedDocumentUntilTheUserKnows)
{
    const char *const changed = "Somebody else has changed the file", *const isOfOtherKind = "no document";
    // The steps share one session and build on each other. A complaint makes that content known:
    // "theirs" is refused once and then replaced, while "newer" put in its place is refused
    // afresh. A null complaint means that the save goes through silently.
    const struct {
        const char *source, *target; // what somebody copies before the command
        const char *command, *complaint;
    } steps[] = {
        {"theirs.qar", "box.qar", "save box.qar", changed},
        {"newer.qar", "box.qar", "save ./box.qar", changed},
        {"newer.qar", "box.qar", "save link.qar", nullptr},      // which leads there
        {"theirs.qar", "variant.qar", "save hard.qar", changed}, // another name of the same file
        {"newer.qar", "variant.qar", "save variant.qar", changed},
        {"theirs.qar", "box.qar", "save", changed},
        {"theirs.qar", "box.qar", "save", nullptr},
        {"letter", "variant.qar", "save variant.qar", isOfOtherKind},
        {"letter", "box.qar", "save", changed},
        {"letter", "box.qar", "save", nullptr},
        {"theirs.qar", "third.qar", "save third.qar", nullptr},
    };
    for (const char* file : {"theirs.qar", "newer.qar"}) {
        DirectSession other(Path(file));
        other.Run(std::string("parameter Source = \"") + file + "\"");
        other.Run("save");
    }
    std::ofstream("letter") << "Dear colleague";
    std::filesystem::create_symlink("box.qar", "link.qar");
    const auto content = [](const char* file) {
        std::ostringstream text;
        text << std::ifstream(file).rdbuf();
        return text.str();
    };

    DirectSession session(Path("box.qar"));
    for (const char* command : {"parameter Width = 1mm", "save", "save variant.qar"}) session.Run(command);
    // A hard link needs an existing file, so this waits for the save; the symbolic link above
    // could be made before its target.
    std::filesystem::create_hard_link("variant.qar", "hard.qar");
    for (const auto& [source, target, command, complaint] : steps) {
        SCOPED_TRACE(std::string(source) + " as " + target + ", " + command);
        std::filesystem::copy_file(source, target, std::filesystem::copy_options::overwrite_existing);
        session.Run(command);
        // The foreign content must survive exactly when there is a complaint.
        EXPECT_EQ(content(target) == content(source), complaint != nullptr);
        // For a null complaint this looks for an empty text, which is found anywhere; the next
        // line then demands silence.
        EXPECT_NE(session.Complaints().find(complaint ? complaint : ""), std::string::npos) << session.Complaints();
        EXPECT_EQ(session.Complaints().empty(), !complaint) << session.Complaints();
    }
}

TEST_F(SharedFolder, ThatStaysLockedIsNamedUnlessTheUserStopsTheWait)
{
    std::ofstream("sizes.txt") << "Width\n10mm\n";
    OtherProgram(folder).Write("sizes.xlsx", {{"\"Load"}, {"\"1kg"}});
    ImpatientSession session(Path("box.qar"));
    for (const char* command :
         {"parameter Width = 1mm", "parameter Load = 1kg", "table sizes.txt", "table sizes.xlsx",
          "set Design table.1\\Activity = false", "action Write() = `Design table.1`.Sheet.SetCell(2, 1, 20mm)"})
        session.Run(command);
    for (const char* command : {"append Design table.1", "append Design table.2", "run Write()", "save"}) {
        SCOPED_TRACE(command);
        for (const bool isStopped : {false, true}) {
            session.isStopped = isStopped;
            const LockedFolder lock(folder);
            const unsigned start = session.time;
            session.Run(command);
            // Rounds to whole seconds, as sleeps may overshoot the limit a little. The unsigned
            // difference stays right when the clock passes the largest int.
            EXPECT_EQ((session.time - start + 500) / 1000, isStopped ? 0u : 30u) << "seconds";
            const bool isNamed = session.Complaints().find("the folder " + folder.string()) != std::string::npos;
            EXPECT_EQ(isNamed, !isStopped) << session.Complaints();
            // Takes the request back, so that it can't stop the next command.
            EXPECT_EQ(bool(QarUserStop::TakeBack()), isStopped);
        }
        // The lock ended with the loop, so the same command must now succeed, with nothing left
        // over from the failed attempts.
        session.Run(command);
        EXPECT_EQ(session.Complaints(), "");
    }
}
