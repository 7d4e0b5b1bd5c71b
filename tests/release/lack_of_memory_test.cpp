/*
 * Disturbs document commands by a failed allocation, a stop by the user or a real memory limit,
 * and checks that the document stays whole and usable. The fixture saves one document with many
 * kinds of relations. Its tests open that file again for each allocation number, disturb one step
 * and compare texts of the document's state. They go on until the step ends before the chosen
 * allocation comes. The tests without the fixture run the command line program under `ulimit` and
 * compare its output, its errors and what a second process finds in the saved file.
 */
#include "Allocations.h"
#include "DocumentCommands.h"
#include "DocumentText.h"
#include "Evaluation.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarSession.h"
#include "QarZebEngine.h"
#include "RandomSeries.h"
#include "Shell.h"
#include "ShownBoxes.h"
#include "TestFolder.h"

#include <fstream>
#include <iostream>
#include <sstream>

namespace
{
// Order matters: parameters come before the relations that use them, and `works` refers to
// relations by numbered names such as Formula.1 or Rule.1. With Width = 20mm the height is 10mm
// and the check holds. Setting Width to 30mm makes it 15mm, which breaks the check and also meets
// the condition of the reaction.
constexpr const char* made[] = {
    "parameter Width = 20mm",
    "parameter Height: Length",
    "parameter Depth: Length",
    "parameter Count: Integer = 1",
    "parameter Angle: Real",
    "parameter Masses: List",
    "parameter Total: Mass",
    "parameter Sizes: List",
    "parameter Name: String",
    "set Sizes = List(5, List(7))",
    "formula Height = Width/2",
    "check Height < 12mm",
    "rule Masses = List(3kg, Count*1kg) + List(1kg)",
    "formula Total = Masses.Sum()",
    "reaction Width = if Width > 25mm { Name = Name + \"wide\" }",
    "action Grow(by : #In Length) = Width = Width + by Masses.Append(5kg)",
    "script Widen(p) = p = \"28 mm\"",
    "parameter Pitch = 20mm",
    "table pitches.txt",
    "action Fail(x : #In Real) = Width = Width + x/0 Sizes.GetItem(7)",
    "script Break(p) = p = \"28 mm\" : p.Missing",
};

// Each of these starts on a newly opened box.qar, so none builds on another. Some can't succeed,
// like a mass for the length Width or a division by zero, and these have to leave the same state
// each time too. The files they read are written by the fixture.
constexpr const char* works[] = {
    "set Width = 30mm",
    "set Sizes = List(List(1, 2), Width, List(List(3)))",
    "run Grow(10mm)",
    "run Widen(Width)",
    "run make.vbs",
    "formula Count = 2",
    "law Count, Angle = Angle = 2*Count",
    "symmetric Depth = 2*Width - 1cm",
    "rename Width = Breadth",
    "modify Formula.1 = Width/3",
    "delete Masses",
    "table sizes.txt",
    "import new.txt",
    "save other.qar",
    "set Design table.1\\Configuration = 2",
    "synchronize Design table.1",
    "delete Design table.1",
    "constraint Width <= 35mm",
    "reaction Count = Angle = 2*Count",
    "action Clear() = Sizes.RemoveAll()",
    "script Show() = MsgBox 1",
    "rule Angle = 1/0",
    "set Width = 3kg",
    "run Fail(3)",
    "run Break(Width)",
    "formula Check.1\\Activity = Count > 3",
    "set Rule.1\\Activity = false",
    "set Formula.1\\Activity = false",
    "modify Rule.1 = Masses = List(Width, List(4kg))",
    "modify Reaction.1 = Name = \"other\"",
    "modify Grow = Width = Width + 2*by",
    "modify Widen = p = \"35 mm\"",
    "rename Formula.2 = Sum",
    "delete Rule.1",
    "delete Width",
    "set Masses = Masses + Sizes",
};

// Swallows what the command throws and forgets its errors, so a test has to judge by the state of
// the document afterwards.
void Do(DocumentCommands& document, const char* command)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    try {
        document.Run(command);
    } catch (...) { // the document tells what it has done
    }
}

std::string Shown(DocumentCommands& document)
{
    std::ostringstream shown;
    // The commands print to std::cout, which writes into the local stream meanwhile. Since `Do`
    // catches what they throw, the former buffer is back before that stream is destroyed.
    std::streambuf* former = std::cout.rdbuf(shown.rdbuf());
    for (const char* command : {"print", "relations"}) Do(document, command);
    std::cout.rdbuf(former);
    return shown.str();
}

// All that the document keeps, but for the marks of what isn't up to date: a step with nothing else can't be undone.
std::string Kept()
{
    // Looks at the first document of the session only, so the one under test has to be the first.
    std::string text = DocumentText(*QarSession::GetPtrSession()->Documents().front());
    // In each line that starts with an asterisk, the first space and the character after it are
    // cut out: "*a b c" becomes "*a c". A space has to follow, for erase throws when its position
    // is npos.
    for (std::size_t at = text.find("\n*"); at != text.npos; at = text.find("\n*", at + 1))
        text.erase(text.find(' ', at), 2);
    return text;
}

// Gives each test a folder with the input files, a running engine and a saved box.qar.
class LackOfMemory : public testing::Test, protected TestFolder
{
  protected:
    LackOfMemory()
    {
        // The commands name their files without a folder, so this comes before anything is written
        // or opened.
        std::filesystem::current_path(folder);
        std::ofstream("sizes.txt") << "Width (mm)\tName\n20\tsmall\n35\tlarge\n";
        std::ofstream("pitches.txt") << "Pitch (mm)\n20\n35\n";
        std::ofstream("new.txt") << "Length\t20mm\nArea\t0m2\tWidth*Width\n";
        std::ofstream("make.vbs") << "Sub main\nQaros.CurrentDocument.Parameters.CreateReal \"a\", 3\n"
                                     "Qaros.CurrentDocument.Relations.CreateCheck \"C\", \"\", \"a > 1\"\nEnd Sub";
        QarZebEngine::Init(NULL_var);
        // Lives only until the constructor ends, so the tests start from the saved file and not
        // from this object.
        DocumentCommands document("box.qar");
        for (const char* command : made) Do(document, command);
        Do(document, "save");
    }
    // Leaves the folder in the destructor's body, while the base class that holds its path still
    // exists.
    ~LackOfMemory() override
    {
        QarZebEngine::End();
        std::filesystem::current_path(folder.parent_path());
    }

    // Whichever allocation it comes at, undo leads back, and the same work can be done afterwards.
    template <class Trouble>
    void CheckThatWorkCanBeRepeated() const;

    // With 7, the allocations tried are 1, 8, 15 and so on.
    const int step = AreTestsLong() ? 1 : 7; // from one of these allocations to the next
    const ShownBoxes boxes;
};

// First does the work undisturbed to learn the state before it and the output after it. Then it
// repeats, for growing allocation numbers: open, work with trouble, undo, compare, work again,
// compare. `Trouble` needs a constructor that takes the number and a static HasCome.
template <class Trouble>
void LackOfMemory::CheckThatWorkCanBeRepeated() const
{
    for (const char* work : works) {
        std::string before, after;
        {
            DocumentCommands document("box.qar");
            before = Kept();
            Do(document, work);
            after = Shown(document);
        }
        bool hasCome = true;
        for (int number = 1; hasCome; number += step) {
            SCOPED_TRACE(std::string(work) + ", allocation " + std::to_string(number));
            DocumentCommands document("box.qar");
            {
                // The trouble is over at the end of this block, so the undo and the second attempt
                // run undisturbed.
                const Trouble trouble(number);
                Do(document, work);
                // Asked before the destructor resets the number, since HasCome is true for any
                // count after that. False means that the work took fewer allocations, and this
                // pass is the last.
                hasCome = Trouble::HasCome();
            }
            Do(document, "undo");
            ASSERT_EQ(Kept(), before);
            Do(document, work);
            ASSERT_EQ(Shown(document), after);
        }
    }
}
} // namespace

TEST_F(LackOfMemory, EndsOneWorkAndLeavesTheDocumentWhole) { CheckThatWorkCanBeRepeated<FailingAllocation>(); }
// Here the allocation succeeds, but a stop is asked for at that moment. The destructor takes it
// back before the undo.
TEST_F(LackOfMemory, LeavesTheDocumentWholeLikeAStopByTheUser) { CheckThatWorkCanBeRepeated<StoppingAllocation>(); }

TEST_F(LackOfMemory, EndsAnUndoWhichCanBeRepeated)
{
    for (const char* work : works) {
        bool hasFailed = true;
        for (int number = 1; hasFailed; number += step) {
            SCOPED_TRACE(std::string(work) + ", allocation " + std::to_string(number));
            DocumentCommands document("box.qar");
            const std::string before = Kept();
            Do(document, work);
            const std::string after = Shown(document);
            {
                // Begins after the work, so the numbers count the allocations of the undo alone.
                const FailingAllocation failing(number);
                Do(document, "undo");
                hasFailed = FailingAllocation::HasCome();
            }
            // Finishes an undo that failed. If the first one got through, this one must change
            // nothing, as the same state is expected either way.
            Do(document, "undo");
            ASSERT_EQ(Kept(), before);
            Do(document, "redo");
            ASSERT_EQ(Shown(document), after);
        }
    }
}

TEST_F(LackOfMemory, LetsTheDocumentBeOpenedAgain)
{
    const auto open = [] {
        DocumentCommands document("box.qar");
        return Kept() + Shown(document);
    };
    const std::string whole = open();
    bool hasFailed = true;
    for (int number = 1; hasFailed; number += step) {
        SCOPED_TRACE("allocation " + std::to_string(number));
        try {
            const FailingAllocation failing(number);
            // May throw, and then `hasFailed` keeps its true and the next number is tried.
            QarDocumentServices::Open("box.qar");
            hasFailed = FailingAllocation::HasCome();
        } catch (...) { // where it can't even be told
        }
        const auto documents = QarSession::GetPtrSession()->Documents();
        // Removes whatever the attempt has left in the session, complete or not, so that `open`
        // reads the file anew.
        for (const QarVar<QarDocument>& document : documents) QarDocumentServices::Remove(document);
        ASSERT_EQ(open(), whole);
    }
}

TEST_F(LackOfMemory, UnlikeAStopByTheUserKeepsTheDocumentClosed)
{
    bool hasCome = true;
    for (int number = 1; hasCome; number += step) {
        SCOPED_TRACE("allocation " + std::to_string(number));
        const StoppingAllocation stopping(number);
        // The stop may come at any point of the opening, and still no exception may leave the
        // constructor.
        EXPECT_NO_THROW(DocumentCommands("box.qar"));
        hasCome = StoppingAllocation::HasCome();
    }
}

TEST_F(LackOfMemory, ListsEndBefore)
{
    DocumentCommands document("box.qar");
    // The list doubles in each pass: after 19 it has 524288 items, and the 20th would make
    // 1048576, more than the limit of 1000000. The loop would allow 39 passes.
    document.Run("action Double() = let l (List) let i = 1 l = List(1) for i while i < 40 { l = l + l }");
    const QarErrorScope errors(QarErrorScope::Forget);
    document.Run("run Double()");
    EXPECT_NE(RecordedErrors().SearchSubString("A list gets more than 1000000 items."), -1);
}

TEST(LackOfMemoryInTheProgram, EndsOnlyTheTextThatFillsIt)
{
    // The sixth command, the run, uses up the memory and is undone. Then x = 7 gives y = 8, and
    // the next undo brings back x = 5 and y = 6. The second process shows that the save worked as
    // well.
    const Outcome outcome =
        RunCommand("ulimit -d 150000; qareval --document box.qar 'parameter x = 5' 'parameter L: List' "
                   "'parameter y: Real' 'formula y = x + 1' 'action Fill() = let i = 1 for i while i < 1000000000 { "
                   "L.Append(i) }' 'run Fill()' undo 'set x = 7' 'print y' undo print save; "
                   "qareval --document box.qar 'print x'");
    EXPECT_EQ(outcome.output, "y = 8\nx = 5\nL = List()\ny = 6\nx = 5\n");
    EXPECT_EQ(outcome.error, "6: Line 1: The evaluation failed. Fill: There isn't enough memory.\n");
}

TEST(LackOfMemoryInTheProgram, IsNoneWhereItemsOnlyComeAndGo)
{
    for (const std::string edits : {"L.Append(i) L.RemoveItem(1)", "L = List(i, 7)", "if i < 400 { L.Append(i) }"}) {
        // The first undo takes back the run, so S and T follow List(5, 6) again. The next two take
        // back the action and the setting of that list, which leads to List(7, 8). T holds the
        // same items in descending order.
        const Outcome outcome =
            RunCommand("ulimit -d 40000; qareval --document box.qar 'parameter L: List' 'set L = List(7, 8)' "
                       "'parameter S: List' 'formula S = L' 'parameter T: List' "
                       "'formula T = L.Sort(\">\", \"Real\", \"\", \"\")' 'set L = List(5, 6)' "
                       "'action Fill() = let i = 1 for i while i < 20000 { " +
                       edits + " }' 'run Fill()' undo 'print S' 'print T' undo undo 'print S' 'print T'");
        EXPECT_EQ(outcome.output, "S = List(5, 6)\nT = List(6, 5)\nS = List(7, 8)\nT = List(8, 7)\n") << edits;
        EXPECT_EQ(outcome.error, "") << edits;
    }
}

TEST(LackOfMemoryInTheProgram, EndsOnlyTheOldestStepsOfALongDay)
{
    // Two undos after the 20000th value give x = 19998. `tail` keeps the 201 lines of the last
    // `changes`, for x and y1 to y200, and `head` the first three of them. The new process finds
    // y7 = 7 * 19998 = 139986.
    const Outcome outcome =
        RunCommand("(echo 'parameter x = 0'; for i in $(seq 200); do printf 'parameter y%d: Real\\nformula y%d = "
                   "x*%d\\n' $i $i $i; "
                   "done; echo changes; seq -f 'set x = %g' 20000; printf 'undo\\nundo\\nchanges\\nsave\\n') "
                   "| (ulimit -d 25000; qareval --document box.qar) | tail -n 201 | head -n 3; qareval --document "
                   "box.qar 'print y7'");
    EXPECT_EQ(outcome.output, "x = 19998\ny1 = 19998\ny2 = 39996\ny7 = 139986\n");
    EXPECT_EQ(outcome.error, "");
}

// They wait until the command is done.
TEST(LackOfMemoryInTheProgram, LosesOnlyTheMessagesThatFillIt)
{
    // Nineteen doublings turn 4 characters into 2097152, so a few hundred such messages exceed the
    // limit of 500000 KiB.
    const Outcome outcome = RunCommand(
        "ulimit -v 500000; qareval --document box.qar 'parameter x = 5' 'action Tell() = let t (String) let i = 1 "
        "t = \"long\" for i while i < 20 { t = t + t } for i while i < 1000 { Message(t) }' 'run Tell()' 'print x'");
    // Only the beginning is compared, as more output may follow. The command after the run still
    // prints, though the status tells of a failure.
    EXPECT_EQ(outcome.output.substr(0, 6), "x = 5\n");
    EXPECT_EQ(outcome.status, 1);
}

TEST(LackOfMemoryInTheProgram, LosesOnlyTheLineThatFillsIt)
{
    // Sends 100 million bytes without a line break, twice what the limit allows, and then `save`
    // on a line of its own. It closes a brace that the caller opens, and the caller adds the
    // arguments and the last brace.
    const char* const limited = "head -c 100000000 /dev/zero; echo; echo save; } | { ulimit -d 50000; qareval ";
    const Outcome session = RunCommand(std::string("{ echo 'parameter x = 5'; ") + limited +
                                       "--document box.qar; echo $?; }; qareval --document box.qar print");
    EXPECT_EQ(session.output, "1\nx = 5\n");
    EXPECT_EQ(session.error, "2: There isn't enough memory.\n");
    // With "-" the program ends with an error and status 1.
    const Outcome text = RunCommand(std::string("{ ") + limited + "-; }");
    EXPECT_EQ(text.error, "qareval: There isn't enough memory.\n");
    EXPECT_EQ(text.status, 1);
}

TEST(LackOfMemoryInTheProgram, LeavesEnoughToSaveWhatFillsIt)
{
    const Outcome outcome = RunCommand(
        "{ echo 'record steps.vbs'; seq -f 'parameter P%g = 1mm' 9000; echo save; } | (ulimit -d 20000; qareval "
        "--document box.qar 2>errors); echo $?; grep -c '^9001: .*memory' errors; qareval --document box.qar "
        "'print P7000'; qareval --document other.qar 'run steps.vbs' 'print P7000'");
    EXPECT_EQ(outcome.output, "1\n1\nP7000 = 1mm\nP7000 = 1mm\n");
    EXPECT_EQ(outcome.error, "");
}

// What the import has made is taken back while there is hardly any memory.
TEST(LackOfMemoryInTheProgram, EndsOnlyTheImportThatFillsIt)
{
    const Outcome outcome = RunCommand(
        "seq -f 'P%g\t1mm' 20000 >large.txt; for limit in 19000 21000 32000 34000 36000; do (ulimit -d $limit; qareval "
        "--document $limit.qar 'parameter K = 1' 'import large.txt' save); qareval --document $limit.qar "
        "print; done");
    std::string output, error;
    for (int i = 0; i < 5; ++i) {
        // One line for each of the five limits in the command, so both lists have to change
        // together. Only K is left, as the import is the second command and fails.
        output += "K = 1\n";
        error += "2: There isn't enough memory.\n";
    }
    EXPECT_EQ(outcome.output, output);
    EXPECT_EQ(outcome.error, error);
}
