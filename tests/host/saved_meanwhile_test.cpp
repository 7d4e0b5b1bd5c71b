/*
 * Documents with design tables are open here while a shell, or a thread, changes the files of
 * their sheets. The fixture plays a transcript in a folder of its own, writes down what each
 * command answers and tells, and compares the result with the transcript itself. The tests check
 * when a changed sheet is followed, that this can be undone, and what happens while a file is
 * missing, damaged or half written. Where a transcript doesn't suffice, a test drives the
 * DirectSession itself.
 */
#include "DirectSession.h"
#include "TestFolder.h"
#include "WorkbookProgram.h"

#include <atomic>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <thread>

// Sheets that others save while the document is open.

namespace
{
class SavedMeanwhile : public testing::Test, protected TestFolder
{
  protected:
    // Relative names such as sizes.txt must mean the same file to the document and to the shell
    // commands, which inherit this folder.
    SavedMeanwhile() { std::filesystem::current_path(folder); }
    // Runs before the destructor of TestFolder, so the process has left the folder by then.
    ~SavedMeanwhile() override { std::filesystem::current_path(folder.parent_path()); }

    // Runs commands, and compares what the user sees: below each, indented, stand its answer and, behind "! ", what it
    // has told. "$ " begins what a shell does meanwhile.
    void Check(const char* text)
    {
        // The name is the same in each call, so a second Check in one test goes on with the
        // document that the first has saved.
        DirectSession session(Path("box.qar"));
        std::string shown;
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) {
            // Expected answers are skipped here and built anew below, so a missing, additional or
            // changed one shows in the comparison at the end.
            if (line.starts_with("  ")) continue;
            shown += line + "\n";
            if (line.starts_with("$ ")) {
                // ASSERT leaves Check at once, as the rest of the transcript would mean nothing
                // without the changed file.
                ASSERT_EQ(std::system(line.substr(2).c_str()), 0) << line;
                continue;
            }
            shown += Indented("  ", session.Run(line));
            shown += Indented("  ! ", session.Complaints());
        }
        session.End();
        EXPECT_EQ(shown, text);
    }

    // As a member it outlasts each session, since these are local to Check or to a test.
    const Engine engine;

  private:
    std::string Indented(const char* indent, const std::string& text) const
    {
        const std::string place = folder.string() + "/";
        std::string indented;
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line); indented += indent + line + "\n") {
            // The folder's name differs from run to run, so it is cut out of the line; only the
            // first one in a line goes.
            if (const std::size_t path = line.find(place); path != line.npos) line.erase(path, place.size());
            if (line.starts_with(": ")) line.erase(0, 2); // a message without title
        }
        return indented;
    }
};
} // namespace

TEST_F(SavedMeanwhile, AreFollowedBeforeTheNextCommandInAStepOfTheirOwn)
{
    // Following is a step of its own: the first undo takes back the chosen row and leaves 12mm
    // from the new file, and the second takes back the file's change and gives 11mm. The last part
    // shows that save follows first, too, or else a sheet changed just before it would be saved
    // with old values.
    Check(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\n10mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
changes
  Width = 10mm
  Load = 1kg
$ printf 'Width\tLoad\n11mm\t2kg\n21mm\t3kg\n' >sizes.txt
changes
  Width = 11mm
  Load = 2kg
$ printf 'Width\tLoad\n12mm\t2kg\n22mm\t3kg\n' >new; mv new sizes.txt
set Design table.1\Configuration = 2
print
  Width = 22mm
  Load = 3kg
undo
print
  Width = 12mm
  Load = 2kg
undo
print
  Width = 11mm
  Load = 2kg
$ printf 'Width\tLoad\n13mm\t2kg\n23mm\t3kg\n' >sizes.txt
save
reopen
print Width
  Width = 13mm
)~");
}

TEST_F(SavedMeanwhile, AreFollowedByTheRecordedScriptToo)
{
    // Load gets its column only after the recording has begun. The second session starts from the
    // document saved before that, with 1kg, so the 2kg must come from the script.
    Check(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\n10mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
save
record steps.vbs
$ printf 'Width\tLoad\n11mm\t2kg\n' >sizes.txt
print Load
  Load = 2kg
)~");
    Check(R"~(print Load
  Load = 1kg
run steps.vbs
print Load
  Load = 2kg
)~");
}

TEST_F(SavedMeanwhile, AColumnThatIsRenamedForAWhileStopsNoRecordedScript)
{
    // The recording contains the time when the column was named W, but at the replay the file has
    // its first heading again. The script must still get to its last command, which makes Load.
    Check(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
save
record steps.vbs
$ printf 'W\n11mm\n' >sizes.txt
print Width
  Width = 11mm
  ! Design table.1: Renamed column: The column "Width" is named "W" now, and still sets "Width". To set another parameter, name it like that one.
$ printf 'Width\n10mm\n' >sizes.txt
parameter Load = 2kg
)~");
    Check(R"~(run steps.vbs
print
  Width = 10mm
  Load = 2kg
)~");
}

TEST_F(SavedMeanwhile, WhatTheDocumentWritesIsNoChangeButWhatOthersAddToItIs)
{
    // Undone rows stay in the file, so row 3 can be chosen although only one append is redone. The
    // line that the shell adds comes fifth, behind 10mm and three rows of 1mm. SetCell counts the
    // heading, so its row 6 is configuration 5, and the 8mm written there outlast the undo of
    // Write.
    Check(R"~(parameter Width = 1mm
parameter Holes = 0
$ printf 'Width\n10mm\n' >sizes.txt
table sizes.txt
append Design table.1
append Design table.1
set Holes = 1
undo
undo
  ! the row stays in the file of the sheet
undo
  ! the row stays in the file of the sheet
redo
set Design table.1\Configuration = 3
print
  Width = 1mm
  Holes = 0
append Design table.1
$ echo 7mm >>sizes.txt
undo
  ! the row stays in the file of the sheet
set Design table.1\Configuration = 5
print Width
  Width = 7mm
set Design table.1\Activity = false
action Write() = `Design table.1`.Sheet.SetCell(6, 1, 8mm)
run Write()
set Holes = 2
undo
undo
set Design table.1\Activity = true
print
  Width = 8mm
  Holes = 0
)~");
}

// The file's date is older than what the document writes, as when the user needs a moment for a command.
TEST_F(SavedMeanwhile, ATableWithACopyKeepsTheRowsThatAnUndoHasGivenBack)
{
    // The third argument, True, makes the table keep a copy. After the undo, row 2 must give 20mm
    // again and not the 30mm of Write. A new date with the same content changes nothing, even with
    // update; only new content brings 40mm.
    Check(R"~(parameter Width = 1mm
parameter Rows = 0
$ printf 'Width\n10mm\n20mm\n' >sizes.txt; touch -d 2001-01-01 sizes.txt
$ printf 'Sub main\nSet d = Qaros.CurrentDocument\nSet t = d.Relations.CreateDesignTable("", "", True, "sizes.txt")\nt.AddColumnAssociation d.Parameters.Item(1), "Width"\nEnd Sub\n' >make.vbs
run make.vbs
rule Rows = `Design table.1`.Sheet.RowsNb
set Design table.1\Configuration = 2
set Design table.1\Activity = false
action Write() = `Design table.1`.Sheet.SetCell(3, 1, 30mm)
reopen
allow
run Write()
  ! "Rows" is out of date; to compute it, write 'update'
undo
set Design table.1\Activity = true
print Width
  Width = 20mm
$ touch -d 2002-02-02 sizes.txt
update
print Width
  Width = 20mm
$ printf 'Width\n10mm\n40mm\n' >sizes.txt
print Width
  Width = 40mm
  ! "Rows" is out of date; to compute it, write 'update'
)~");
}

TEST_F(SavedMeanwhile, AreFollowedAlsoWhenTheFormerFileIsPutBackAfterAnUndo)
{
    // The undo brings back 10mm while the file still has 11mm. When the former file returns, row 2
    // must give its 20mm and not the 22mm that were read in between.
    Check(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt; cp sizes.txt former.txt
table sizes.txt
set Design table.1\Configuration = 1
$ printf 'Width\n11mm\n22mm\n' >sizes.txt
print Width
  Width = 11mm
undo
print Width
  Width = 10mm
$ cp former.txt sizes.txt
set Design table.1\Configuration = 2
print Width
  Width = 20mm
)~");
}

TEST_F(SavedMeanwhile, AreLeftByWhatOnlyShowsWhileSomethingCanBeRedone)
{
    // Following would be a new step and would end what can be redone, so print only tells that the
    // table is out of date, once for each change of the file. The two redos that come after must
    // still work. With update the user chooses to follow: Width becomes 12mm, and that step can be
    // undone and redone itself.
    Check(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
append Design table.1
parameter Load = 1kg
undo
undo
  ! the row stays in the file of the sheet
undo
undo
redo
$ printf 'Width\n11mm\n22mm\n33mm\n' >sizes.txt
redo
print Width
  Width = 10mm
  ! "Design table.1" is out of date, since "sizes.txt" has changed; to follow it, write 'update'
how Width
  Design table.1: sizes.txt
  Design table.1\Configuration = 1
redo
redo
undo
print Width
  Width = 10mm
$ printf 'Width\n12mm\n24mm\n36mm\n' >sizes.txt
print Width
  Width = 10mm
  ! "Design table.1" is out of date, since "sizes.txt" has changed; to follow it, write 'update'
update
print Width
  Width = 12mm
undo
print Width
  Width = 10mm
redo
print Width
  Width = 12mm
set Design table.1\Configuration = 3
print Width
  Width = 36mm
)~");
}

TEST_F(SavedMeanwhile, GiveARowThatWasMissingUntilAnUndo)
{
    // Row 3 is refused while the sheet has two rows, and is taken once the file has a third. The
    // first undo takes back only the new sheet, the second also Row = 3. After the redo it needs
    // update to get the 30mm again.
    Check(R"~(parameter Row = 2
parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt
table sizes.txt
formula Design table.1\Configuration = Row
set Row = 3
  ! Formula.1: The parameter "Configuration" can't take the value 3; possible are 0 to 2.
$ printf 'Width\n10mm\n20mm\n30mm\n' >sizes.txt
print Width
  Width = 30mm
undo
print Width
  Width = 20mm
undo
print
  Row = 2
  Width = 20mm
redo
update
print
  Row = 3
  Width = 30mm
)~");
}

TEST_F(SavedMeanwhile, AreFollowedByATextThatChoosesTheRow)
{
    // The place of the row changes with each file: for 15mm it is row 2 with 20mm, then row 4 with
    // 21mm, row 2 with 22mm and at last row 1 with 16mm. The chosen number must therefore be
    // computed from the new sheet.
    Check(R"~(parameter Width = 1mm
parameter Need = 15mm
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
formula Design table.1\Configuration = `Design table.1`.Sheet.CloserSupConfig("Width", Need)
$ printf 'Width (mm)\n3\n5\n10\n21\n' >sizes.txt
print Width
  Width = 21mm
append Design table.1
$ printf 'Width (mm)\n10\n22\n' >sizes.txt
print Width
  Width = 22mm
$ printf 'Width (mm)\n16\n22\n' >sizes.txt
print Width
  Width = 16mm
)~");
}

TEST_F(SavedMeanwhile, LetTheRowBeComputedAnewBeforeItsValuesAreTaken)
{
    // The row is chosen by a formula, by a rule, or by a formula through another parameter; the
    // order must hold for each.
    const std::string choices[] = {
        R"~(formula Design table.1\Configuration = `Design table.1`.Sheet.CloserSupConfig("Power", Need))~",
        R"~(rule `Design table.1\Configuration` = `Design table.1`.Sheet.CloserSupConfig("Power", Need))~",
        "parameter Row = 0\n"
        "formula Row = `Design table.1`.Sheet.CloserSupConfig(\"Power\", Need)\n"
        "formula Design table.1\\Configuration = Row",
    };
    for (const std::string& choice : choices) {
        // Without this, the next choice would go on with the document of the one before.
        std::filesystem::remove(folder / "box.qar");
        // Reversing the file moves C9 from row 3 to row 1. Taking the old row first would make
        // Motor "A2" for a moment, and the reaction would count it, so Strong = 0 proves that the
        // row was computed first. When no motor reaches 8kW, Motor keeps "C9" until D8 fits.
        Check((R"~(parameter Need = 8kW
parameter Motor = ""
parameter Strong = 0
$ printf 'Motor\tPower (kW)\nA2\t2\nB5\t5\nC9\t9\n' >motors.txt
table motors.txt
  ! columns without a parameter of their name: "Power"
)~" + choice + R"~(
reaction Motor = if Motor <> "C9" { Strong = Strong + 1 }
print Motor
  Motor = C9
$ printf 'Motor\tPower (kW)\nC9\t9\nB5\t5\nA2\t2\n' >motors.txt
print Strong
  Strong = 0
$ printf 'Motor\tPower (kW)\nA2\t2\nB5\t5\nC7\t7\n' >motors.txt
print Motor
  Motor = C9
  ! no row of "Design table.1" is chosen now, so "Motor" keeps its value; if none fits, add one to its sheet
$ printf 'Motor\tPower (kW)\nD8\t8\nA2\t2\nB5\t5\n' >motors.txt
print Motor
  Motor = D8
)~")
                  .c_str());
    }
}

TEST_F(SavedMeanwhile, ThatAreGoneForAWhileKeepTheirValues)
{
    // The missing file is told once, not at each command, and Width keeps its value. A folder of
    // the same name exists but can't be read, which brings another complaint. Once there is a file
    // again, its 11mm are taken.
    Check(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\n10mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ mv sizes.txt away
print Width
  Width = 10mm
  ! "Design table.1" misses its file "sizes.txt"; put it there or beside the document
print Width
  Width = 10mm
$ mv away sizes.txt
print Width
  Width = 10mm
$ mv sizes.txt away; mkdir sizes.txt
set Load = 2kg
  ! the sheet of "Design table.1" can't be read, or names two columns alike
$ rmdir sizes.txt; printf 'Width\n11mm\n' >sizes.txt
print
  Width = 11mm
  Load = 2kg
)~");
}

TEST_F(SavedMeanwhile, ThatWerePutBesideTheDocumentStayInUseWhenTheFormerFileIsBack)
{
    // The two files differ in each row, so the value tells which is in use: 21mm and 11mm come
    // from the one beside the document, where far/sizes.txt would give 20mm and 10mm. The choice
    // must hold after the reopening, too.
    Check(R"~(parameter Width = 1mm
save
$ mkdir far; printf 'Width\n10mm\n20mm\n' >far/sizes.txt
table far/sizes.txt
set Design table.1\Configuration = 1
$ mv far/sizes.txt away
reopen
  ! "Design table.1" misses its file "far/sizes.txt"; put it there or beside the document
  ! "Design table.1" misses its file "far/sizes.txt"; put it there or beside the document
$ printf 'Width\n11mm\n21mm\n' >sizes.txt
print Width
  Width = 11mm
$ mv away far/sizes.txt
set Design table.1\Configuration = 2
reopen
print Width
  Width = 21mm
set Design table.1\Configuration = 1
print Width
  Width = 11mm
)~");
}

TEST_F(SavedMeanwhile, ThatWereMissingAtTheOpeningAreFollowedAlsoAfterAnUndo)
{
    // The undo takes back the row that couldn't be evaluated, so 10mm remain when the file
    // returns. The table must still notice that return, although it had no sheet to compare with
    // since the opening.
    Check(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ mv sizes.txt away
reopen
  ! "Design table.1" misses its file "sizes.txt"; put it there or beside the document
  ! "Design table.1" misses its file "sizes.txt"; put it there or beside the document
set Design table.1\Configuration = 2
  ! Design table not evaluated: The design table "Design table.1" was not evaluated, since its sheet can't be read.
undo
$ mv away sizes.txt
print Width
  Width = 10mm
set Design table.1\Configuration = 2
print Width
  Width = 20mm
)~");
}

TEST_F(SavedMeanwhile, ThatCantBeReadForAMomentGiveTheChosenRowOnceTheyAreBack)
{
    // Isn't used again, but is held until the end of the test.
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    const auto shell = [](const std::string& command) { ASSERT_EQ(std::system(command.c_str()), 0) << command; };
    shell("/usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook()\n"
          "for row in [\"Width (mm)\"], [10], [20], [30]: w.active.append(row)\n"
          "w.save(\"whole.xlsx\")'");
    // Empty, cut off after 300 bytes, gone, or a folder in its place: four ways in which the file
    // can't be read.
    const std::string damages[] = {": >sizes.xlsx", "head -c 300 whole.xlsx >sizes.xlsx", "rm sizes.xlsx",
                                   "rm sizes.xlsx; mkdir sizes.xlsx"};
    for (const std::string& damage : damages)
        for (const bool isOpen : {false, true}) {
            SCOPED_TRACE(damage + (isOpen ? " after the opening" : " before the opening"));
            std::filesystem::remove(folder / "box.qar");
            // The option -p keeps the date, so the whole file that comes back later has the size
            // and date it had before.
            shell("rm -rf sizes.xlsx; cp -p whole.xlsx sizes.xlsx");
            DirectSession session(Path("box.qar"));
            for (const char* command :
                 {"parameter Width = 1mm", "parameter Factor = 1", "parameter Most: Length", "table sizes.xlsx",
                  "formula Most = Factor*`Design table.1`.Sheet.MaxInColumn(1)",
                  "set Design table.1\\Configuration = 3", "save"})
                session.Run(command);
            if (!isOpen) shell(damage);
            session.Run("reopen");
            if (isOpen) shell(damage);

            // The row is chosen while its values can't be had; the choice must be kept for later.
            session.Run("set Design table.1\\Configuration = 1");
            EXPECT_NE(session.Complaints(), "");
            session.Run("set Factor = 2");
            EXPECT_NE(session.Complaints().find("The sheet of the design table \"Design table.1\" can't be read."),
                      std::string::npos);
            // Width keeps the 30mm of row 3, but Most is unset, since a formula that can't read
            // the sheet has no result.
            EXPECT_EQ(session.Run("print"), "Width = 30mm\nFactor = 2\nMost = <unset>\n");
            EXPECT_EQ(session.Complaints(), "") << "it was told";
            if (isOpen) session.Run("reopen");
            shell("rm -rf sizes.xlsx; cp -p whole.xlsx sizes.xlsx");
            // The print alone brings the chosen row 1, while Most waits for the update below: 2
            // times the maximum 30mm.
            EXPECT_EQ(session.Run("print Width"), "Width = 10mm\n");
            session.Run("update");
            EXPECT_EQ(session.Run("print"), "Width = 10mm\nFactor = 2\nMost = 60mm\n");
            session.Run("set Design table.1\\Configuration = 2");
            EXPECT_EQ(session.Run("print Width"), "Width = 20mm\n");
        }
}

TEST_F(SavedMeanwhile, AreFollowedAlsoWhenTheyHaveTheSameSizeAndDate)
{
    // Both files have 16 bytes and the same date, which cp -p keeps, so only their content can
    // tell them apart.
    Check(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt; printf 'Width\n11mm\n22mm\n' >old.txt; touch -d 2001-01-01 sizes.txt old.txt
table sizes.txt
set Design table.1\Configuration = 2
$ cp -p old.txt sizes.txt
print Width
  Width = 22mm
)~");
}

TEST_F(SavedMeanwhile, ThatWereMissingWhenTheirTableCameBackAreFollowed)
{
    // The file goes while the table is deleted, so the undo brings back a table without its sheet.
    // Width has its value from the undo, and the file's return must be noticed as usual.
    Check(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
delete Design table.1
$ mv sizes.txt away
undo
print Width
  Width = 20mm
  ! "Design table.1" misses its file "sizes.txt"; put it there or beside the document
$ mv away sizes.txt
set Design table.1\Configuration = 1
print Width
  Width = 10mm
)~");
}

TEST_F(SavedMeanwhile, ThatAreMissingLetParametersGo)
{
    // A column loses its parameter while its sheet can't be read. When the file is back, its Width
    // column must be passed over and row 2 set Depth alone.
    Check(R"~(parameter Width = 1mm
parameter Depth = 1mm
$ printf 'Width\tDepth\n10mm\t1mm\n20mm\t2mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ mv sizes.txt away
reopen
  ! "Design table.1" misses its file "sizes.txt"; put it there or beside the document
  ! "Design table.1" misses its file "sizes.txt"; put it there or beside the document
delete Width
  ! Design table.1: Column without parameter: The parameter "Width" was deleted. The column "Width" has no parameter now.
  ! Design table not evaluated: The design table "Design table.1" was not evaluated, since its sheet can't be read.
$ mv away sizes.txt
set Design table.1\Configuration = 2
print
  Depth = 2mm
)~");
}

TEST_F(SavedMeanwhile, AreFollowedByEachTableOnTheFileAlsoByOneThatKeepsACopy)
{
    // The script makes two tables on one file, the second with a copy, and lets them choose rows 1
    // and 2. Both follow in the same step, so one undo gives back a and b together.
    Check(R"~(parameter Name = "c"
parameter Other = ""
$ printf 'Name\na\nb\n' >sizes.txt
$ printf 'Sub main\nSet d = Qaros.CurrentDocument\nFor i = 1 To 2\nSet t = d.Relations.CreateDesignTable("", "", i = 2, "sizes.txt")\nt.AddColumnAssociation d.Parameters.Item(i), "Name"\nt.CurrentConfiguration = i\nNext\nEnd Sub\n' >make.vbs
run make.vbs
$ printf 'Name\nx\ny\n' >sizes.txt
print
  Name = x
  Other = y
undo
print
  Name = a
  Other = b
redo
print
  Name = x
  Other = y
)~");
}

TEST_F(SavedMeanwhile, AreOnlyReadWhenTheDocumentMayReadThem)
{
    // After the reopening, this file is only read once allow was given: until then Width stays
    // 10mm, though the file has 11mm. Later changes need no further allow.
    Check(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n' >sizes.dat
table sizes.dat
set Design table.1\Configuration = 1
reopen
$ printf 'Width\n11mm\n' >sizes.dat
print
  Width = 10mm
allow
print
  Width = 11mm
$ printf 'Width\n12mm\n' >sizes.dat
print
  Width = 12mm
)~");
}

TEST_F(SavedMeanwhile, AreReadOnceTheyAreWhole)
{
    DirectSession session(Path("box.qar"));
    std::ofstream("sizes.txt") << "Width\tLoad\n10mm\t1kg\n";
    for (const char* command :
         {"parameter Width = 1mm", "parameter Load = 7kg", "table sizes.txt", "set Design table.1\\Configuration = 1"})
        session.Run(command);

    std::ofstream file("sizes.txt");
    // Opening the stream has emptied the file, so from here on it lacks the Load column and its
    // rows.
    file << "Width\n";
    std::atomic<bool> isWhole = false;
    // Adds a row about each millisecond, so the file keeps changing while the command looks at it.
    // Only isWhole ends the loop: a check that left the test before it is set would wait for this
    // thread for ever.
    std::jthread program([&] {
        while (!isWhole) {
            file << "11mm\n" << std::flush;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // The temporary stream is closed at the end of this statement, so the file is complete
        // when the thread ends.
        std::ofstream("sizes.txt") << "Width\tLoad\n12mm\t2kg\n";
    });
    // The half-written sheet has no Load and other rows; none of it may reach the parameters.
    EXPECT_EQ(session.Run("print"), "Width = 10mm\nLoad = 1kg\n") << "it doesn't wait for ever";
    EXPECT_NE(session.Complaints().find("is still being written"), std::string::npos);
    isWhole = true;
    // The next command must not start before the whole file is there.
    program.join();
    EXPECT_EQ(session.Run("print"), "Width = 12mm\nLoad = 2kg\n");
    EXPECT_EQ(session.Complaints(), "");
}

// Each time the value of the parameter that the columns have left stays.
TEST_F(SavedMeanwhile, DriveTheParametersThatTheirColumnsAreNamedLikeNow)
{
    // Names decide, not places: with A and B exchanged, each still gets its own value. A heading
    // without a parameter of its name, like Width, goes on setting B, whose column it was. As soon
    // as there is a parameter D, a column of that name sets D instead, and B stays at 11mm.
    Check(R"~(parameter A = 1mm
parameter B = 1mm
$ printf 'A\n2mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ printf 'B\n3mm\n' >sizes.txt
print
  A = 2mm
  B = 3mm
  ! Design table.1: Columns taken off: The column "A" was taken off its parameter.
undo
print
  A = 2mm
  B = 1mm
redo
$ printf 'A\tB\n4mm\t5mm\n' >sizes.txt
print
  A = 4mm
  B = 5mm
$ printf 'B\tA\n6mm\t7mm\n' >sizes.txt
print
  A = 7mm
  B = 6mm
$ printf 'C\tB\tA\n8mm\t9mm\t10mm\n' >sizes.txt
print
  A = 10mm
  B = 9mm
$ printf 'C\tWidth\tA\n8mm\t11mm\t12mm\n' >sizes.txt
print
  A = 12mm
  B = 11mm
  ! Design table.1: Renamed column: The column "B" is named "Width" now, and still sets "B". To set another parameter, name it like that one.
parameter D = 1mm
$ printf 'C\tD\tA\n8mm\t13mm\t14mm\n' >sizes.txt
print
  A = 14mm
  B = 11mm
  D = 13mm
  ! Design table.1: Columns taken off: The column "Width" was taken off its parameter.
)~");
}

TEST_F(SavedMeanwhile, MayLeadToTheEndOfAnyTable)
{
    // Following the first table changes Width, and its reaction removes the second table before
    // that one is followed, so Load stays 2kg although its file says 3kg. Later the script removes
    // the very table whose new value has started it; the 12mm are taken all the same.
    Check(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\n10mm\n' >sizes.txt; printf 'Load\n2kg\n' >loads.txt
table sizes.txt
table loads.txt
set Design table.1\Configuration = 1
set Design table.2\Configuration = 1
script End(p) = p.Parent.Relations.Remove "Design table.2"
reaction Width = End.Run(Width)
$ printf 'Width\n11mm\n' >sizes.txt; printf 'Load\n3kg\n' >loads.txt
print
  Width = 11mm
  Load = 2kg
modify End = p.Parent.Relations.Remove "Design table.1"
$ printf 'Width\n12mm\n' >sizes.txt
print Width
  Width = 12mm
relations
  Reaction.1: Width = End.Run(Width)
  End(p): p.Parent.Relations.Remove "Design table.1"
)~");
}
