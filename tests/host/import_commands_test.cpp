/*
 * Imports tab-separated text files and workbooks into documents and compares the complaints,
 * values and relations that follow with expected text. Most tests give CheckSession one
 * transcript: lines with "$" run shell commands that write the sheets, indented lines hold the
 * expected output, with "!" before complaints, and the other lines are commands. State carries on
 * through a transcript, so the number of an undo or of a formula depends on the steps before it.
 * Where documents need sets, or many small sheets are compared, DirectSession runs the commands
 * and the test reads Complaints() after the import.
 */
#include "DirectSession.h"
#include "QarDocument.h"
#include "QarIContainer.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelationFactory.h"
#include "QarZebParmServices.h"
#include "Session.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

// A value in the second column is overruled by a formula in the third: "Height" is given 5mm but
// becomes 30mm/3 = 10mm. A row without a formula removes the one its parameter had, so "Width"
// loses 2*Height. Rows that begin with "//", are empty or have no name are passed over, and a
// fourth column is ignored. In "<5kg>;8kg" the brackets mark the current one of the possible
// values. One undo takes all of this back together.
TEST(ImportCommands, RowsMakeAndChangeParametersAndFormulasInOneStep)
{
    // The raw string leaves \t and \n as they are, and printf turns them into tabs and line ends.
    // After redo and reopen, setting 60mm gives 60mm/3 = 20mm, so the imported formula outlasts
    // both, as does the choice of 8kg.
    CheckSession(R"~(parameter Width = 1mm
parameter Height = 1mm
parameter Closed: Boolean
formula Width = 2*Height
$ printf 'Width\t30mm\n// all others follow\nHeight\t5mm\tWidth/3\n\n\t7\nClosed\ttrue\nMy load\t<5kg>;8kg\t\tby test\n' >new.txt
import new.txt
  ! the import has removed "Formula.1", which computed "Width"
  ! to take the import back, write 'undo'
changes
  Width = 30mm
  Height = 10mm
  Closed = true
  My load = 5kg
relations
  Formula.2: Height = Width/3
set My load = 6kg
  ! The parameter "My load" can't take the value 6kg; possible are 5kg, 8kg.
undo
print
  Width = 2mm
  Height = 1mm
  Closed = <unset>
relations
  Formula.1: Width = 2*Height
redo
reopen
set Width = 60mm
set My load = 8kg
print
  Width = 60mm
  Height = 20mm
  Closed = true
  My load = 8kg
)~");
}

// A cell in quotes loses the outer pair, and each doubled quote inside becomes one. This holds for
// names, values and formulas alike: the third cell of "Label" is read as the formula Thread + ",
// zinc".
TEST(ImportCommands, TextsThatSpreadsheetProgramsPutInQuotesAreReadAsMeant)
{
    CheckSession(R"~($ printf 'Thread\t"1/2"" NPT"\n"Finish, colour"\tred\nLabel\ta\t"Thread + "", zinc"""\n' >new.txt
import new.txt
print
  Thread = 1/2" NPT
  Finish, colour = red
  Label = 1/2" NPT, zinc
)~");
}

// A row that doesn't fit is left out whole: "Load" keeps 1kg, and its formula 2*Load isn't made,
// so "Formula.1" is the one for "Width". That one is made but stays inactive, because the rule
// computes "Width" already.
TEST(ImportCommands, TellWhichRowsDontFitAndKeepTheOthers)
{
    // The type of an existing parameter decides how a cell is read, so 4711 stays a text in "Part
    // number". "Size" is made by row 7 with two possible values, which row 8 then has to respect:
    // 3mm is refused and 1mm stays.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
parameter Count = 1
parameter Height = 1mm
parameter Factor: Real
parameter Part number: String
rule Width = 9mm Height = 9mm
$ printf 'Load\t1,5kg\t2*Load\nCount\t2.5\nWidth\t2mm\tHeight*2\nNew\t3mm\nFactor\t1;2mm\nPart number\t4711\nSize\t1mm;2mm\nSize\t3mm\n' >new.txt
import new.txt
  ! "Load" can't take "1,5kg", its value in row 1; numbers are written with a point, as in 1.5kg
  ! "Count" can't take "2.5", its value in row 2; only whole numbers fit
  ! "Factor" can't take "1;2mm", its value in row 5
  ! "Size" can't take "3mm", its value in row 8; possible are 1mm, 2mm
  ! "Formula.1" can't be active: "Rule.1" computes its result already.
print
  Width = 9mm
  Load = 1kg
  Count = 1
  Height = 9mm
  Factor = <unset>
  Part number = 4711
  New = 3mm
  Size = 1mm
)~");
}

// Which would otherwise get a second one of their name.
TEST(ImportCommands, LeaveOutRowsThatNameARelationOrItsParameters)
{
    // The second import brings the same complaints, so neither the first import nor the set
    // commands have changed how these names are found. The row for "Depth" is taken all the same.
    // "Height" stays at 2*1mm = 2mm when "Width" becomes 3mm, because its formula has been
    // switched off by then. The doubled backslashes are for printf, which writes one.
    CheckSession(R"~(parameter Width = 1mm
parameter Height: Length
formula Height = 2*Width
check Width < 5mm
parameter Check.1\warning = wide
  ! there is a parameter "Check.1\warning" already; write 'set Check.1\warning = wide'
$ printf 'Formula.1\\Activity\tfalse\nCheck.1\\warning\twide\nCheck.1\\Activity\t\tWidth > 2mm\nFormula.1\t5\nDepth\t3mm\n' >new.txt
import new.txt
  ! there is a parameter "Formula.1\Activity" already; write 'set Formula.1\Activity = false'
  ! there is a parameter "Check.1\warning" already; write 'set Check.1\warning = wide'
  ! there is a parameter "Check.1\Activity" already
  ! there is a relation "Formula.1" already
set Formula.1\Activity = false
set Check.1\warning = wide
import new.txt
  ! there is a parameter "Formula.1\Activity" already; write 'set Formula.1\Activity = false'
  ! there is a parameter "Check.1\warning" already; write 'set Check.1\warning = wide'
  ! there is a parameter "Check.1\Activity" already
  ! there is a relation "Formula.1" already
set Width = 3mm
print
  Width = 3mm
  Height = 2mm
  Depth = 3mm
  Check.1 = true
)~");
}

// A relation with several results goes as a whole when one of them gets a plain value. The
// complaint then names the results that got plain values, and after them those that nothing
// computes any more. With the second sheet "Depth" is in neither group, since its row brings a
// formula of its own.
TEST(ImportCommands, TellWhichRelationsTheyRemoveAndWhatNothingComputesAnyMore)
{
    // Importing the same sheet again says nothing, yet it is a step of its own, so two undos are
    // needed to get "Rule.1" back. Later an inactive "Rule.1" stays although "Height" gets 7mm,
    // because it computes nothing at that time. The design table goes for the sake of "Depth", and
    // "Price" keeps the 10 that the table gave it.
    CheckSession(R"~(parameter Width = 1mm
parameter Height = 1mm
parameter Depth = 1mm
parameter Load = 1kg
parameter Price = 1
$ printf 'Load\t1kg;2kg\n' >limits.txt; printf 'Depth (mm)\tPrice\n5\t10\n' >sizes.txt
import limits.txt
rule Height = 2*Width Depth = 3*Width Price = 4
formula Load = 2kg
$ printf 'Height\t7mm\nNew\t1\t2*\n' >new.txt
import new.txt
  ! The formula in row 2 is wrong. Nothing was imported. Line 1: This text can't be understood. A value is expected here, not the end of the text.
$ printf 'Height\t7mm\nDepth\t1mm\t2*Height\nLoad\t1kg\tWidth/1mm*1kg\n' >new.txt
import new.txt
  ! the import has removed "Rule.1", which computed "Height"; "Price" stays as it is now
  ! to take the import back, write 'undo'
import new.txt
undo
undo
relations
  Rule.1: Height = 2*Width Depth = 3*Width Price = 4
  Formula.1: Load = 2kg
$ printf 'Height\t7mm\nDepth\t8mm\nLoad\t3kg\n' >new.txt
import new.txt
  ! "Load" can't take "3kg", its value in row 3; possible are 1kg, 2kg; "Formula.1" still computes it
  ! the import has removed "Rule.1", which computed "Height", "Depth"; "Price" stays as it is now
  ! to take the import back, write 'undo'
rule Height = 2*Width
set Rule.1\Activity = false
table sizes.txt
set Design table.1\Configuration = 1
import new.txt
  ! "Load" can't take "3kg", its value in row 3; possible are 1kg, 2kg; "Formula.1" still computes it
  ! the import has removed "Design table.1", which computed "Depth"; "Price" stays as it is now
  ! to take the import back, write 'undo'
relations
  Formula.1: Load = 2kg
  Rule.1 (inactive): Height = 2*Width
print
  Width = 1mm
  Height = 7mm
  Depth = 8mm
  Load = 2kg
  Price = 10
)~");
}

// A relation may go only when its row brings something to replace it. A value that is refused, or
// an empty cell, leaves the formula or the table at work, and the complaint says which one still
// computes the parameter.
TEST(ImportCommands, WhatComputesAParameterStaysWithoutAValueInItsPlace)
{
    // The cell for "Depth" in sizes.txt is empty, so the table doesn't compute it, and 8mm is
    // taken without removing the table. In the last sheet "<3mm>;4mm" replaces the possible values
    // along with the value, which is why 3mm fits now. "Height" changes from one formula to
    // another, and this isn't told as a removal.
    CheckSession(R"~(parameter Width = 1mm
parameter Height = 2mm
parameter Depth = 3mm
parameter Count = 4
$ printf 'Width\t1mm;2mm\n' >limits.txt; printf 'Count\tDepth (mm)\n5\t\n' >sizes.txt
import limits.txt
formula Width = Height
formula Height = 2mm
table sizes.txt
set Design table.1\Configuration = 1
$ printf 'Width\t3mm\nHeight\t\nDepth\t8mm\nCount\t9mm\n' >new.txt
import new.txt
  ! "Width" can't take "3mm", its value in row 1; possible are 1mm, 2mm; "Formula.1" still computes it
  ! row 2 has no value for "Height"; "Formula.2" still computes it
  ! "Count" can't take "9mm", its value in row 4; 9mm has the type Length; "Design table.1" still computes it
$ printf 'Width\t<3mm>;4mm\nHeight\t\t3mm\n' >new.txt
import new.txt
  ! the import has removed "Formula.1", which computed "Width"
  ! to take the import back, write 'undo'
print
  Width = 3mm
  Height = 3mm
  Depth = 8mm
  Count = 5
)~");
}

TEST(ImportCommands, TellWhichListsLoseARelation)
{
    // A formula that is replaced by another counts as gone for lists, too: "Formula.2" drops out
    // of "Checked" although the import names "Formula.1" alone as removed. Undo puts both back
    // into the list, so the delete that follows takes out just one.
    CheckSession(R"~(parameter Width = 1mm
parameter Height = 2mm
formula Width = 2*Height
formula Height = 3mm
parameter Checked: List
set Checked = List(Formula.1, Formula.2, Width)
$ printf 'Width\t5mm\nHeight\t1mm\t4mm\n' >new.txt
import new.txt
  ! the import has removed "Formula.1", which computed "Width"
  ! to take the import back, write 'undo'
  ! "Checked" loses an item: "Formula.1" is gone
  ! "Checked" loses an item: "Formula.2" is gone
print Checked
  Checked = List(Width)
undo
delete Formula.1
  ! "Checked" loses an item: "Formula.1" is gone
print Checked
  Checked = List(Formula.2, Width)
)~");
}

TEST(ImportCommands, NameTheFirstOfManyRelationsThatTheyRemove)
{
    // The loop writes twelve rows, from P1 with 1*2 to P12 with 12*2, and cut drops the formulas
    // for the second file. Both lists in the complaint end after ten names and count the rest: 12
    // - 10 = 2 more.
    CheckSession(
        R"~($ for i in $(seq 12); do printf "P$i\t1\t$i*2\n"; done >formulas.txt; cut -f 1,2 formulas.txt >values.txt
import formulas.txt
import values.txt
  ! the import has removed "Formula.1", "Formula.2", "Formula.3", "Formula.4", "Formula.5", "Formula.6", "Formula.7", "Formula.8", "Formula.9", "Formula.10" and 2 more, which computed "P1", "P2", "P3", "P4", "P5", "P6", "P7", "P8", "P9", "P10" and 2 more
  ! to take the import back, write 'undo'
)~");
}

TEST(ImportCommands, TakeAllRowsHoweverManyEmptyOnesStandBetween)
{
    // The text file begins with an empty line, has a row with nothing but a tab, and ends without
    // a line break after "Height". In the workbook, rows 3 to 8 are empty. An empty row must not
    // be taken for the end of the sheet.
    CheckSession(R"~($ printf '\nWidth\t1mm\n\t\n\n\nHeight\t2mm' >new.txt
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append([]); w.active["A2"] = "Load"; w.active["B2"] = "3kg"; w.active["A9"] = "Holes"; w.active["B9"] = 4; w.save("new.xlsx")'
import new.txt
import new.xlsx
print
  Width = 1mm
  Height = 2mm
  Load = 3kg
  Holes = 4
)~");
}

// The last row decides about value and formula together: "Height" ends as plain 5mm without 3*4mm,
// so "Width" is 3*5mm = 15mm. Formulas of replaced rows use up no number, hence "Formula.1". The
// name in the last row is a pair of back quotes with nothing between, and no parameter comes of
// it. Importing the shortened sheet makes the formula anew, with the next number.
TEST(ImportCommands, OfSeveralRowsWithOneNameTheLastHolds)
{
    CheckSession(
        R"~($ printf 'Width\t1mm\t2*Height\nHeight\t2mm\t3*4mm\nWidth\t3mm\t3*Height\nHeight\t5mm\n``\t6\n' >new.txt
import new.txt
  ! row 3 replaces row 1: both are for "Width"
  ! row 4 replaces row 2: both are for "Height"
print
  Width = 15mm
  Height = 5mm
relations
  Formula.1: Width = 3*Height
$ sed -i 1,2d new.txt
import new.txt
relations
  Formula.2: Width = 3*Height
)~");
}

// What counts is whether something is lost. A formula that a later plain row drops is told, even
// if the values agree. Other spellings of one length, such as 20mm, 2cm and "20 mm", are the same,
// and so are formulas that differ in spaces.
TEST(ImportCommands, ARowThatALaterOneReplacesIsToldUnlessBothSayTheSame)
{
    // In the third case row 3 repeats the 2mm of row 2 and adds a formula, so only row 1 counts as
    // replaced. Where several differing rows are replaced, the complaint gives their number and
    // the first: for "Width" in rows 1, 3, 5 and 6 these are 3 others, such as row 1. An empty
    // last row clears a text such as "red", but leaves a formula from an earlier row at work.
    const struct {
        const char *rows, *complaints, *width;
    } cases[] = {
        {"Width\t1mm\t2*3mm\nWidth\t1mm\n", ": row 2 replaces row 1: both are for \"Width\"\n", "1mm"},
        {"Width\t20mm\nOther\t1\nWidth\t2cm\n`Width` \t20 mm\n", "", "20mm"},
        {"Width\t1mm\nWidth\t2mm\nWidth\t2mm\t3*3mm\n", ": row 3 replaces row 1: both are for \"Width\"\n", "9mm"},
        {"Width\t1mm\nA\t1\nWidth\t2mm\nA\t2\nWidth\t3mm\nWidth\t4mm\n",
         ": row 4 replaces row 2: both are for \"A\"\n"
         ": row 6 replaces 3 others, such as row 1: all are for \"Width\"\n",
         "4mm"},
        // The value beside a formula tells the type.
        {"Width\t0mm\t2*B\nB\t3mm\nWidth\t7mm\t2 * B\n", "", "6mm"},
        {"Width\t0mm\nB\t3mm\nWidth\t\t2*B\n", "", "6mm"},
        {"Width\t1mm\t2*3mm\nWidth\n", ": row 2 has no value for \"Width\"; \"Formula.1\" still computes it\n", "6mm"},
        {"Width\t\t\twithout value\nWidth\t5mm\n", "", "5mm"},
        {"Width\tred\nWidth\n", ": row 2 replaces row 1: both are for \"Width\"\n", ""},
        {"Width\t1mm;2mm\nWidth\t3mm\n", ": \"Width\" can't take \"3mm\", its value in row 2; possible are 1mm, 2mm\n",
         "1mm"},
    };
    // Each case gets a folder, an engine and a document of its own, so no parameter or formula
    // number is left over from the case before. At the end of a round the session is destroyed
    // first, then the engine, then the folder.
    for (const auto& [rows, complaints, width] : cases) {
        const TestFolder folder;
        const Engine engine;
        DirectSession session(folder.Path("box.qar"));
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before the import reads it.
        std::ofstream(folder.folder / "new.txt") << rows;
        session.Run("import " + (folder.folder / "new.txt").string());
        // The complaints have to be read before the next Run. The rows are added to the message
        // because they alone tell which case failed.
        EXPECT_EQ(session.Complaints(), complaints) << rows;
        EXPECT_EQ(session.Run("print Width"), std::string("Width = ") + width + "\n") << rows;
    }
}

namespace
{
// Only other programs give a document sets.
class ImportIntoSets : public testing::Test
{
  protected:
    // With a length "Width" and one that is called as the set.
    QarIParmPublisher_var AddSet(const QarIParmPublisher_var& place, const char* name)
    {
        // The set is in its place before it gets its parameters. "Width" comes first, then the one
        // with the set's own name, so that a bare "Door" can be tested as the name of a parameter
        // inside the set "Door".
        const QarIParmPublisher_var set = factory->CreateParameterSet(name);
        place->Append(set);
        for (const char* parameter : {"Width", name})
            QarZebParmServices::BasicParameterCreation("Length", parameter, "1mm", set)
                ->SetUserAccess(QarIZebParm::ParmUser);
        // Giving back the set lets calls nest: the result can be the place for the next set.
        return set;
    }
    // Gives the complaints.
    std::string Import(const char* rows)
    {
        // Each call overwrites the same file. The rows come from ordinary literals, so their tabs
        // and line ends are real ones already.
        std::ofstream(folder.folder / "new.txt") << rows;
        session.Run("import " + (folder.folder / "new.txt").string());
        return session.Complaints();
    }

    // The order of these members matters, since they are made from top to bottom: the session
    // needs the folder and the engine, the root needs the document that the session has opened,
    // and the factory comes from the root. They are destroyed in the opposite order, so the
    // references to the document go before the session does.
    const TestFolder folder;
    const Engine engine;
    DirectSession session{folder.Path("box.qar")};
    const QarIParmPublisher_var root = CurrentDocument().GetLiteralsRoot();
    const QarIZebRelationFactory_var factory = root->GetContainer();
};
} // namespace

TEST_F(ImportIntoSets, ANameMeansTheFirstParameterAndAPathWhatPrintShows)
{
    // The inner call makes "Frame", which then takes "Panel", and this gives the path
    // Frame\Panel\Width.
    AddSet(AddSet(root, "Frame"), "Panel");
    AddSet(root, "Door");
    AddSet(root, "Twice");
    AddSet(root, "Twice");
    // Several sets have a "Width"; the bare name means the first, and the complaint names one
    // other as an example. It comes once, although two rows use the name. "Door" needs no such
    // note, as only one parameter is called that.
    EXPECT_EQ(Import("Width\t2mm\nDoor\t3mm\nWidth\t2mm\n"),
              ": \"Width\" in row 1 is \"Frame\\Width\"; there is \"Frame\\Panel\\Width\", too\n");
    EXPECT_EQ(session.Run("print Frame\\Width") + session.Run("print Door\\Width") + session.Run("print Door\\Door"),
              "Frame\\Width = 2mm\nDoor\\Width = 1mm\nDoor\\Door = 3mm\n");
    // Full paths leave no doubt, so nothing is told. The formula gives 2*4mm = 8mm, and the 0mm
    // before it gives the type.
    EXPECT_EQ(Import("Door\\Width\t4mm\nFrame\\Panel\\Width\t0mm\t2*Door\\Width\n"), "");
    EXPECT_EQ(session.Run("print Door\\Width") + session.Run("print Frame\\Panel\\Width"),
              "Door\\Width = 4mm\nFrame\\Panel\\Width = 8mm\n");
    // Rows are compared by the parameter they lead to and not by their text: the path and the bare
    // name meet in Frame\Width, so the second row replaces the first.
    EXPECT_EQ(Import("Frame\\Width\t5mm\nWidth\t6mm\n"),
              ": \"Width\" in row 2 is \"Frame\\Width\"; there is \"Frame\\Panel\\Width\", too\n"
              ": row 2 replaces row 1: both are for \"Frame\\Width\"\n");
    // The comma in row 3 hints at a writer who uses points for thousands, so the point in row 2 is
    // questioned, though its value is taken as 1.25mm.
    EXPECT_EQ(
        Import("Door\\Width\t5s\nFrame\\Width\t1.250mm\nDoor\\Door\t1,5mm\n"),
        ": \"1.250mm\", the value of \"Frame\\Width\", is 1.25mm; write 1250mm if the point separates thousands\n"
        ": \"Door\\Width\" can't take \"5s\", its value in row 1; 5s has the type Time\n"
        ": \"Door\\Door\" can't take \"1,5mm\", its value in row 3; numbers are written with a point, as in 1.5mm\n");
    // A parameter outside the sets goes before those inside, so the bare name needs no note from
    // here on.
    session.Run("parameter Width = 1mm");
    EXPECT_EQ(Import("Width\t7mm\n"), "");
    EXPECT_EQ(session.Run("print Width"), "Width = 7mm\n");

    const std::string printed = session.Run("print");
    std::string rows;
    std::istringstream lines(printed);
    // Turns each printed line into a row by putting a tab for the first " = ", as in "Door\Width",
    // tab, "4mm". A line without " = " would make replace throw, because find gives npos then.
    for (std::string line; std::getline(lines, line);) rows += line.replace(line.find(" = "), 3, "\t") + "\n";
    // What print shows must lead back to the same parameters. The printed 8mm carries no formula,
    // so the one for Frame\Panel\Width goes, while the values stay as they were.
    EXPECT_EQ(Import(rows.c_str()), ": the import has removed \"Formula.1\", which computed \"Frame\\Panel\\Width\"\n"
                                    ": to take the import back, write 'undo'\n");
    EXPECT_EQ(session.Run("print"), printed);
}

// The reaction to "Top" deletes the set "Frame" while the import is at work, and with it
// parameters that other rows have just changed. The complaints must still be able to name them.
TEST_F(ImportIntoSets, AReactionMayDeleteWhatTheSheetChanges)
{
    const QarIParmPublisher_var frame = AddSet(root, "Frame");
    QarListValQarBaseUnknown_var none;
    // The check holds, as 2mm > 1mm. It serves as a way to reach the set: its owner is "Frame",
    // which the reaction deletes through it.
    frame->Append(factory->CreateCheck("Thick", "", "", &none, "2mm > 1mm", frame, QarZeb::True));
    for (const char* command :
         {"parameter Top = 1mm", "formula Frame\\Frame = 2*Top", "reaction Top = Thick.Owner.Delete()"})
        session.Run(command);
    // Without the formula and the reaction the rest would show nothing, so the test stops here if
    // the last command complains.
    ASSERT_EQ(session.Complaints(), "");
    // "Top" becomes 4mm once as a plain value and once through the formula 2*2mm, and either way
    // has to start the reaction.
    for (const char* top : {"4mm", "0mm\t2*2mm"}) {
        EXPECT_EQ(Import(("Width\t2mm\nWidth\t3mm\nWidth\t4s\nFrame\\Frame\t2mm\nTop\t" + std::string(top)).c_str()),
                  ": row 2 replaces row 1: both are for \"Frame\\Width\"\n"
                  ": \"Frame\\Width\" can't take \"4s\", its value in row 3; 4s has the type Time\n"
                  ": the import has removed \"Formula.1\", which computed \"Frame\\Frame\"\n"
                  ": to take the import back, write 'undo'\n"
                  ": An object that the relation \"Reaction.1\" uses was deleted. A placeholder takes its place.\n");
        EXPECT_EQ(session.Run("print"), "Top = 4mm\n");
        // Brings back "Frame", its formula and the old value of "Top", which the next round needs
        // to begin from the same state.
        session.Run("undo");
    }
}

// Rows as LibreOffice Calc saves them as text with tabs.
TEST(ImportCommands, AFileWithALineBreakInACellIsRefused)
{
    CheckSession(R"~($ printf 'Width\t1mm\t\nNote\t"first\nsecond"\t\nThread\t"1/2"" NPT"\t\n' >new.txt
import new.txt
  ! The sheet can't be read.
  ! A cell in line 2 has a line break, and its rest counts as the next row: save the sheet without line breaks in cells, or as .xlsx.
undo
  ! there is nothing to undo
$ printf 'Width\t1mm\t\nNote\tfirst second\t\nThread\t"1/2"" NPT"\t\n' >new.txt
import new.txt
print
  Width = 1mm
  Note = first second
  Thread = 1/2" NPT
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Note", "first\nsecond"]); w.active.append(["Width", "2mm"]); w.save("new.xlsx")'
import new.xlsx
print Width
  Width = 2mm
)~");
}

TEST(ImportCommands, AFileWithAWrongFormulaOrNoneChangesNothing)
{
    // The first row would fit, but "Width" stays at 1mm because a wrong formula stops the import
    // before any change. The last command prints nothing, which shows that importing a file that
    // isn't there doesn't create it.
    CheckSession(R"~(parameter Width = 1mm
$ printf 'Width\t2mm\nHeight\t1mm\tWidth +\n' >new.txt
import new.txt
  ! The formula in row 2 is wrong. Nothing was imported. Line 1: This text can't be understood. A value is expected here, not the end of the text.
undo
  ! there is nothing to undo
import missing.txt
  ! The file can't be found.
print
  Width = 1mm
$ ls missing.txt 2>/dev/null
)~");
}

TEST(ImportCommands, ADesignersSheetIsToldWhatItLacks)
{
    // An unmarked heading is read as a row, so its "Formula" is taken for a formula. A new
    // parameter without a value becomes a text, which is why Width*Width needs the 0m2 before it.
    // Complaints about a formula also point to cells that became texts by their comma, even in a
    // later row. In "Depth" the h is a parameter of the sheet, so the hint about units would be
    // wrong there, and just the types are told.
    CheckSession(R"~(parameter Width = 2mm
$ printf 'Name\tValue\tFormula\nArea\t\tWidth*Width\n' >new.txt
import new.txt
  ! The formula in row 1 is wrong. Nothing was imported. Line 1: There is no parameter or variable named "Formula" here. A text is written with quotes: "Formula". A row with headings begins with "//".
$ sed -i 's|^Name|//Name|' new.txt
import new.txt
  ! The formula in row 2 is wrong. Nothing was imported. This gives a value of type Real, but String is expected. ToString() converts it. The value before a formula tells its type, as in 0mm.
$ printf 'Area\t0m2\tWidth*Width\nPrice\t1,25\nDensity\t7850 kg/m3\nScrew\tM8\nNumber\t4711-01\n' >new.txt
import new.txt
  ! "Price" is a text now, "1,25"; numbers are written with a point, as in 1.25
  ! "Density" is a text now, "7850 kg/m3"; instead of "kg/m3", write: kg_m3
  ! for a number, mend the cell, then write 'undo' and import again
undo
$ printf '//Name\tValue\tUnit\nGap\t12,5\tmm\nStress\t235\tN/mm2\n' >new.txt
import new.txt
  ! The formula in row 2 is wrong. Nothing was imported. Line 1: There is no parameter or variable named "mm" here. A text is written with quotes: "mm". In row 2, "12,5" is a text; numbers are written with a point, as in 12.5
$ sed -i 's/12,5/12.5/' new.txt
import new.txt
  ! The formula in row 2 is wrong. Nothing was imported. Line 1: The unit "mm" needs a number before it, as in 1mm. The third column is for formulas. A unit stands behind the value: 12.5mm
$ sed -i 's/12.5\tmm/12.5mm/' new.txt
import new.txt
  ! The formula in row 3 is wrong. Nothing was imported. Line 1: There is no parameter or variable named "N" here. The third column is for formulas. A unit stands behind the value: 235N_mm2
$ printf 'h\t20mm\nDepth\t20\th\n' >new.txt
import new.txt
  ! The formula in row 2 is wrong. Nothing was imported. This gives a value of type Length, but Integer is expected.
$ printf 'Size\t1mm;<2mm>\nLength\t12,5mm\nArea\t0m2\tLength*Length\n' >new.txt
import new.txt
  ! The formula in row 3 is wrong. Nothing was imported. Line 1: The operator "*" doesn't take values of the types String and String. In row 2, "12,5mm" is a text; numbers are written with a point, as in 12.5mm
$ printf 'Area\t0m2\tHöhe*2mm\nHöhe\t1,5mm\n' >new.txt
import new.txt
  ! The formula in row 1 is wrong. Nothing was imported. Line 1: This text can't be understood. Names with other letters than a to z need back quotes: `Höhe`. In row 2, "1,5mm" is a text; numbers are written with a point, as in 1.5mm
)~");
}

TEST(ImportCommands, ATextCellThatBecomesANumberIsTold)
{
    // In the workbook both "007" and "1E5" are told as texts that became numbers. A text file
    // can't tell texts from numbers, so there 1E5 passes and the leading zeros of 007 alone are
    // told. Once "Screw" is a String and "Washer" a Real, their types settle the matter: 007 stays
    // as written, 1E5 becomes 100000, and nothing is told.
    CheckSession(R"~($ cp "$saved/parts-to-import.xlsx" parts.xlsx; printf 'Pin\t007\nRing\t1E5\n' >parts.txt
import parts.xlsx
  ! "Screw", "Washer" are numbers now, such as 7 from the text "007"
  ! for a text, put quotes around it in the sheet, as in "007", then write 'undo' and import again
import parts.txt
  ! "Pin" is a number now, 7 from the text "007"
  ! for a text, put quotes around it in the sheet, as in "007", then write 'undo' and import again
print
  Screw = 7
  Washer = 100000
  Nut = 4711
  Bolt = 0815
  Hole = drill <M6> holes
  Thread = M8
  Price = 1.5
  Open = true
  Sealed = false
  Pin = 7
  Ring = 100000
relations
  Formula.1: Sealed = Price > 2
undo
undo
parameter Screw: String
parameter Washer: Real
import parts.xlsx
changes
  Screw = 007
  Washer = 100000
  Nut = 4711
  Bolt = 0815
  Hole = drill <M6> holes
  Thread = M8
  Price = 1.5
  Open = true
  Sealed = false
)~");
}

TEST(ImportCommands, NumbersThatMayBePartNumbersAreToldHoweverTheSheetKeepsThem)
{
    // Leading zeros and the long number 4006381333931 are told, while 210000000000 with its many
    // end zeros is not. A unit settles that 007mm is a number, and the 00 beside a formula gives
    // only the type. The sed command puts quotes around the numbers in rows 1 to 4, also inside
    // the brackets of "Sizes", and they stay texts.
    CheckSession(
        R"~($ printf 'Pin\t00071\nEmpty\t00\nArticle\t4006381333931\nSizes\t<007>;008\nNone\t0\nHalf\t0.5\nGap\t007mm\nStiffness\t210000000000\nComputed\t00\t2*3\n' >parts.txt
import parts.txt
  ! "Pin", "Empty", "Article", "Sizes" are numbers now, such as 71 from the text "00071"
  ! for a text, put quotes around it in the sheet, as in "00071", then write 'undo' and import again
undo
$ sed -i -E '1,4s/([0-9]+)/"\1"/g' parts.txt
import parts.txt
print
  Pin = 00071
  Empty = 00
  Article = 4006381333931
  Sizes = 007
  None = 0
  Half = 0.5
  Gap = 7mm
  Stiffness = 2.1e+11
  Computed = 6
)~");
}

// A point is questioned only if another cell shows a decimal comma. 12,5kg does so; 1,250kg
// doesn't, because its comma may separate thousands itself.
TEST(ImportCommands, APointThatMaySeparateThousandsIsToldWhereOthersWriteCommas)
{
    // Just 1.250mm could mean thousands: 1.25 has two digits after the point, 0.125 begins with
    // zero, 1234.567 has four digits before the point, and the value of "Area" stands beside a
    // formula. In the workbook 1.25 is shown with three decimals by its format, but it is kept as
    // a number, so it isn't questioned either.
    CheckSession(
        R"~($ printf 'Width\t1.250mm\nDepth\t1.25mm\nHeight\t0.125mm\nLength\t1234.567mm\nArea\t1.250mm\t2*3mm\n' >points.txt
$ cp points.txt thousands.txt; printf 'Load\t1,250kg\n' >>thousands.txt; cp points.txt commas.txt; printf 'Load\t12,5kg\n' >>commas.txt
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in [("Width", "1.250mm"), ("Depth", 1.25), ("Height", 1.125), ("Load", "12,5kg")]]; w.active["B2"].number_format = "0.000"; w.active["B3"].number_format = "0.000\" mm\""; w.save("commas.xlsx")'
import points.txt
undo
import thousands.txt
  ! "Load" is a text now, "1,250kg"; numbers have no comma: write 1.250kg, or 1250kg if it separates thousands
  ! for a number, mend the cell, then write 'undo' and import again
undo
import commas.txt
  ! "Load" is a text now, "12,5kg"; numbers are written with a point, as in 12.5kg
  ! for a number, mend the cell, then write 'undo' and import again
  ! "1.250mm", the value of "Width", is 1.25mm; write 1250mm if the point separates thousands
undo
import commas.xlsx
  ! "Load" is a text now, "12,5kg"; numbers are written with a point, as in 12.5kg
  ! for a number, mend the cell, then write 'undo' and import again
  ! "1.250mm", the value of "Width", is 1.25mm; write 1250mm if the point separates thousands
undo
parameter Stress = 1MPa
$ printf 'Load\t1.250 daN\nStress\t1.250 N/mm²\nOther\t12,5\n' >units.txt
import units.txt
  ! "Other" is a text now, "12,5"; numbers are written with a point, as in 12.5
  ! for a number, mend the cell, then write 'undo' and import again
  ! "1.250 daN", the value of "Load", is 1.25daN; write 1250 daN if the point separates thousands
  ! "1.250 N/mm²", the value of "Stress", is 1.25N/mm²; write 1250N_mm2 if the point separates thousands
  ! "Stress" can't take "1.250 N/mm²", its value in row 2; instead of "N/mm²", write: N_mm2
)~");
}

TEST(ImportCommands, AFileWithoutASecondColumnOrWithOtherLettersIsRefused)
{
    // Semicolons don't separate columns, so list.txt has one. UTF-16 is recognized with its byte
    // order mark and without. After all these refusals there is nothing to undo. The Latin-1 file
    // is imported despite its complaint, and an empty second column, as in formula.txt, is enough.
    CheckSession(R"~($ printf 'a;3;4\n' >list.txt; printf 'Width\nHeight\n' >names.txt; : >empty.txt
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Width"]); w.save("names.xlsx")'
$ printf 'Width\t1mm\n' | iconv -t UTF-16 >marked.txt; printf 'Width\t1mm\n' | iconv -t UTF-16LE >bare.txt
import list.txt
  ! The sheet needs at least two columns: names and values. In a text file, tabs separate them.
import names.txt
  ! The sheet needs at least two columns: names and values. In a text file, tabs separate them.
import empty.txt
  ! The sheet needs at least two columns: names and values. In a text file, tabs separate them.
import names.xlsx
  ! The sheet needs at least two columns: names and values. In a text file, tabs separate them.
import marked.txt
  ! The sheet can't be read.
  ! The file is UTF-16: save it as UTF-8.
import bare.txt
  ! The sheet can't be read.
  ! The file is UTF-16: save it as UTF-8.
$ qareval --document other.qar 'parameter Width = 1mm' save
import other.qar
  ! The sheet can't be read.
  ! The file is a document, and no sheet.
undo
  ! there is nothing to undo
$ printf 'Width\t1mm\t\tfür Ø 5\n' | iconv -t LATIN1 >old.txt; printf 'Label\t\t"a" + "b"\n' >formula.txt
import old.txt
  ! The file isn't UTF-8, and letters such as "ä" are read wrong: save it as UTF-8.
import formula.txt
print
  Width = 1mm
  Label = ab
)~");
}

// What is printed can be converted: it has the letters as the file has them.
TEST(ImportCommands, LettersInAnotherEncodingAreTakenAsTheyAre)
{
    // The bytes are kept unchanged, so converting the output from Latin-1 gives the right letters
    // again. Octal 337 is the "ß" of Latin-1; in the complaint about an unknown name a question
    // mark stands for it.
    CheckSession(R"~(parameter Note = "old"
$ printf 'Note\tgroß\nHöhe\tüber 5\n' | iconv -t LATIN1 >old.txt
import old.txt
  ! The file isn't UTF-8, and letters such as "ä" are read wrong: save it as UTF-8.
$ qareval --document box.qar print | iconv -f LATIN1
  Note = groß
  Höhe = über 5
$ qareval --document box.qar "$(printf 'print gro\337')" 2>&1
  1: there is no parameter "gro?"
)~");
}

// Some programs cut a text in the middle of a character.
TEST(ImportCommands, ATextThatIsNotSetIsTold)
{
    // In a workbook _xD83D_ stands for the first half of a surrogate pair, which is no character
    // by itself. "Note" keeps its old text, while "New" is made all the same and stays empty.
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Note", "a_xD83D_"]); w.active.append(["New", "b_xD83D_"]); w.save("half.xlsx")'
parameter Note = "old"
import half.xlsx
  ! "Note" can't take "a�", its value in row 1
  ! "New" can't take "b�", its value in row 2
print
  Note = old
  New = 
)~");
}

// Formulas run as soon as they are made.
TEST(ImportCommands, FormulasOfAFileStartNoScriptsUnasked)
{
    // The formula is refused when it first runs, and "Flag" stays unset: the true before the
    // formula gives the type and doesn't step in as a value.
    CheckSession(R"~(parameter Flag: Boolean
$ printf 'Flag\ttrue\tCallJUXVB("MsgBox 1", "")\n' >new.txt
$ qareval --document other.qar 'parameter Flag: Boolean' 'import new.txt' 'print' 2>&1
  2: "Formula.1" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
  Flag = <unset>
)~");
}

TEST(ImportCommands, AfterAFailureTheUsersOwnFormulasStartScriptsAsBefore)
{
    // The ban on scripts holds for the formulas of the sheet. An import that breaks off must lift
    // it again, or the formula typed in the third command would be refused as well; the 1 in the
    // output shows that its script ran.
    CheckSession(R"~($ printf 'Width\t1mm\t1 +\n' >wrong.txt
$ qareval --document other.qar 'parameter Flag: Boolean' 'import wrong.txt' 'formula Flag = CallJUXVB("MsgBox 1", "")' 2>&1
  2: The formula in row 1 is wrong. Nothing was imported. Line 1: This text can't be understood. A value is expected here, not the end of the text.
  3: 1
)~");
}

TEST(ImportCommands, ARecordedSessionDoesTheSame)
{
    // The import that fails while recording must not keep the script from doing the rest: 60mm
    // gives 60/3 = 20mm and 60/6 = 10mm. The save matters for the second run, which starts from
    // that document with the newly recorded script. There "Height" loses its formula, and "Depth"
    // gets a new one with the next number, 60mm/2 = 30mm.
    CheckSession(
        R"~($ printf 'Width\t30mm\nHeight\t5mm\tWidth/3\nDepth\t5mm\tWidth/6\n' >new.txt; printf 'Height\t7mm\nDepth\t\tWidth/2\n' >change.txt; printf 'a\t1\tb+\n' >wrong.txt
record script.txt
import wrong.txt
  ! The formula in row 1 is wrong. Nothing was imported. Line 1: There is no parameter or variable named "b" here.
import new.txt
set Width = 60mm
$ qareval --document other.qar 'run script.txt' print relations save
  Width = 60mm
  Height = 20mm
  Depth = 10mm
  Formula.1: Height = Width/3
  Formula.2: Depth = Width/6
record script.txt
  ! the text of "script.txt" is replaced when qareval ends
import change.txt
  ! the import has removed "Formula.1", which computed "Height"
  ! to take the import back, write 'undo'
$ qareval --document other.qar 'run script.txt' print relations
  Width = 60mm
  Height = 7mm
  Depth = 30mm
  Formula.3: Depth = Width/2
)~");
}
