/*
 * Drives documents whose parameters take their values from rows of a sheet, kept as text with tabs
 * or as a workbook. Nearly all tests hand CheckSession one text that mixes commands, shell lines
 * behind "$ " that make or change the file, and the expected answers, indented by two spaces. A
 * session binds columns to parameters with 'table', picks a row through the Configuration of the
 * table, and then changes the file, the parameters or the bindings. Configuration n is row n + 1
 * of the sheet, as the first row holds the names, and 0 picks no row. Answers that begin with
 * "qareval:" tell what was found after a shell line or a reopening.
 */
#include "QarZebEngine.h"
#include "ReceivedFolder.h"
#include "Session.h"
#include "WorkbookProgram.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <string>

TEST(TableCommands, ARowOfTheFileSetsParametersAndTheFileIsFollowed)
{
    // A unit may stand in the heading, as for Width, or in the cell, as for Load. The second file
    // swaps the columns, and the values still arrive, since columns are found by name: 21mm * 21mm
    // = 0.000441m2. The two undos at the end take back the 12.5mm and then the deletion, so the
    // table is there again with row 3 and gives 31mm.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
parameter Area: Area
formula Area = Width*Width
$ printf 'Width (mm)\tLoad\tNote\n10\t2kg\tsmall\n20\t3kg\tbig\n' >sizes.txt
table sizes.txt
  ! columns without a parameter of their name: "Note"
set Design table.1\Configuration = 2
print
  Width = 20mm
  Load = 3kg
  Area = 0.0004m2
set Width = 5mm
  ! "Width" is read-only: "Design table.1" computes it, until 'set Design table.1\Activity = false'
set Design table.1\Configuration = 3
  ! The parameter "Configuration" can't take the value 3; possible are 0 to 2.
$ printf 'Load\tWidth (mm)\n4kg\t11\n5kg\t21\n6kg\t31\n' >sizes.txt
  qareval: "Width" and "Load" have other values than were saved, since "sizes.txt" has changed
print
  Width = 21mm
  Load = 5kg
  Area = 0.000441m2
set Design table.1\Configuration = 3
delete Design table.1
set Width = 12.5mm
undo
undo
print Width
  Width = 31mm
)~");
}

TEST(TableCommands, AValueThatStandsInOneRowTellsThatRow)
{
    // A row is advised only if exactly one holds the value. M10 stands in row 2, and 1.35cm equals
    // the 13.5 below "Bore (mm)" in row 3. The head of 6mm stands in two rows and M14 in none, so
    // the advice is to switch the table off. Once a formula computes Configuration, nobody could
    // set the advised row by hand, and that advice must go as well.
    CheckSession(R"~(parameter Size = "M8"
parameter Bore = 9mm
parameter Head = 5mm
parameter Row = 1
$ printf 'Size\tBore (mm)\tHead\nM8\t9\t5mm\nM10\t11\t6mm\nM12\t13.5\t6mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
set Size = M10
  ! "Size" is read-only: "Design table.1" computes it; write 'set Design table.1\Configuration = 2'
Bore = 1.35cm
  ! there is no command "Bore"; write 'set Design table.1\Configuration = 3'
set Head = 6
  ! "Head" is read-only: "Design table.1" computes it, until 'set Design table.1\Activity = false'
set Head =
  ! "Head" is read-only: "Design table.1" computes it, until 'set Design table.1\Activity = false'
set Size = M14
  ! "Size" is read-only: "Design table.1" computes it, until 'set Design table.1\Activity = false'
formula Design table.1\Configuration = Row
set Size = M10
  ! "Size" is read-only: "Design table.1" computes it, until 'set Design table.1\Activity = false'
)~");
}

TEST(TableCommands, ATextThatChoosesARowReadsTheCellsAsTheTableDoes)
{
    // Plain numbers below "Width" and "Step" count in mm here, for the functions as for the table.
    // The smallest width from 8mm up is 9, in row 2, and the largest step is 12mm, although its
    // neighbour is written as a bare 7 and the last cell is empty. The column of none.txt holds no
    // number at all, which is a failure and leaves Longest at 0mm.
    CheckSession(R"~(parameter Width = 1mm
parameter Step = 1mm
parameter Fitting: Integer
parameter Longest: Length
$ printf 'Width\tStep\n7\t12mm\n9\t7\n20\t\n' >sizes.txt; printf 'Other\n' >none.txt
table sizes.txt
formula Fitting = `Design table.1`.Sheet.CloserSupConfig("Width", 8mm)
formula Longest = `Design table.1`.Sheet.MaxInColumn(2)
set Design table.1\Configuration = 2
print
  Width = 9mm
  Step = 7mm
  Fitting = 2
  Longest = 12mm
table none.txt
  ! columns without a parameter of their name: "Other"; the first row of the sheet has to name parameters
modify Formula.2 = `Design table.2`.Sheet.MaxInColumn(1)
  ! No column of numbers: ColumnMax needs a column that holds nothing but numbers.
print Longest
  Longest = 0mm
)~");
}

TEST(TableCommands, TextsReadAUnitThatOnlyAFormatShowsUnlessTheColumnDrivesPlainNumbers)
{
    // The same cell is read in two ways. While "Step" drives nothing, CellAsReal gives 0.105; once
    // the column drives a Real without unit, it gives 10.5, and after the parameter is deleted
    // 0.105 again. So the answer depends on what the column is bound to, and 'synchronize' is what
    // binds it. CloserInfConfig looks downwards: for 35mm it finds the 30mm of row 1.
    CheckSession(R"~(parameter Width = 1mm
parameter Depth = 1mm
parameter Part = ""
parameter Largest: Length
parameter Fitting: Integer
parameter Located: Integer
parameter Plain: Real
$ cp "$saved/shown-units.xlsx" sizes.xlsx
table sizes.xlsx
  ! columns without a parameter of their name: "Step"
set Design table.1\Configuration = 1
formula Largest = `Design table.1`.Sheet.MaxInColumn(1)
formula Fitting = `Design table.1`.Sheet.CloserInfConfig("Depth", 35mm)
formula Located = `Design table.1`.Sheet.LocateInColumn(3, "012")
formula Plain = `Design table.1`.Sheet.CellAsReal(1, 2)
print
  Width = 105mm
  Depth = 30mm
  Part = 007
  Largest = 105mm
  Fitting = 1
  Located = 2
  Plain = 0.105
parameter Step: Real
synchronize Design table.1
print Plain
  Plain = 10.5
delete Step
  ! Design table.1: Column without parameter: The parameter "Step" was deleted. The column "Step" has no parameter now.
print Plain
  Plain = 0.105
)~");
}

TEST(TableCommands, PresentValuesBecomeARowOfATextOrAWorkbook)
{
    // Text and workbook go through the same session, since each has its own way of writing a row.
    for (const char* file : {"sizes.txt", "sizes.xlsx"}) {
        // The comparison needs a std::string on one side, or it would compare two pointers. The
        // backslashes are doubled so that printf in the shell still gets \t and \n to interpret.
        const std::string make =
            file == std::string("sizes.txt")
                ? "printf 'Width (mm)\\tLoad\\n10\\t2kg\\n' >sizes.txt"
                : "/usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append([\"Width (mm)\", "
                  "\"Load\"]); w.active.append([10, \"2kg\"]); w.save(\"sizes.xlsx\")'";
        // The table holds one row when the present values are appended, so they become
        // configuration 2. Going to row 1 and back shows that they come from the file and didn't
        // merely stay in the parameters. The width is written below "Width (mm)" and must come
        // back as 12.5mm.
        const std::string session = std::string("$ ") + make + R"~(
parameter Width = 12.5mm
parameter Load = 7kg
table )~" + file + R"~(
append Design table.1
set Design table.1\Configuration = 1
print
  Width = 10mm
  Load = 2kg
set Design table.1\Configuration = 2
print
  Width = 12.5mm
  Load = 7kg
reopen
set Design table.1\Configuration = 1
print Width
  Width = 10mm
)~";
        CheckSession(session.c_str());
    }
}

TEST(TableCommands, AListLeavesItsCellsEmptyAndItsColumnBound)
{
    // Both sheets start with one row whose cell for Items is empty.
    const struct {
        const char *file, *make;
    } sheets[] = {{"sizes.txt", R"(printf 'Width\tItems\n10mm\t\n' >sizes.txt)"},
                  {"sizes.xlsx", "/usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); "
                                 "w.active.append([\"Width\", \"Items\"]); w.active.append([\"10mm\"]); "
                                 "w.save(\"sizes.xlsx\")'"}};
    for (const auto& [file, make] : sheets) {
        // The appended row gets the width but no text for the list. Choosing it must therefore
        // leave List(1mm, Width) as it is instead of emptying it. That the column is bound all the
        // same shows in the message that comes when Items is deleted.
        const std::string session = std::string("$ ") + make + R"~(
parameter Width = 12.5mm
parameter Items: List
set Items = List(1mm, Width)
table )~" + file + R"~(
append Design table.1
set Design table.1\Configuration = 2
print
  Width = 12.5mm
  Items = List(1mm, Width)
delete Items
  ! Design table.1: Column without parameter: The parameter "Items" was deleted. The column "Items" has no parameter now.
)~";
        CheckSession(session.c_str());
    }
}

TEST(TableCommands, TextsThatSpreadsheetProgramsPutInQuotesAreReadAndWrittenAsMeant)
{
    // The two saved files hold the same cells with quotes set by different programs, so the
    // expected answers are the same.
    for (const std::string file : {"quotes-calc.txt", "quotes-gnumeric.txt"}) {
        // A heading with a comma, an inch sign and quotes within a text have to survive reading
        // and writing. The table is switched off before the parameters are set, as they are
        // read-only while it is on. SetCell counts the heading, so SetCell(3, 3, ...) changes the
        // label in the row of M6, and the appended row is configuration 3. Python's csv module
        // then reads the file as another program would, and cmp makes sure that the two untouched
        // lines kept their very bytes.
        const std::string session = "$ cp $saved/" + file + R"~( sizes.txt
parameter Thread = ""
parameter Material, finish = ""
parameter Label = ""
parameter Length = 1mm
table sizes.txt
set Design table.1\Configuration = 1
print
  Thread = 1/2" NPT
  Material, finish = steel, zinc
  Label = "A"
  Length = 20mm
set Design table.1\Activity = false
set Thread = 3/4" NPT
set Label = ""B", "C""
append Design table.1
action Write() = `Design table.1`.Sheet.SetCell(3, 3, Label)
allow
run Write()
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
set Design table.1\Activity = true
set Design table.1\Configuration = 3
print Label
  Label = "B", "C"
$ /usr/bin/python3 -c 'import csv; [print("|".join(row)) for row in csv.reader(open("sizes.txt"), delimiter="\t")]'
  Thread|Material, finish|Label|Length (mm)
  1/2" NPT|steel, zinc|"A"|20
  M6|brass|"B", "C"|12.5
  3/4" NPT|steel, zinc|"B", "C"|20
$ head -n 2 sizes.txt >first; head -n 2 $saved/)~" +
                                    file + " | cmp - first\n";
        CheckSession(session.c_str());
    }
}

TEST(TableCommands, ARowThatReadersOfTheFileWouldMissIsNotAppended)
{
    // Four rows are refused, each for what a reader would make of it: an empty one would end the
    // table, "[M6;M8]" would turn into a range, and a tab would start another cell. Load has no
    // value throughout. That does no harm in sizes.txt, where the name alone keeps the row from
    // being empty, but across.txt lies on its side and ends at an empty first cell. The listing at
    // the end shows one new row in the first file and none in the second.
    CheckSession(R"~(parameter Load: Mass
parameter Name = ""
$ printf 'Load\tName\n1kg\ta\n' >sizes.txt; printf 'Load\t1kg\nName\ta\n' >across.txt
table sizes.txt
append Design table.1
  ! Design table.1: Row not added: No column would get a value. An empty row ends the table.
set Design table.1\Activity = false
set Name = "[M6;M8]"
append Design table.1
  ! Design table.1: Row not added: In a sheet, the value for "Name" would mean a range or a default.
set Name = "a	b"
append Design table.1
  ! Design table.1: Row not added: The value for "Name" has a tab or line end, which a text file can't hold. Use a workbook for it.
set Name = "b"
append Design table.1
$ printf 'Sub main\nSet d = Qaros.CurrentDocument\nSet t = d.Relations.CreateHorizontalDesignTable("", "", False, "across.txt")\nt.AddColumnAssociation d.Parameters.Item("Load"), "Load"\nt.AddColumnAssociation d.Parameters.Item("Name"), "Name"\nEnd Sub\n' >make.vbs
run make.vbs
append Design table.2
  ! Design table.2: Row not added: The column "Load" would get no value. In this sheet, its first empty cell ends the table.
$ cat sizes.txt across.txt
  Load	Name
  1kg	a
  	b
  Load	1kg
  Name	a
)~");
}

TEST(TableCommands, AnAppendedRowIsThereForAllTablesOnTheFile)
{
    // The script binds the column "Name" twice: through the first table to Name and through the
    // second to Other. A row appended by way of the first table must count for the second one too,
    // or its configuration 3 would be out of range. The message names the second table, since the
    // change reached it from elsewhere.
    CheckSession(R"~(parameter Name = "c"
parameter Other = ""
$ printf 'Name\na\nb\n' >sizes.txt
$ printf 'Sub main\nSet d = Qaros.CurrentDocument\nFor i = 1 To 2\nSet t = d.Relations.CreateDesignTable("", "", i = 2, "sizes.txt")\nt.AddColumnAssociation d.Parameters.Item(i), "Name"\nNext\nEnd Sub\n' >make.vbs
run make.vbs
append Design table.1
  ! Changed sheet: The sheet of the design table "Design table.2" has changed. The table follows it.
set Design table.2\Configuration = 3
print Other
  Other = c
)~");
}

TEST(TableCommands, WhatAnActionWroteBeforeItFailedIsReadToo)
{
    // The action writes 3 into the sheet and then fails at 1/0. What is in the file stays there,
    // so the table has to read it in spite of the failure; otherwise row 1 would go on giving 1.
    // The change of the sheet is told before the failure.
    CheckSession(R"~(parameter Holes = 0
parameter x: Real
$ printf 'Holes\n1\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
set Design table.1\Activity = false
action Write() = `Design table.1`.Sheet.SetCell(2, 1, 3) x = 1/0
allow
run Write()
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
  ! Line 1: The evaluation failed. Write: Division by zero.
set Design table.1\Activity = true
print Holes
  Holes = 3
)~");
}

TEST(TableCommands, ACellIsCopiedAsItsMessageTells)
{
    // The two functions count differently: CellAsReal(1, 1) is the first cell below the heading,
    // SetCell(2, 2, ...) counts the heading as row 1. CellAsReal gives a bare number, so the 10 of
    // "Width (mm)" would lose its unit on the way to Depth. With 0mm added, as the message says,
    // the sum is a length and arrives as 10mm.
    CheckSession(R"~(parameter Depth = 5mm
$ printf 'Width (mm)\tDepth\n10\t1\n' >sizes.txt
table sizes.txt
  ! columns without a parameter of their name: "Width"
set Design table.1\Activity = false
action Copy() = `Design table.1`.Sheet.SetCell(2, 2, `Design table.1`.Sheet.CellAsReal(1, 1))
allow
run Copy()
  ! Copy: Sheet not changed: CellAsReal leaves out units. Write: 0mm + `Design table.1`.Sheet.CellAsReal(1,1)
modify Copy = `Design table.1`.Sheet.SetCell(2, 2, 0mm + `Design table.1`.Sheet.CellAsReal(1,1))
run Copy()
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
set Design table.1\Activity = true
set Design table.1\Configuration = 1
print Depth
  Depth = 10mm
)~");
}

TEST(TableCommands, ACellIsWrittenAlsoWhenTheDocumentsCopyHasTheTextAlready)
{
    // After Write("b") the undo returns the document's copy of the sheet to "a", while the file
    // still holds "b". If Write("a") were compared with the copy alone, it would look like no
    // change and the file would keep "b". The listing shows that the file is what counts.
    CheckSession(R"~(parameter Name = ""
$ printf 'Name\na\n' >sizes.txt
$ printf 'Sub main\nSet d = Qaros.CurrentDocument\nSet t = d.Relations.CreateDesignTable("", "", True, "sizes.txt")\nt.AddColumnAssociation d.Parameters.Item("Name"), "Name"\nt.Deactivate\nEnd Sub\n' >make.vbs
run make.vbs
action Write(text: #In String) = `Design table.1`.Sheet.SetCell(2, 1, text)
allow
run Write("b")
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
undo
run Write("a")
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
$ cat sizes.txt
  Name
  a
)~");
}

TEST(TableCommands, ToEmptyARowHidesThoseBelowItUntilItIsFilled)
{
    // Emptying the last row loses nothing below it, emptying row 2 hides the row of "b" and with
    // it the chosen configuration 2. Name then keeps what the user typed. A new row would go into
    // the gap and make the hidden one part of the table again, so it is refused. The sed command
    // fills the gap by hand, and configuration 2 is once more the row of "b".
    CheckSession(R"~(parameter Name = ""
parameter Note = ""
$ printf 'Name\tNote\na\tx\nb\ty\nc\tz\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
set Design table.1\Activity = false
action Clear(row: #In Integer) = `Design table.1`.Sheet.SetCell(row, 1, "") `Design table.1`.Sheet.SetCell(row, 2, "")
allow
run Clear(4)
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
run Clear(2)
  ! Rows lost: Row 2 of the sheet is empty now, and the table ends there. The rows below it are no longer used.
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
set Name = "new"
set Design table.1\Activity = true
  ! Design table Design table.1: The row of the chosen configuration is no longer in the sheet. Choose another.
print Name
  Name = new
append Design table.1
  ! Design table.1: Row not added: The table would take in what stands behind it in the sheet. Move that further away.
$ sed -i 's/^\t$/new\t/' sizes.txt
  qareval: "Name" has another value than was saved, since "sizes.txt" has changed
print Name
  Name = b
)~");
}

TEST(TableCommands, WhatStandsBelowATableNeverBecomesItsRows)
{
    // The same layout as workbook and as text, with notes that are separated from the table by
    // empty rows.
    for (const std::string file : {"notes-below.xlsx", "notes-below.txt"}) {
        // The table ends at row 4, which is empty, so the first append fills it and becomes
        // configuration 3. The next one would need row 5 and touch the notes behind it, which
        // would then be read as further rows. For the same reason SetCell may not write into row
        // 5. The copy that is made in between shows that neither refusal changed the file.
        const std::string session = "$ cp $saved/" + file + R"~( .
parameter Width = 30mm
parameter Load = 1kg
table )~" + file + R"~(
  ! the first row of the sheet has an empty cell: the columns behind it aren't used
  ! row 4 of the sheet is empty, and the table ends there: the rows below it aren't used
append Design table.1
set Design table.1\Activity = false
$ cp )~" + file + R"~( before
append Design table.1
  ! Design table.1: Row not added: The table would take in what stands behind it in the sheet. Move that further away.
action Fill() = `Design table.1`.Sheet.SetCell(5, 2, Load)
allow
run Fill()
  ! Fill: Sheet not changed: The table would go on with what stands behind row 5. Move that away, or fill the row by hand.
$ cmp before )~" + file + R"~(
set Width = 1mm
set Design table.1\Activity = true
set Design table.1\Configuration = 3
print
  Width = 30mm
  Load = 1kg
)~";
        CheckSession(session.c_str());
    }
}

TEST(TableCommands, ARangeInACellLeavesTheValueToTheUser)
{
    // "[10;50]<20>" gives a range and a default in the unit of its heading, so Width can be set
    // from 10mm to 50mm while the plain cell of Load stays read-only. Reopening must not bring the
    // default back: Width is still 30mm. The appended row holds the plain value 30, which
    // configuration 2 then gives.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width (mm)\tLoad\n[10;50]<20>\t2kg\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
set Width = 30mm
set Width = 60mm
  ! The parameter "Width" can't take the value 60mm; possible are 10mm to 50mm.
set Load = 3kg
  ! "Load" is read-only: "Design table.1" computes it, until 'set Design table.1\Activity = false'
print
  Width = 30mm
  Load = 2kg
reopen
append Design table.1
print Width
  Width = 30mm
set Design table.1\Configuration = 2
print Width
  Width = 30mm
)~");
}

// Those in the name of the column hold for all rows.
TEST(TableCommands, ARangeInACellGoesWhileTheTableIsSwitchedOff)
{
    // The range of row 1 belongs to the table's work, so 60 is refused while the table is on and
    // accepted while it is off, and an undo of the switch brings the range back. Switching on
    // again moves 60 to the nearest limit, 50mm. Configuration 3 is the appended row, with a plain
    // 60. At the end the table is switched off while its file is gone; the range of the cell has
    // to go even then, and the one from the heading, up to 100mm, has to stay.
    CheckSession(R"~(parameter Width = 20mm
parameter Height = 20mm
$ printf 'Width (mm)\tHeight (mm)[0;100]\n[10;50]\t20\n20\t30\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
set Width = 60
  ! The parameter "Width" can't take the value 60; possible are 10mm to 50mm.
set Design table.1\Activity = false
undo
set Width = 60
  ! The parameter "Width" can't take the value 60; possible are 10mm to 50mm.
set Design table.1\Activity = false
set Width = 60
set Height = 200
  ! The parameter "Height" can't take the value 200; possible are 0mm to 100mm.
append Design table.1
$ tail -1 sizes.txt
  60	20
set Design table.1\Activity = true
  ! Design table.1: Value outside its range: The value of "Width" lay outside its range and was moved to 50mm.
set Width = 60
  ! The parameter "Width" can't take the value 60; possible are 10mm to 50mm.
set Design table.1\Configuration = 3
print
  Width = 60mm
  Height = 20mm
set Design table.1\Configuration = 1
  ! Design table.1: Value outside its range: The value of "Width" lay outside its range and was moved to 50mm.
$ mv sizes.txt gone; qareval --document box.qar 'set Design table.1\Activity = false' save 2>/dev/null; mv gone sizes.txt
set Width = 70
set Height = 200
  ! The parameter "Height" can't take the value 200; possible are 0mm to 100mm.
)~");
}

TEST(TableCommands, ARangeThatComesWhileTheTableIsSwitchedOffGoesWithItsHeading)
{
    // While the table is off, the file first gives Height a range up to 30 and then takes it away,
    // and widens that of Width from 50 to 60. After 'synchronize' the heights above 30mm are free
    // again, and 55mm shows the new limit of Width. Deleting the table must take the last range
    // with it, so that 70mm is accepted.
    CheckSession(R"~(parameter Width = 1mm
parameter Height = 7mm
$ printf 'Width (mm)[0;50]\tHeight (mm)\n10\t5\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
set Design table.1\Activity = false
$ printf 'Width (mm)[0;50]\tHeight (mm)[1;30]\n10\t5\n' >sizes.txt
$ printf 'Width (mm)[0;60]\tHeight (mm)\n10\t5\n' >sizes.txt
synchronize Design table.1
set Height = 40mm
set Width = 55mm
delete Design table.1
set Width = 70mm
)~");
}

TEST(TableCommands, ATableWithoutSheetCanBeOpenedAndSwitchedOff)
{
    // The rule deletes the sheet object while the table is still on and has a range for Width.
    // Reopening has to work without it, and so does switching the table off. Its only answer comes
    // from the rule, which runs again and finds no sheet to delete.
    CheckSession(R"~(parameter Width = 20mm
parameter Go = false
$ printf 'Width (mm)\n[10;50]\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
rule if Go { `Design table.1`.Sheet.Delete() }
set Go = true
reopen
set Design table.1\Activity = false
  ! Line 1: The rule "Rule.1" failed. "`Design table.1`.Sheet" has no value.
print Width
  Width = 20mm
)~");
}

// A row gives its defaults once: when it is chosen, or when its cells have changed.
TEST(TableCommands, WhatTheUserSetsInTheChosenRowStaysUntilItsCellChanges)
{
    // The file has a fixed width, a default of 3 for Load and an empty cell for Note, so the user
    // may set the last two. His 2 and "mine" survive appending, reopening and switching off and
    // on. A new width changes Width alone; a new default of 5 replaces his 2, since that cell
    // changed. Leaving the row and choosing it again gives the defaults anew: Load is 5 and Note
    // is empty. A renamed heading keeps both the binding and the user's value.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1.5
parameter Note = "none"
$ printf 'Width (mm)\tLoad\tNote\n10\t[0;9]<3>\t\n20\t<4>\tb\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
print
  Width = 10mm
  Load = 3
  Note = 
set Load = 2
set Note = mine
append Design table.1
reopen
append Design table.1
set Design table.1\Activity = false
set Design table.1\Activity = true
print
  Width = 10mm
  Load = 2
  Note = mine
$ printf 'Width (mm)\tLoad\tNote\n11\t[0;9]<3>\t\n20\t<4>\tb\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
print
  Width = 11mm
  Load = 2
  Note = mine
$ printf 'Width (mm)\tLoad\tNote\n11\t[0;9]<5>\t\n20\t<4>\tb\n' >sizes.txt
  qareval: "Load" has another value than was saved, since "sizes.txt" has changed
print Load
  Load = 5
set Design table.1\Configuration = 2
set Design table.1\Configuration = 1
print
  Width = 11mm
  Load = 5
  Note = 
set Load = 2
action Rename() = `Design table.1`.Activity = false `Design table.1`.Sheet.SetCell(1, 2, "Mass") `Design table.1`.Activity = true
allow
run Rename()
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
  ! Design table.1: Renamed column: The column "Load" is named "Mass" now, and still sets "Load". To set another parameter, name it like that one.
print Load
  Load = 2
)~");
}

TEST(TableCommands, ARangeOrDefaultIsAllThatItsCellHolds)
{
    // Blanks around " [1;9] <5> " don't matter, and the heading's unit makes it 1mm to 9mm with
    // 5mm as default. With other words in the cell the signs are part of the text, so "drill <M6>
    // holes" comes as it stands, while "<M8>" alone is the default M8.
    CheckSession(R"~(parameter Width = 1mm
parameter Note = none
$ printf 'Width (mm)\tNote\n [1;9] <5> \tdrill <M6> holes\n7\tuse a [left;right] seal\n8\t<M8>\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
set Width = 10mm
  ! The parameter "Width" can't take the value 10mm; possible are 1mm to 9mm.
changes
  Width = 5mm
  Note = drill <M6> holes
set Design table.1\Configuration = 2
print Note
  Note = use a [left;right] seal
set Design table.1\Configuration = 3
print Note
  Note = M8
)~");
}

TEST(TableCommands, TheTableFollowsItsSheetWhoeverChangesIt)
{
    // The undo of an append leaves the row in the file, so the table has three rows, and 3 is
    // valid but 4 isn't. Edit replaces the whole sheet by a heading and four rows; the renamed
    // first column keeps its parameter, and row 3 now gives 13mm. Two undos take back the choice
    // of row 4 and the edit, which makes row 3 the appended 20mm again. Cut keeps the heading and
    // two rows, so the chosen row 3 is lost.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width (mm)\tLoad\n10\t2kg\n20\t3kg\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
append Design table.1
undo
  ! the row stays in the file of the sheet
set Design table.1\Configuration = 3
set Design table.1\Configuration = 4
  ! The parameter "Configuration" can't take the value 4; possible are 0 to 3.
action Copy() = let s (DTSheetType) s = `Design table.1`.Sheet s.CopyMode = 1
run Copy()
action Edit() = let s (DTSheetType) s = `Design table.1`.Sheet s.RowsNb = 5 s.SheetCopy = "Breadth (mm)	Load	11	3kg	12	4kg	13	5kg	14	6kg	"
run Edit()
  ! Design table.1: Renamed column: The column "Width" is named "Breadth" now, and still sets "Width". To set another parameter, name it like that one.
print
  Width = 13mm
  Load = 5kg
set Design table.1\Configuration = 4
set Width = 1mm
  ! "Width" is read-only: "Design table.1" computes it, until 'set Design table.1\Activity = false'
undo
undo
set Design table.1\Configuration = 4
  ! The parameter "Configuration" can't take the value 4; possible are 0 to 3.
print
  Width = 20mm
  Load = 3kg
redo
action Cut() = let s (DTSheetType) s = `Design table.1`.Sheet s.RowsNb = 3
run Cut()
  ! Design table Design table.1: The row of the chosen configuration is no longer in the sheet. Choose another.
set Design table.1\Configuration = 3
  ! The parameter "Configuration" can't take the value 3; possible are 0 to 2.
)~");
}

TEST(TableCommands, TheNextUpdateFollowsTheFileWhichAnUndoLeavesAsItIs)
{
    // The message in the rule shows when the rule runs. An append makes Rows out of date without
    // running it. The undo can't take the row out of the file, so 'update' still has to run the
    // rule: the heading, 10, 20 and the appended row make 4. After reopening, the update must find
    // nothing to do and print no second message.
    CheckSession(R"~(parameter Width = 5mm
parameter Rows = 0
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
rule Rows = `Design table.1`.Sheet.RowsNb Message("reads the sheet")
  ! Rule.1 : Information: reads the sheet
append Design table.1
  ! "Rows" is out of date; to compute it, write 'update'
undo
  ! the row stays in the file of the sheet
update
  ! Rule.1 : Information: reads the sheet
reopen
update
print Rows
  Rows = 4
)~");
}

TEST(TableCommands, NoRowIsAppliedWhileColumnsShareAName)
{
    // With two columns named "Load" there is no telling which one is meant, so the whole row stays
    // unapplied, and even Width, whose column is clear, keeps 10mm. The choice of row 2 is
    // remembered. The shell line ":" does nothing, and the message still comes again. Once the
    // third column has a name of its own, row 2 is applied without being chosen anew.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\tLoad\n10mm\t2kg\n20mm\t3kg\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ printf 'Width\tLoad\tLoad\n10mm\t2kg\t1kg\n20mm\t3kg\t1kg\n' >sizes.txt
  qareval: Design table.1: Column names: Several columns of the sheet are named "Load", so no row is applied. Give each its own name.
set Design table.1\Configuration = 2
  ! Design table.1: Column names: Several columns of the sheet are named "Load", so no row is applied. Give each its own name.
append Design table.1
  ! Design table.1: Row not added: Several columns of the sheet are named "Load". Give each its own name.
print
  Width = 10mm
  Load = 2kg
$ :
  qareval: Design table.1: Column names: Several columns of the sheet are named "Load", so no row is applied. Give each its own name.
$ printf 'Width\tLoad\tNote\n10mm\t2kg\t1kg\n20mm\t3kg\t1kg\n' >sizes.txt
  qareval: "Width" and "Load" have other values than were saved, since "sizes.txt" has changed
print
  Width = 20mm
  Load = 3kg
)~");
}

TEST(TableCommands, BracketsWithoutUnitTellColumnsApart)
{
    // EUR is no unit, so "Price (EUR)" is a whole name, though "Price" finds it while it is the
    // only one. Above 5 the nearest price is 6 in row 2, below 6 it is 5 in row 1. With a USD
    // column beside it the brackets tell the two apart, as they do for the labels. Units don't
    // tell columns apart: "Width (mm)" and "Width (in)" both name Width, so the last file is
    // refused, whereas "Width (old)" is a name of its own.
    CheckSession(R"~(parameter Width = 1mm
parameter `Label (de)` = x
parameter `Label (en)` = x
$ printf 'Width (mm)\tPrice (EUR)\n10\t5\n20\t6\n' >sizes.txt
table sizes.txt
  ! columns without a parameter of their name: "Price"
parameter Row = 0
formula Row = `Design table.1`.Sheet.CloserConfig("Price", ">", 5)
print Row
  Row = 2
modify Formula.1 = `Design table.1`.Sheet.CloserConfig("Price (EUR)", "<", 6)
print Row
  Row = 1
delete Row
set Design table.1\Configuration = 2
$ printf 'Label (de)\tPrice (EUR)\tLabel (en)\tPrice (USD)\tWidth (mm)\nA\t5\tB\t6\t10\nGelb\t6\tYellow\t7\t21\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
  qareval: the columns "Label (de)", "Label (en)" of "Design table.1" aren't used; to use them, write 'synchronize Design table.1'
synchronize Design table.1
  ! columns without a parameter of their name: "Price (EUR)", "Price (USD)"
print
  Width = 21mm
  Label (de) = Gelb
  Label (en) = Yellow
$ printf 'Label (de)\tWidth (mm)\nRot\t10\nGrün\t20\n' >sizes.txt
  qareval: "Width" and "Label (de)" have other values than were saved, since "sizes.txt" has changed
  qareval: Design table.1: Columns taken off: The column "Label (en)" was taken off its parameter.
print
  Width = 20mm
  Label (de) = Grün
  Label (en) = Yellow
$ printf 'Width (mm)\tWidth (old)\tWidth (in)\n10\t1\t1\n20\t1\t1\n' >sizes.txt
  qareval: Design table.1: Column names: Several columns of the sheet are named "Width", so no row is applied. Give each its own name.
)~");
}

// Also when that is the row of another table.
TEST(TableCommands, AValueThatAParameterRefusesIsToldAndGivenOnceItFits)
{
    // The outer table sets a height and the row of the inner table. Its 200 is beyond the range in
    // the heading, so Height stays at 5mm, while the other column still chooses row 2 and gives
    // 20mm. Next the range goes and the inner sheet shrinks to one row: now Height takes 200, and
    // the choice of row 2 is what is refused. When the inner sheet has two rows again, the refused
    // 2 is given without a new choice, and Width becomes 30mm.
    CheckSession(R"~(parameter Width = 1mm
parameter Height = 1mm
$ printf 'Width (mm)\n10\n20\n' >inner.txt; printf 'Height (mm)[0;100]\tDesign table.1\\Configuration\n5\t1\n200\t2\n' >outer.txt
table inner.txt
table outer.txt
set Design table.2\Configuration = 1
set Design table.2\Configuration = 2
  ! Design table.2: Value not taken: The column "Height" sets no value: the parameter can't take "200", its value in row 3; possible are 0mm to 100mm.
print
  Width = 20mm
  Height = 5mm
$ printf 'Width (mm)\n10\n' >inner.txt; printf 'Height (mm)\tDesign table.1\\Configuration\n5\t1\n200\t2\n' >outer.txt
  qareval: "Height" has another value than was saved, since "outer.txt" has changed
  qareval: Design table.2: Value not taken: The column "Design table.1\Configuration" sets no value: the parameter can't take "2", its value in row 3; possible are 0 to 1.
  qareval: Design table Design table.1: The row of the chosen configuration is no longer in the sheet. Choose another.
print
  Width = 20mm
  Height = 200mm
set Design table.2\Configuration = 1
set Design table.2\Configuration = 2
  ! Design table.2: Value not taken: The column "Design table.1\Configuration" sets no value: the parameter can't take "2", its value in row 3; possible are 0 to 1.
print Width
  Width = 10mm
$ printf 'Width (mm)\n10\n30\n' >inner.txt
  qareval: "Width" has another value than was saved, since "inner.txt" has changed
print
  Width = 30mm
  Height = 200mm
)~");
}

TEST(TableCommands, AChoiceOfARowEndsInAnErrorUnlessItsValuesArrive)
{
    // Before each step the shell command in change prepares the file; choice is the row, with an
    // optional command behind it; status is the exit code expected from the program.
    const struct {
        const char *change, *choice, *status;
    } steps[] = {
        {":", "2 save", "1"}, // its value isn't taken
        {":", "2", "1"},
        {":", "1", "0"}, // although the present row still gives no value
        {"printf 'Width\\n10mm\\n' >sizes.txt", "2", "1"},
        {":", "1", "0"},
        {"printf 'Width\\tWidth\\n10mm\\t1\\n' >sizes.txt", "1", "1"},
        {"printf 'Width\\n10mm\\n20kg\\n' >sizes.txt", "1", "1"},
        {"rm sizes.txt", "1", "1"},
        {"mkdir sizes.txt", "1", "1"},
    };
    std::string commands, answers;
    // The steps are joined into one shell line, with one line of answer for each, so a step finds
    // the file as the earlier ones left it. That is why the directory can be made right after the
    // file was removed.
    for (const auto& [change, choice, status] : steps) {
        commands += std::string(change) + "; choose " + choice + "; ";
        answers += std::string("  ") + status + "\n";
    }
    // In the shell function, $2 has no quotes and vanishes when a step has no second word. echo
    // prints the exit code of the program. Only the first step saves, so the document keeps row 2
    // with a width that wasn't taken: 200 is beyond the range up to 100. When the last command
    // writes a sheet with 20mm in that row, the value fits and is told as a change.
    CheckSession((R"~(parameter Width = 1mm
$ printf 'Width (mm)[0;100]\n10\n200\n' >sizes.txt
table sizes.txt
$ choose() { qareval --document box.qar "set Design table.1\\Configuration = $1" $2 2>/dev/null; echo $?; }; )~" +
                  commands + "rmdir sizes.txt; printf 'Width\\n10mm\\n20mm\\n' >sizes.txt\n" + answers +
                  "  qareval: \"Width\" has another value than was saved, since \"sizes.txt\" has changed\n")
                     .c_str());
}

TEST(TableCommands, ColumnsThatATextMisspellsAreNamedOnceForEachChoice)
{
    // Binding "Widht" is told when the action runs and again at the next choice of a row, but not
    // when the table is switched off and on. Meanwhile Load follows row 2, and Width keeps 10mm. A
    // row can't be appended, since the value of Width would have no column. MendAtOnce has the
    // wrong name only between its two statements, and nothing is told about that.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1
$ printf 'Width (mm)\tLoad\n10\t1\n20\t2\n30\t3\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
action Misspell() = `Design table.1`.Associations = List("Widht", "Load")
action Mend() = `Design table.1`.Associations = List("Width", "Load")
action MendAtOnce() = Misspell.Run() Mend.Run()
allow
run Misspell()
  ! Design table.1: Value not taken: No value comes from "Widht": the sheet has no such column.
set Design table.1\Activity = false
set Design table.1\Activity = true
set Design table.1\Configuration = 2
  ! Design table.1: Value not taken: No value comes from "Widht": the sheet has no such column.
print
  Width = 10mm
  Load = 2
append Design table.1
  ! Design table.1: Row not added: The column "Widht" isn't used: the sheet has no such column.
run Mend()
print Width
  Width = 20mm
run MendAtOnce()
)~");
}

TEST(TableCommands, ColumnsThatATextBindsAreJudgedWhenARowIsChosen)
{
    // The columns are given to the parameters in order, first Width, then Load. So "Angle" in the
    // first place meets a length and sets nothing, and a third name finds no parameter left.
    const struct {
        const char *columns, *message, *values;
    } cases[] = {
        {R"("Widht", "Load")", R"(No value comes from "Widht": the sheet has no such column.)", "1mm\n  Load = 2kg"},
        {R"("Angle", "Load")", R"(The column "Angle" sets no value: the parameter isn't measured in deg.)",
         "1mm\n  Load = 2kg"},
        {R"("Width", "Load", "Angle")",
         R"(No parameter takes the value of "Angle": more columns are named than parameters bound.)",
         "10mm\n  Load = 2kg"},
    };
    for (const auto& [columns, message, values] : cases) {
        SCOPED_TRACE(columns);
        // Only the choice of the row brings the message; running Bind has no answer in the
        // session. The columns that do fit set their values all the same, as Load shows in all
        // three cases.
        const std::string choose =
            "set Design table.1\\Configuration = 1\n  ! Design table.1: Value not taken: " + std::string(message) +
            "\n";
        CheckSession((R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width (mm)\tLoad\tAngle (deg)\n10\t2kg\t5\n' >sizes.txt
table sizes.txt
  ! columns without a parameter of their name: "Angle"
action Bind() = `Design table.1`.Associations = List()~" +
                      std::string(columns) + ")\nrun Bind()\n" + choose + "print\n  Width = " + values + "\n")
                         .c_str());
    }
}

TEST(TableCommands, SynchronizingBindsEachParameterOnceWhateverATextHasNamed)
{
    // The third field is the order of the bindings after 'synchronize'. A binding that was right
    // stays where it is and the missing one comes behind it; a misspelled one is taken off, so
    // Load moves to the front and Width follows.
    const struct {
        const char *columns, *message, *bound;
    } cases[] = {
        {R"("Width")", R"(columns without a parameter of their name: "Note")", R"("Width", "Load")"},
        {R"("Widht", "Load")", R"(Design table.1: Columns taken off: The column "Widht" was taken off its parameter.)",
         R"("Load", "Width")"},
    };
    // The last action names the expected columns and one more. If a parameter were bound twice or
    // left out, the number of bindings would differ and the message about "Note" would not come as
    // expected, and a wrong order would hand the cells to the wrong parameters.
    for (const auto& [columns, message, bound] : cases)
        CheckSession((R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\tLoad\tNote\n10mm\t2kg\t3mm\n' >sizes.txt
table sizes.txt
  ! columns without a parameter of their name: "Note"
action Name() = `Design table.1`.Associations = List()~" +
                      std::string(columns) + ")\nrun Name()\nsynchronize Design table.1\n  ! " + message + R"~(
action All() = `Design table.1`.Associations = List()~" +
                      bound + R"~(, "Note")
run All()
set Design table.1\Configuration = 1
  ! Design table.1: Value not taken: No parameter takes the value of "Note": more columns are named than parameters bound.
print
  Width = 10mm
  Load = 2kg
)~")
                         .c_str());
}

TEST(TableCommands, TellThatTheChosenRowIsGoneAndGiveItWhenItIsBack)
{
    // While row 2 is missing, the table computes nothing, so Width can be set to 5mm although the
    // table is on. The message comes again after reopening, since the choice is still there. When
    // the file has the row again, its 20mm replaces what was typed in between.
    CheckSession(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
$ printf 'Width\n10mm\n' >sizes.txt
  qareval: Design table Design table.1: The row of the chosen configuration is no longer in the sheet. Choose another.
set Width = 5mm
reopen
  qareval: Design table Design table.1: The row of the chosen configuration is no longer in the sheet. Choose another.
print
  Width = 5mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
print
  Width = 20mm
)~");
}

TEST(TableCommands, ARowThatIsChosenWhileTheFileCantBeReadIsAppliedLater)
{
    // A directory in place of the file makes the sheet unreadable. The choice of row 1 is kept,
    // but its value can't be known, so Width still shows the 20mm of the old row. The update after
    // the file is back gives 10mm without another choice.
    CheckSession(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
$ mv sizes.txt away; mkdir sizes.txt
set Design table.1\Configuration = 1
  ! Design table not evaluated: The design table "Design table.1" was not evaluated, since its sheet can't be read.
print
  Width = 20mm
$ rmdir sizes.txt; mv away sizes.txt
update
print
  Width = 10mm
)~");
}

TEST(TableCommands, WhatWasChosenAndSetWhileTheFileWasMissingFollowsItWhenItIsBack)
{
    // The document is changed and saved twice by a program that runs while the file is away. After
    // the first time the fixed 20mm replaces the 5mm that was typed, while the user's 4kg stays,
    // since his row and its default of 3kg are the same as before. The second time another row was
    // chosen, so both its fixed value and its default are given: 10mm and 2kg.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\tLoad\n10mm\t<2kg>\n20mm\t<3kg>\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
set Load = 4kg
$ mv sizes.txt away; qareval --document box.qar 'set Width = 5mm' save 2>/dev/null; mv away sizes.txt
print
  Width = 20mm
  Load = 4kg
$ mv sizes.txt away; qareval --document box.qar 'set Design table.1\Configuration = 1' update save 2>/dev/null; mv away sizes.txt
print
  Width = 10mm
  Load = 2kg
)~");
}

// Its name, where links lead, could be that of a secret of the reader.
TEST(TableCommands, AChangedFileThatIsNotNamedLikeASheetIsReadOnceTheDocumentIsAllowed)
{
    // The command ends in a blank so that the cells of the column can be added as arguments;
    // Python appends one row for each.
    const std::string book = "/usr/bin/python3 -c 'import openpyxl, sys; w = openpyxl.Workbook(); "
                             "[w.active.append([cell]) for cell in sys.argv[1:]]; w.save(\"sizes.xlsx\")' Width ";
    // The first file has an ending that no sheet has; the second is named like a workbook, but
    // after the change it is a link to a file that isn't.
    const struct {
        std::string file, make, change;
    } cases[] = {
        {"sizes.dat", "printf 'Width\\n10mm\\n20mm\\n' >sizes.dat", "printf 'Width\\n15mm\\n25mm\\n' >sizes.dat"},
        {"sizes.xlsx", book + "10mm 20mm", book + "15mm 25mm; mv sizes.xlsx secret; ln -s secret sizes.xlsx"},
    };
    for (const auto& [file, make, change] : cases) {
        // The numbers before the answers are those of the commands in the shell line. Before
        // 'allow' the table stays at 20mm and remains on, so Width is read-only, and the choice of
        // row 1 is kept but can't be applied. 'allow' is the fourth command and makes the table
        // read the new file: row 1 gives 15mm. The appended row is configuration 3 and holds the
        // same 15mm. The sed command cuts the folder out of the message, as it differs from run to
        // run.
        const std::string
            refusal = "\"Design table.1\" can't read \"" + file +
                      "\", since this document may be somebody else's. If you trust it, add 'allow'\n",
            session =
                "parameter Width = 1mm\n$ " + make + "\ntable " + file + R"~(
set Design table.1\Configuration = 2
reopen
print
  Width = 20mm
$ )~" + change +
                R"~(; qareval --document box.qar 'set Width = 5mm' 'set Design table.1\Configuration = 1' print allow print 'append Design table.1' save 2>&1 | sed 's,"/.*/,",'
  qareval: )~" + refusal +
                R"~(  1: "Width" is read-only: "Design table.1" computes it, until 'set Design table.1\Activity = false'
  2: )~" + refusal +
                R"~(  Width = 20mm
  4: Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
  Width = 15mm
set Design table.1\Configuration = 3
print
  Width = 15mm
)~";
        CheckSession(session.c_str());
    }
}

TEST(TableCommands, FindTheFileWhereverTheyAreStarted)
{
    // Once with text and once with a workbook.
    for (const std::string file : {"sizes.txt", "sizes.xlsx"}) {
        // The folder "other" holds files of the same names with other contents, so a program
        // started there would not get 10mm from them. The name has to be looked up from the
        // document's folder. Then the document and its sheets move to "new" together, which must
        // not break the link either. The pattern *.* leaves both folders behind, since their names
        // have no dot.
        const std::string session =
            "$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); "
            "w.active.append([\"Width\"]); w.active.append([\"10mm\"]); w.save(\"sizes.xlsx\")'; "
            "printf 'Width\\n10mm\\n' >sizes.txt; mkdir other; cp sizes.* other; "
            "printf 'Width\\n99mm\\n' >other/sizes.txt; cp other/sizes.txt other/sizes.xlsx\n"
            "parameter Width = 1mm\ntable " +
            file + R"~(
$ cd other; qareval --document ../box.qar 'set Design table.1\Configuration = 1' print; cd ..; mkdir new; mv *.* new
  Width = 10mm
$ qareval --document new/box.qar 'set Design table.1\Configuration = 1' print; mv new/* .
  Width = 10mm
)~";
        CheckSession(session.c_str());
    }
}

TEST(TableCommands, AColumnCanDriveAParameterOfARelation)
{
    // A heading may be the full name of a relation's own parameter. The backslash is doubled for
    // printf, which writes "Check.1\Activity". Row 2 says false and switches the check off, and
    // Width is set by the same row.
    CheckSession(R"~(parameter Width = 1mm
check Width > 0mm
$ printf 'Width (mm)\tCheck.1\\Activity\n10\ttrue\n20\tfalse\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
print Check.1\Activity
  Check.1\Activity = false
)~");
}

// A column that is left out has to say why, and if a small change would make it work, exactly what
// to write.
TEST(TableCommands, TellWhichColumnsSetNothingAndWhy)
{
    // The first file has units that don't exist, stand twice or don't suit the parameter. The
    // second has headings that come close to a name, so the right spelling is given, with the unit
    // where one was meant. In the third a row of units stands below the names and would count as
    // configuration 1; here "%%" is how printf writes one percent sign. The next ones have
    // semicolons, an empty first cell, a gap in the headings and an empty row. The last line shows
    // that such advice isn't an error: the program still ends with 0.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
parameter Holes = 2
parameter Angle = 1deg
parameter Depth = 1mm
$ printf 'Width (mmm)\tLoad (kg)\tDepth (m)\tHoles (mm)\tWidht\tAngle\tNote\n1\t2kg\t0.5m\t3\t4\t1,5deg\tx\n' >units.txt
table units.txt
  ! the column "Width" isn't used: there is no unit "mmm"
  ! the column "Load" isn't used: the parameter can't take "2kg", its value in row 2; the name of the column has the unit already
  ! the column "Depth" isn't used: the parameter can't take "0.5m", its value in row 2; the name of the column has the unit already
  ! the column "Holes" isn't used: the parameter has no unit, but the column has mm
  ! the column "Widht" isn't used: write "Width"
  ! the column "Angle" isn't used: the parameter can't take "1,5deg", its value in row 2; numbers are written with a point, as in 1.5deg
  ! columns without a parameter of their name: "Note"
delete Design table.1
$ printf ' Load\tWidth mm\tAngle [deg]\tHOLES\tload / kg\tAngle in °\tdepth (cm)\twidht (µm)\tNote [x]\n2kg\t1\t2\t3\t4\t5\t6\t7\t8\n' >names.txt
table names.txt
  ! the column " Load" isn't used: write "Load"
  ! the column "Width mm" isn't used: write "Width (mm)"
  ! the column "Angle [deg]" isn't used: write "Angle (deg)"
  ! the column "HOLES" isn't used: write "Holes"
  ! the column "load / kg" isn't used: write "Load (kg)"
  ! the column "Angle in °" isn't used: write "Angle (deg)"
  ! the column "depth" isn't used: write "Depth (cm)"
  ! the column "widht" isn't used: instead of "µm", write: micron
  ! columns without a parameter of their name: "Note [x]"
parameter Open = true
$ printf 'Width\tAngle\tHoles\tLoad\tOpen\ncm\t°\t%%\tm\tN\n1\t2\t3\t4\ttrue\n' >row.txt
table row.txt
  ! the column "Width" isn't used: the parameter can't take "cm", its value in row 2; a unit belongs to the name of the column: write "Width (cm)" there, and delete this row
  ! the column "Angle" isn't used: the parameter can't take "°", its value in row 2; a unit belongs to the name of the column: write "Angle (deg)" there, and delete this row
  ! the column "Holes" isn't used: the parameter can't take "%", its value in row 2; the parameter has no unit, but the column has %; leave that out, and write 0.5 for 50%
  ! the column "Load" isn't used: the parameter can't take "m", its value in row 2; the parameter isn't measured in m
  ! the column "Open" isn't used: the parameter can't take "N", its value in row 2; possible are true, false
$ printf 'Width;Load\n1;2\n' >list.txt
table list.txt
  ! the column "Width;Load" isn't used: tabs separate the columns of a text file
$ printf '\tLoad\n1\t2kg\n' >gap.txt
table gap.txt
  ! the first cell of the sheet is empty, but its first row names the columns
$ printf 'Width\t\tLoad\n1mm\t\t2kg\n' >cut.txt; /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Holes", "", "Load"]); w.save("cut.xlsx")'
table cut.txt
  ! the first row of the sheet has an empty cell: the columns behind it aren't used
table cut.xlsx
  ! the first row of the sheet has an empty cell: the columns behind it aren't used
$ printf 'Load\n1kg\n\n3kg\n' >rows.txt; /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active["A1"] = "Angle"; w.active["A4"] = "3deg"; w.save("rows.xlsx")'
table rows.txt
  ! row 3 of the sheet is empty, and the table ends there: the rows below it aren't used
table rows.xlsx
  ! row 2 of the sheet is empty, and the table ends there: the rows below it aren't used
$ qareval --document box.qar 'table units.txt' 2>/dev/null && echo no error
  no error
)~");
}

TEST(TableCommands, AHeadingOfSeveralColumnsIsToldFromOneWithItsUnit)
{
    // The loop writes one file for each heading and numbers them from 1 in that order. A heading
    // such as "D,L" that splits into names of parameters means that tabs are missing, but "D, mm"
    // names a parameter and its unit. A name that has a comma itself must not be split, as in
    // "finish, colour". The m is a parameter and also the metre: alone in its file "D,m" is taken
    // for two columns, while "L,m" in more.txt, where tabs do separate the columns, is advised as
    // "L (m)".
    CheckSession(R"~(parameter D = 1mm
parameter L = 2mm
parameter m = 3kg
parameter Share = 0.5
parameter Finish, colour = "red"
$ i=0; for names in 'D,L' 'D,m' '"D","L"' 'D, L, m' 'D,L (mm)' 'D [mm],L [mm]' 'D in mm;L in mm' 'D,t' 'D, mm' 'Share, %' 'finish, colour' 'D  L  m (kg)' 'D min'; do printf '%s\n1,2\n' "$names" >$((i += 1)).txt; done
table 1.txt
  ! the column "D,L" isn't used: tabs separate the columns of a text file
table 2.txt
  ! the column "D,m" isn't used: tabs separate the columns of a text file
table 3.txt
  ! the column ""D","L"" isn't used: tabs separate the columns of a text file
table 4.txt
  ! the column "D, L, m" isn't used: tabs separate the columns of a text file
table 5.txt
  ! the column "D,L" isn't used: tabs separate the columns of a text file
table 6.txt
  ! the column "D [mm],L [mm]" isn't used: tabs separate the columns of a text file
table 7.txt
  ! the column "D in mm;L in mm" isn't used: tabs separate the columns of a text file
table 8.txt
  ! the column "D,t" isn't used: tabs separate the columns of a text file
table 9.txt
  ! the column "D, mm" isn't used: write "D (mm)"
table 10.txt
  ! the column "Share, %" isn't used: the parameter has no unit, but the column has %; leave that out, and write 0.5 for 50%
table 11.txt
  ! the column "finish, colour" isn't used: write "Finish, colour"
table 12.txt
  ! the column "D  L  m" isn't used: tabs separate the columns of a text file
table 13.txt
  ! columns without a parameter of their name: "D min"; the first row of the sheet has to name parameters
$ printf 'D, mm\tL,m\t"Share"\tm [mm]\n1\t2\t3\t4\n' >more.txt
table more.txt
  ! the column "D, mm" isn't used: write "D (mm)"
  ! the column "L,m" isn't used: write "L (m)"
  ! the column ""Share"" isn't used: write "Share"
  ! the column "m [mm]" isn't used: the parameter isn't measured in mm
)~");
}

TEST(TableCommands, TellInWhichUnitTheyReadPlainNumbers)
{
    // Strength was given as 235MPa, but a bare 235 below a heading without unit counts as Pa, a
    // million times less, and nobody would see it in the sheet. Width has bare numbers too, but
    // they are read in mm, in which it was given, so nothing is told. The heading of Stress has
    // its unit.
    CheckSession(R"~(parameter Width = 1mm
parameter Strength = 235MPa
parameter Stress = 1MPa
$ printf 'Width\tStrength\tStress (MPa)\n10\t355MPa\t5\n20\t235\t6\n' >sizes.txt
table sizes.txt
  ! the column "Strength" has no unit: its numbers are in Pa
)~");
}

TEST(TableCommands, ACellBelowAUnitIsToldTheNumberInThatUnit)
{
    // The advice converts what was typed into the unit of the heading: 3/8 of an inch are 0.375 *
    // 25.4 = 9.525 in mm, and 1,5cm are 15. "1:30" can be read in two ways, so both numbers are
    // given: 90 minutes are 5400s, and one and a half minutes are 90s. Mending the cells isn't
    // enough, since the columns were never bound; 'synchronize' does that.
    CheckSession(R"~($ printf 'Bore (mm)\tTime (s)\tPitch (mm)\n3/8"\t1:30\t1,5cm\n' >sizes.txt
parameter Bore = 1mm
parameter Time = 1s
parameter Pitch = 1mm
table sizes.txt
  ! the column "Bore" isn't used: the parameter can't take "3/8"", its value in row 2; write: 9.525
  ! the column "Time" isn't used: the parameter can't take "1:30", its value in row 2; write: 5400 for hours and minutes, 90 for minutes and seconds
  ! the column "Pitch" isn't used: the parameter can't take "1,5cm", its value in row 2; write: 15
$ printf 'Bore (mm)\tTime (s)\tPitch (mm)\n9.525\t5400\t15\n' >sizes.txt
  qareval: the columns "Bore", "Time", "Pitch" of "Design table.1" aren't used; to use them, write 'synchronize Design table.1'
synchronize Design table.1
set Design table.1\Configuration = 1
print
  Bore = 9.525mm
  Time = 5400s
  Pitch = 15mm
)~");
}

TEST(TableCommands, APointThatMaySeparateThousandsIsToldWhereOthersWriteCommas)
{
    // "1.250" may mean 1250 if the rest of the sheet is written with decimal commas. points.txt
    // has none, so nothing is told. In commas.txt sed turns one "1.5" into "1,5", and now the
    // numbers with three digits behind the point are named. "0.125" isn't, as no thousands begin
    // with 0, nor are the texts of "Part". In notes.txt the comma stands in a column of texts and
    // proves nothing. In the workbook 1.125 is a real number and leaves no doubt, unlike the text
    // "1.250 N/mm²".
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1N
parameter Part = ""
parameter Stress = 1MPa
$ printf 'Width\tLoad [kN]\tPart\tNote\n0.125\t1.5\t1.250\t1.250\n1.250\t210.000\t7\t8\n' >points.txt; sed 's/1[.]5/1,5/' points.txt >commas.txt
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in [("Width", "Stress"), (1.125, "1.250 N/mm²"), (2.125, "2,5 N/mm²")]]; w.save("commas.xlsx")'
table points.txt
  ! the column "Load [kN]" isn't used: write "Load (kN)"
  ! columns without a parameter of their name: "Note"
delete Design table.1
$ printf 'Width\tPart\n1.250\t1,5\n' >notes.txt
table notes.txt
delete Design table.1
table commas.txt
  ! the column "Load [kN]" isn't used: write "Load (kN)"
  ! "1.250", row 3 of the column "Width", is 1.25; write 1250 if the point separates thousands
  ! "210.000", row 3 of the column "Load [kN]", is 210; write 210000 if the point separates thousands
  ! columns without a parameter of their name: "Note"
delete Design table.1
table commas.xlsx
  ! the column "Stress" isn't used: the parameter can't take "1.250 N/mm²", its value in row 2; instead of "N/mm²", write: N_mm2
  ! "1.250 N/mm²", row 2 of the column "Stress", is 1.25N/mm²; write 1250N_mm2 if the point separates thousands
)~");
}

TEST(TableCommands, AMendedSheetIsUsedOnceItIsSynchronized)
{
    // The title line "Sizes" takes the place of the names, so the table binds nothing at first.
    // After it is gone, only Width is offered, since "2,5kg" still can't be read; Load follows
    // when its cell is mended. Making a second table on the same file isn't the way, and the
    // answer to it says so. The recorded script has to do the same as the command, which is tried
    // on a copy of the document that was made before the synchronizing.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Sizes\nWidth\tLoad\n10mm\t2,5kg\n' >sizes.txt
table sizes.txt
  ! columns without a parameter of their name: "Sizes"; the first row of the sheet has to name parameters
$ printf 'Width\tLoad\n10mm\t2,5kg\n' >sizes.txt
  qareval: the column "Width" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
synchronize sizes.txt
  ! there is no design table "sizes.txt"; write: Design table.1
synchronize Design table.1
  ! the column "Load" isn't used: the parameter can't take "2,5kg", its value in row 2; numbers are written with a point, as in 2.5kg
set Design table.1\Configuration = 1
$ printf 'Width\tLoad\n10mm\t2.5kg\n' >sizes.txt
  qareval: the column "Load" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
table sizes.txt
  ! the column "Width" isn't used: "Design table.1" computes the parameter
  ! "Design table.1" has this file, too, and follows its changes
undo
$ cp box.qar other.qar
record mend.vbs
synchronize Design table.1
print
  Width = 10mm
  Load = 2.5kg
$ qareval --document other.qar 'run mend.vbs' 'print Load'
  Load = 2.5kg
)~");
}

TEST(TableCommands, WhoAppendsARowHearsOfColumnsThatStayEmptyThoughTheyNameAParameter)
{
    // Load becomes a parameter after the table was made, so its column is still not bound and the
    // new row has no value there. That is told at the moment when the gap arises. "Note" stays
    // empty too, but there is no parameter that it could take a value from.
    CheckSession(R"~(parameter Width = 10mm
$ printf 'Width\tLoad\tNote\n' >sizes.txt
table sizes.txt
  ! columns without a parameter of their name: "Load", "Note"
parameter Load = 1kg
append Design table.1
  ! the column "Load" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
)~");
}

TEST(TableCommands, ACellThatNoLongerFitsTakesItsColumnOutOfUseWhichIsTold)
{
    // The wrong cell, 50kg, is in row 3 while row 1 is chosen. A column is judged as a whole, so
    // Width is no longer set by the table and can be set by hand. Load goes on and takes its new
    // 4kg. The message comes once: setting, undoing and reopening don't repeat it. A heading with
    // an unknown unit does the same to Load, which keeps its last value.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\tLoad (kg)\n10mm\t2\n20mm\t3\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ printf 'Width\tLoad (kg)\n10mm\t4\n50kg\t3\n' >sizes.txt
  qareval: "Load" has another value than was saved, since "sizes.txt" has changed
print
  qareval: Design table Design table.1: The column "Width" no longer sets "Width": the parameter can't take "50kg", its value in row 3; 50kg has the type Mass.
  Width = 10mm
  Load = 4kg
set Width = 5mm
undo
reopen
set Width = 7mm
$ printf 'Width\tLoad (lbs)\n10mm\t4\n50kg\t3\n' >sizes.txt
print
  qareval: Design table Design table.1: The column "Load" no longer sets "Load": there is no unit "lbs".
  Width = 7mm
  Load = 4kg
)~");
}

// Its values may be old by then, and only the user knows whether he still wants them from the table.
TEST(TableCommands, AColumnThatFitsAgainIsNamedWithTheCommandThatUsesIt)
{
    // "abc" takes the column out of use, and mending the cell doesn't bring it back: Width stays
    // at 10mm although the sheet says 11mm. The command is named when the file has changed, and
    // again when a row is chosen after reopening. 'synchronize' then binds the column and gives
    // 21mm from row 2. From there on the table follows the file as before, so row 1 gives 11mm.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width\tLoad\n10mm\t1kg\n20mm\t2kg\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ printf 'Width\tLoad\nabc\t1kg\n20mm\t2kg\n' >sizes.txt
  qareval: Design table Design table.1: The column "Width" no longer sets "Width": the parameter can't take "abc", its value in row 2.
set Design table.1\Configuration = 2
$ printf 'Width\tLoad\n11mm\t1kg\n21mm\t2kg\n' >sizes.txt
  qareval: the column "Width" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
set Design table.1\Configuration = 1
reopen
print Width
  Width = 10mm
set Design table.1\Configuration = 1
  ! the column "Width" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
set Design table.1\Configuration = 2
synchronize Design table.1
print
  Width = 21mm
  Load = 2kg
$ printf 'Width\tLoad\n11mm\t1kg\n22mm\t2kg\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
set Design table.1\Configuration = 1
print Width
  Width = 11mm
)~");
}

TEST(TableCommands, OnlyColumnsThatSynchronizingWouldUseAreNamed)
{
    // Each file gets a column that matches a parameter but that 'synchronize' would not bind, so
    // no answer may offer it. Half belongs to a formula, though that is switched off. Width of the
    // second table is already computed by the first. Row decides which row the third table uses,
    // so the table can't set it. The fourth table is switched off, so its "Name" isn't mentioned.
    // What was bound goes on: row 2 of loads.txt gives 5kg.
    CheckSession(R"~(parameter Width = 1mm
parameter Half: Length
parameter Row = 1
parameter Load = 1kg
parameter Name = "a"
formula Half = Width/2
set Formula.1\Activity = false
$ printf 'Width\n10mm\n20mm\n' >sizes.txt; printf 'Load\n2kg\n3kg\n' >loads.txt; printf 'Note\nx\n' >off.txt
table sizes.txt
table sizes.txt
  ! the column "Width" isn't used: "Design table.1" computes the parameter
  ! "Design table.1" has this file, too, and follows its changes
table loads.txt
table off.txt
  ! columns without a parameter of their name: "Note"; the first row of the sheet has to name parameters
set Design table.1\Configuration = 1
set Design table.2\Configuration = 1
set Design table.4\Configuration = 1
set Design table.4\Activity = false
formula Design table.3\Configuration = Row
$ printf 'Width\tHalf\n11mm\t1mm\n21mm\t2mm\n' >sizes.txt; printf 'Load\tRow\n4kg\t1\n5kg\t2\n' >loads.txt; printf 'Name\nx\n' >off.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
  qareval: "Load" has another value than was saved, since "loads.txt" has changed
set Row = 2
set Design table.1\Activity = false
set Design table.2\Configuration = 2
print
  Width = 11mm
  Half = 0.5mm
  Row = 2
  Load = 5kg
  Name = a
)~");
}

TEST(TableCommands, AScriptThatBindsAColumnIsToldWhyItCant)
{
    // A script gets the reason as an error with the line of the failing statement, here the fourth
    // of the file. A heading is named in a script exactly as the sheet finds it: "Load (kg)" and
    // "load" both fail and are told "Load", while "Size" is like nothing in the sheet and gets no
    // suggestion. Removing a binding has the same rules as adding one.
    CheckSession(R"~(parameter Load = 1kg
$ printf 'Load\nheavy\n' >sizes.txt
$ printf 'Sub main\nSet part = Qaros.CurrentDocument\nSet sizes = part.Relations.CreateDesignTable("", "", False, "sizes.txt")\nsizes.AddColumnAssociation part.Parameters.Item("Load"), "Load"\nEnd Sub\n' >bind.vbs
run bind.vbs
  ! Error in the script bind.vbs: Line 4: The column "Load" isn't used: the parameter can't take "heavy", its value in row 2.
script Bind(p, column) = p.Parent.Relations.Item("Design table.1").AddColumnAssociation p, column
run Bind(Load, "Load (kg)")
  ! Error in the script Bind: Line 1: The column "Load (kg)" isn't used: the sheet has no such column; write "Load".
run Bind(Load, "Size")
  ! Error in the script Bind: Line 1: The column "Size" isn't used: the sheet has no such column.
modify Bind = p.Parent.Relations.Item("Design table.1").RemoveColumnAssociation column
run Bind(Load, "load")
  ! Error in the script Bind: Line 1: The column "load" isn't used: the sheet has no such column; write "Load".
)~");
}

TEST(TableCommands, AScriptIsToldOfARowThatIsNotThere)
{
    // Two rows below the heading allow 0 to 2. The 7 must end the script with an error instead of
    // leaving the choice as it is without a word; the 2 then gives the 3kg of the second row.
    CheckSession(R"~(parameter Load = 1kg
$ printf 'Load\n2kg\n3kg\n' >sizes.txt
table sizes.txt
script Choose(p, row) = p.Parent.Relations.Item("Design table.1").CurrentConfiguration = row
run Choose(Load, 7)
  ! Error in the script Choose: Line 1: The parameter "Configuration" can't take the value 7; possible are 0 to 2.
run Choose(Load, 2)
print Load
  Load = 3kg
)~");
}

// They could be commands that others run.
TEST(TableCommands, AFileOfTextsAloneTakesARowOnceTheDocumentIsAllowed)
{
    // The sheet has a single column of texts and no number. The first append is refused before it
    // writes, then 'allow' follows as the second command, and the third one writes. The listing
    // shows "steel" twice, so just one of the two appends arrived. The sed command removes the
    // folder from the message.
    CheckSession(R"~(parameter Material = steel
$ printf 'Material\nsteel\n' >materials.txt
table materials.txt
$ qareval --document box.qar 'append Design table.1' allow 'append Design table.1' 2>&1 | sed 's,"/.*/,",'; cat materials.txt
  1: "Design table.1" can't write into "materials.txt", since this document may be somebody else's. If you trust it, add 'allow'
  Material
  steel
  steel
)~");
}

TEST(TableCommands, ATextFileThatIsNotUtf8IsNeitherMisreadNorMixed)
{
    // The UTF-16 file is refused as a whole, when the table is made as well as when a row is to be
    // added; cmp shows that nothing was written into it. It is turned back only if cmp agrees, so
    // the 20mm also depends on that. The LATIN1 file can be read, but its "Höhe" comes out as
    // another name, so the column is taken off and the parameter keeps its value.
    CheckSession(R"~(parameter Höhe = 1mm
$ printf 'Höhe\n10mm\n20mm\n' >sizes.txt; iconv -t UTF-16 sizes.txt >wide.txt; iconv -t LATIN1 sizes.txt >old.txt
table wide.txt
  ! "wide.txt" can't be used as a sheet
  ! Design table.1: The file is UTF-16: save it as UTF-8.
table sizes.txt
set Design table.1\Configuration = 1
$ cp wide.txt sizes.txt
append Design table.1
  qareval: Design table.1: The file is UTF-16: save it as UTF-8.
  ! the sheet can't take the new row
  ! Design table.1: The file is UTF-16: save it as UTF-8.
$ cmp wide.txt sizes.txt && iconv -f UTF-16 wide.txt >sizes.txt
set Design table.1\Configuration = 2
print
  Höhe = 20mm
$ cp old.txt sizes.txt
  qareval: Design table.1: The file isn't UTF-8, and letters such as "ä" are read wrong: save it as UTF-8.
  qareval: Design table.1: Columns taken off: The column "Höhe" was taken off its parameter.
reopen
print
  Höhe = 20mm
)~");
}

TEST(TableCommands, ATextFileKeepsOneEncoding)
{
    // One file can't hold two encodings. "grün" would need other bytes than the LATIN1 file uses
    // for such letters, so that row is refused, and cmp shows the file untouched. "plain" is the
    // same in both and may be added. After iconv has turned the file into UTF-8, "grün" can
    // follow, and the listing shows all three rows with their letters intact.
    CheckSession(R"~(parameter Width = 5mm
parameter Finish = ""
$ printf 'Width\tFinish\n1mm\tweiß\n' | iconv -t LATIN1 >sizes.txt; cp sizes.txt old.txt
table sizes.txt
  ! Design table.1: The file isn't UTF-8, and letters such as "ä" are read wrong: save it as UTF-8.
set Design table.1\Configuration = 1
set Design table.1\Activity = false
set Finish = grün
append Design table.1
  ! Design table.1: Row not added: The file isn't UTF-8, and the letters of "grün" would be written wrong: save it as UTF-8.
$ cmp old.txt sizes.txt
set Finish = plain
append Design table.1
  ! Design table.1: The file isn't UTF-8, and letters such as "ä" are read wrong: save it as UTF-8.
set Finish = grün
$ iconv -f LATIN1 sizes.txt >new.txt; mv new.txt sizes.txt
append Design table.1
$ cat sizes.txt
  Width	Finish
  1mm	weiß
  1mm	plain
  1mm	grün
)~");
    // Here the misread text could spread to a good file. The byte 337 is the "ß" of LATIN1, so the
    // first table gives Finish a text with a wrong letter. The workbook must not take it over:
    // cell A3 would be the third row of its sheet. After the text has been set anew the row is
    // accepted, and Python finds "weiß" there, with no trace of the first attempt.
    CheckSession(R"~(parameter Finish = ""
$ printf 'Finish\nwei\337\n' >old.txt
table old.txt
  ! Design table.1: The file isn't UTF-8, and letters such as "ä" are read wrong: save it as UTF-8.
set Design table.1\Configuration = 1
set Design table.1\Activity = false
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Finish"]); w.active.append(["plain"]); w.save("new.xlsx")'
table new.xlsx
append Design table.2
  ! the sheet can't take the new row
  ! The letters of the text for cell A3 were read wrong, from a file that wasn't UTF-8: set that text anew.
set Design table.2\Activity = false
set Finish = weiß
append Design table.2
$ /usr/bin/python3 -c 'import openpyxl; print(list(openpyxl.load_workbook("new.xlsx").active.values))'
  [('Finish',), ('plain',), ('weiß',)]
)~");
}

TEST(TableCommands, AParameterThatAnotherTableLeavesToTheUserIsStillDriven)
{
    // "<2>" is a default, so the user may set Holes, yet the first table still gives that value
    // when its row is chosen. A second table that set the same parameter would compete with it.
    // Its column is therefore left out and Holes stays 2 instead of 8, while the column "Width" is
    // used.
    CheckSession(R"~(parameter Width = 1mm
parameter Holes = 1
$ printf 'Holes\n<2>\n' >holes.txt; printf 'Width\tHoles\n3mm\t8\n' >sizes.txt
table holes.txt
set Design table.1\Configuration = 1
table sizes.txt
  ! the column "Holes" isn't used: "Design table.1" computes the parameter
set Design table.2\Configuration = 1
print
  Width = 3mm
  Holes = 2
)~");
}

// Spreadsheet programs take a typed "3-4" for a day.
TEST(TableCommands, ADateIsNoNumber)
{
    // For a text parameter the date comes in the form year, month, day. For a number it is
    // refused, rather than giving the count of days that a workbook keeps for it. Writing 3.4 over
    // the date has to leave a plain number in the cell, and the day beside it has to remain a
    // date, which the types that Python prints make visible.
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import datetime, openpyxl; w = openpyxl.Workbook(); w.active.append(["Day", "Size"]); w.active.append([datetime.date(2024, 2, 29), datetime.date(2024, 4, 3)]); w.save("days.xlsx")'
parameter Day = ""
parameter Size = 1.5
table days.xlsx
  ! the column "Size" isn't used: the parameter can't take "2024-04-03", its value in row 2
set Design table.1\Configuration = 1
print
  Day = 2024-02-29
  Size = 1.5
set Design table.1\Activity = false
allow
rule `Design table.1`.Sheet.SetCell(2, 2, 3.4)
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
$ /usr/bin/python3 -c 'import openpyxl; print(list(openpyxl.load_workbook("days.xlsx").active.values)[1])'
  (datetime.datetime(2024, 2, 29, 0, 0), 3.4)
)~");
}

TEST(TableCommands, AFileWithoutLinesOfTextIsRefused)
{
    // Neither file can be split into lines, each for its own reason, and the messages say how to
    // save it instead. 'import' has to refuse the first one as well as 'table'. In mac.txt the
    // lines end with \r alone. When it replaces the sheet of a working table, the append must not
    // add a line with other ends; cmp shows that it didn't. No row was chosen, so Width is still
    // 5mm.
    CheckSession(
        R"~($ printf 'PK\3\4\24\0\0\n\t' >sizes.ods; printf 'Width (mm)\tLoad\r1\t2kg\r' >mac.txt
parameter Width = 5mm
table sizes.ods
  ! "sizes.ods" can't be used as a sheet
  ! Design table.1: The file is no text: save its sheet as .xlsx, or as text with tabs.
import sizes.ods
  ! The sheet can't be read.
  ! The file is no text: save its sheet as .xlsx, or as text with tabs.
table mac.txt
  ! "mac.txt" can't be used as a sheet
  ! Design table.1: The lines of the file end as on old Macs: save it with the line ends of Windows or Unix.
$ printf 'Width\n1mm\n' >sizes.txt
table sizes.txt
$ cp mac.txt sizes.txt
append Design table.1
  qareval: Design table.1: The lines of the file end as on old Macs: save it with the line ends of Windows or Unix.
  ! the sheet can't take the new row
  ! Design table.1: The lines of the file end as on old Macs: save it with the line ends of Windows or Unix.
$ cmp mac.txt sizes.txt
print
  qareval: Design table.1: The lines of the file end as on old Macs: save it with the line ends of Windows or Unix.
  Width = 5mm
)~");
}

// Each line stays a row, since documents count them. The file is as LibreOffice Calc saves it.
TEST(TableCommands, ALineBreakInACellOfATextFileIsToldOnceForEachContent)
{
    // The quoted cell makes five lines out of four: the heading, 1, 2 with "first, the rest of the
    // note, and 3. So configuration 4 is the row of size 3. Reopening doesn't repeat the message,
    // as the content is the same, but another line at the end of the file does. When the note
    // stands on one line again, size 3 moves up to configuration 3.
    CheckSession(
        R"~($ printf 'Size\tNote\n1\tplain\n2\t"first\nsecond"\n3\tlast\n' >sizes.txt
parameter Size = "0"
parameter Note = ""
table sizes.txt
  ! Design table.1: A cell in line 3 has a line break, and its rest counts as the next row: save the sheet without line breaks in cells, or as .xlsx.
set Design table.1\Configuration = 4
print Size
  Size = 3
reopen
set Design table.1\Configuration = 1
print Size
  Size = 1
$ printf '4\tnew\n' >>sizes.txt
  qareval: Design table.1: A cell in line 3 has a line break, and its rest counts as the next row: save the sheet without line breaks in cells, or as .xlsx.
$ printf 'Size\tNote\n1\tplain\n2\tfirst second\n3\tlast\n' >sizes.txt
set Design table.1\Configuration = 3
print Size
  Size = 3
)~");
}

TEST(TableCommands, TellWhatIsWrong)
{
    // A sheet that is refused leaves no table behind: after three failures sizes.txt still becomes
    // "Design table.1". Of its four columns "Holes" alone is bound, and the others are named with
    // their reasons. other.txt binds nothing, so there is nothing to append to it. At the end the
    // file is first missing and then a directory. Both keep the sheet from being read, but the
    // first can be helped by putting the file back, which its message says.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
parameter Holes = 2
parameter Double: Length
formula Double = 2*Width
$ printf 'Width (kg)\tLoad\tHoles\tDouble\n1\theavy\t3\t4\n' >sizes.txt; printf 'a\ta\n1\t2\n' >twice.txt; printf 'a\n1\n' >other.txt; : >empty.txt; printf x >old.xls
table none.txt
  ! there is no file "none.txt"
table twice.txt
  ! "twice.txt" can't be used as a sheet
  ! Design table.1: Column names: Several columns of the sheet are named "a". Give each its own name.
table old.xls
  ! "old.xls" can't be used as a sheet
  ! The file is plain text, such as .csv. Open it in a spreadsheet program, and save it as .xlsx.
table sizes.txt
  ! the column "Width" isn't used: the parameter isn't measured in kg
  ! the column "Load" isn't used: the parameter can't take "heavy", its value in row 2
  ! the column "Double" isn't used: "Formula.1" computes the parameter
modify Design table.1 = 3
  ! Design table.1 has no text; delete it and make it anew
append Formula.1
  ! "Formula.1" is a relation, no design table
table other.txt
  ! columns without a parameter of their name: "a"; the first row of the sheet has to name parameters
append Design table.2
  ! no column drives a parameter
table empty.txt
  ! the first cell of the sheet is empty, but its first row names the columns
$ mv sizes.txt away; qareval --document box.qar 'append Design table.1' 2>&1 | sed 's,"/.*/,",'; mkdir sizes.txt
  qareval: "Design table.1" misses its file "sizes.txt"; put it there or beside the document
  1: "Design table.1" misses its file "sizes.txt"; put it there or beside the document
synchronize Design table.1
  ! the sheet of "Design table.1" can't be read, or names two columns alike
)~");
}

TEST(TableCommands, TextsComeBackFromTheFileAsTheyWereAndNumbersStayNumbers)
{
    // Texts that a program might take for something else: numbers with exponents, trailing zeros,
    // commas or too many digits, formulas, signs, quotes, dates and percentages.
    constexpr const char* texts[] = {"12E4",  "1.50", "3,5",  "400600000000000000000", "12", "=A1", "'q", "+1", "1-2",
                                     "1e400", "5 %",  "1e-05"};
    std::string append, choose, cells;
    // Appended rows count from 1, so the nth text has to come back from configuration n. The row
    // number is raised after it has been used.
    for (int row = 1; const std::string text : texts) {
        append += "set Part = " + text + "\nappend Design table.1\n";
        choose +=
            "set Design table.1\\Configuration = " + std::to_string(row++) + "\nprint Part\n  Part = " + text + "\n";
        cells += "  " + text + " 12.5 1e-05\n";
    }
    // The parameters have to be free while the rows are collected, so the table is off then, and
    // on again before the rows are chosen.
    const std::string parameters = "parameter Part: String\nparameter Width = 12.5mm\nparameter Load = 0.00001\n",
                      off = "set Design table.1\\Activity = false\n", on = "set Design table.1\\Activity = true\n";
    const std::string makeText = "$ printf 'Part\\tWidth (mm)\\tLoad\\n' >sizes.txt\ntable sizes.txt\n";
    CheckSession((parameters + makeText + off + append + on + choose).c_str());

    // Python's own types are the test for the workbook: part + "" fails if the cell isn't a text,
    // and width + 0 fails if it isn't a number. So "12" must have stayed a text and 12.5 a number,
    // although both look alike in a sheet. Python prints 0.00001 as 1e-05, as the expected lines
    // have it.
    const std::string
        makeWorkbook =
            R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Part", "Width (mm)", "Load"]); w.save("sizes.xlsx")'
table sizes.xlsx
)~",
        look =
            R"~($ /usr/bin/python3 -c 'import openpyxl; [print(part + "", width + 0, load + 0) for part, width, load in list(openpyxl.load_workbook("sizes.xlsx").active.values)[1:]]'
)~";
    CheckSession((parameters + makeWorkbook + off + append + on + choose + look + cells).c_str());
}

TEST(TableCommands, ACellTakesTheKindOfWhatAnActionWritesLastAndTheTableFollows)
{
    // The cell of Load gets a text first and then 0.5 within the same run, and must end as a
    // number. "12E4" must end as a text, though it could be read as 120000. The column "Load" has
    // no parameter here, which doesn't keep an action from writing into it. SetCell counts the
    // heading, so row 2 of the sheet is configuration 1.
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Part", "Load"]); w.active.append(["x", 1]); w.save("sizes.xlsx")'
parameter Part: String
table sizes.xlsx
  ! columns without a parameter of their name: "Load"
set Design table.1\Activity = false
action Write() = let cells (DTSheetType) cells = `Design table.1`.Sheet cells.SetCell(2, 1, "12E4") cells.SetCell(2, 2, "none") cells.SetCell(2, 2, 0.5)
allow
run Write()
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
set Design table.1\Activity = true
set Design table.1\Configuration = 1
print Part
  Part = 12E4
$ /usr/bin/python3 -c 'import openpyxl; print(list(openpyxl.load_workbook("sizes.xlsx").active.values)[1])'
  ('12E4', 0.5)
)~");
}

TEST(TableCommands, AChangedFileIsFollowedBeforeFailuresAreToldAtTheOpening)
{
    // At first the nearest width from 15mm up is 20mm, which makes Ratio divide by zero. In the
    // new file it is 21mm in row 4, so the ratio is 1mm/1mm = 1. If failures were told before the
    // file is followed, the old division by zero would be reported although it no longer exists.
    // With 22mm the ratio is 0.5. In the last file the row changes from 2 to 1, as 16mm is enough.
    CheckSession(R"~(parameter Width = 1mm
parameter Need = 15mm
parameter Ratio = 0.0
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
formula Design table.1\Configuration = `Design table.1`.Sheet.CloserSupConfig("Width", Need)
formula Ratio = 1mm/(Width - 20mm)
  ! Line 1: The formula "Formula.2" failed. Division by zero.
$ printf 'Width (mm)\n3\n5\n10\n21\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
print
  Width = 21mm
  Need = 15mm
  Ratio = 1
$ printf 'Width (mm)\n10\n22\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
print
  Width = 22mm
  Need = 15mm
  Ratio = 0.5
$ printf 'Width (mm)\n16\n22\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
print Width
  Width = 16mm
)~");
}

TEST(TableCommands, AChangedFileIsToldWithTheChecksThatFailSinceThen)
{
    // With 30mm the area is 900mm2 and breaks the limit of 500, so Check.1 is told. Check.3 asks
    // for more than 1m and fails from the start, so it is never news. Reopening doesn't repeat the
    // message. With 0mm the area is fine again, and Check.2 fails instead. In the last file the
    // column switches Check.2 off in the same step, and only the changed values are told.
    CheckSession(R"~(parameter Width = 1mm
parameter Area = 1mm2
formula Area = Width*Width
check Area < 500mm2
check Width > 1mm
check Width > 1m
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ printf 'Width (mm)\n30\n20\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
  qareval: "Check.1" held when the document was saved, and fails now
reopen
$ printf 'Width (mm)\n0\n20\n' >sizes.txt
  qareval: "Width" has another value than was saved, since "sizes.txt" has changed
  qareval: "Check.2" held when the document was saved, and fails now
$ printf 'Width (mm)\tCheck.2\\Activity\n0\ttrue\n' >sizes.txt
  qareval: the column "Check.2\Activity" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
synchronize Design table.1
$ printf 'Width (mm)\tCheck.2\\Activity\n2\tfalse\n' >sizes.txt
  qareval: "Width" and "Check.2\Activity" have other values than were saved, since "sizes.txt" has changed
)~");
}

TEST(TableCommands, AComputedRowThatIsNoneIsToldOnceAndAtTheOpening)
{
    // The sheet goes up to 20mm, so any Need above that finds no row, and CloserSupConfig gives 0.
    // The message for a program adds that the new row has to be chosen, since a reaction or an
    // action doesn't run again when the sheet grows, as a formula does.
    const std::string start = R"~(parameter Width = 1mm
parameter Load = 1kg
parameter Need = 15mm
$ printf 'Width (mm)\tLoad\n10\t2kg\n20\t3kg\n' >sizes.txt
table sizes.txt
)~",
                      none = R"~(no row of "Design table.1" is chosen now, so "Width", "Load" keep their values; )~"
                             "if none fits, add one to its sheet",
                      told = "  ! " + none + "\n", toldOfProgram = "  ! " + none + ", and choose it\n",
                      choice =
                          R"~(`Design table.1\Configuration` = `Design table.1`.Sheet.CloserSupConfig("Width", Need)
)~";
    // With the formula, 30mm is told and 40mm isn't, since there was no row already; the redo
    // leaves a row for none once more and is told again, as is the opening. An append that doesn't
    // help repeats the message. The reaction and the action tell it once as well. A 0 that the
    // user sets himself, also by undo and redo, is his choice and gets no message. For a table
    // that is off, the message waits until it is switched on.
    const std::string sessions[] = {
        "formula " + choice + "set Need = 30mm\n" + told + "set Need = 40mm\nundo\nundo\nredo\n" + told +
            "reopen\n  qareval: " + none +
            "\nprint Width\n  Width = 20mm\n"
            "$ printf 'Width (mm)\\tLoad\\n10\\t2kg\\n20\\t3kg\\n35\\t4kg\\n' >sizes.txt\n"
            R"~(  qareval: "Width" and "Load" have other values than were saved, since "sizes.txt" has changed
)~"
            "print Width\n  Width = 35mm\n",
        "set Need = 30mm\nformula " + choice + told,
        "formula " + choice + "set Need = 30mm\n" + told + "append Design table.1\n" + told + "set Need = 40mm\n",
        "reaction Need = " + choice + "set Need = 16mm\nset Need = 30mm\n" + toldOfProgram + "set Need = 31mm\n" +
            "append Design table.1\n" + toldOfProgram +
            "set Design table.1\\Configuration = 3\nprint Width\n  Width = 20mm\n",
        "action Choose() = " + choice + "run Choose()\nset Need = 30mm\nrun Choose()\n" + toldOfProgram +
            "run Choose()\n",
        R"~(set Design table.1\Configuration = 2
set Design table.1\Configuration = 0
undo
undo
redo
redo
)~",
        "formula " + choice + R"~(set Design table.1\Activity = false
set Need = 30mm
set Design table.1\Activity = true
)~" + told,
    };
    for (const std::string& session : sessions) CheckSession((start + session).c_str());
}

// Other texts can look at the 0.
TEST(TableCommands, AFormulaThatFindsNoNearestValueSaysSoOnceForEachChange)
{
    // Rope finds nothing from 50mm up and says so, for each new Need that fails but not at a mere
    // update. Sum and Chosen go on working with the 0, one by adding to it and the other by
    // testing it, so they stay silent. Least finds a real 0 in the second column, which is no
    // failure. At 12mm Rope has 20mm, and now Spare fails, as nothing is as small as 7mm. The
    // smaller sheet makes all five formulas and rules out of date, and after the update Rope fails
    // again, with 10mm as the largest value.
    CheckSession(R"~(parameter Size = 10mm
parameter Slack = 0mm
parameter Need = 50mm
parameter Rope: Length
parameter Spare: Length
parameter Sum: Length
parameter Chosen: Length
parameter Least: Length
$ printf 'Size (mm)\tSlack (mm)\n10\t0\n20\t0\n' >sizes.txt
table sizes.txt
formula Rope = `Design table.1`.Sheet.CloserValueSupInColumn(1, Need)
  ! Formula.1: No value found: Column 1 has no value of 50mm or more. The result is 0.
formula Spare = `Design table.1`.Sheet.CloserValueInfInColumn(1, Need - 5mm)
formula Sum = `Design table.1`.Sheet.CloserValueSupInColumn(1, Need) + 0mm
rule Chosen = `Design table.1`.Sheet.CloserValueSupInColumn(1, Need) if Chosen == 0mm { Chosen = Need }
formula Least = `Design table.1`.Sheet.CloserValueInfInColumn(2, Need)
set Need = 60mm
  ! Formula.1: No value found: Column 1 has no value of 60mm or more. The result is 0.
update
set Need = 12mm
  ! Formula.2: No value found: Column 1 has no value of 7mm or less. The result is 0.
print Rope
  Rope = 20mm
$ printf 'Size (mm)\tSlack (mm)\n5\t0\n10\t0\n' >sizes.txt
  qareval: "Rope" and 4 more are out of date; to compute them, write 'update'
update
  ! Formula.1: No value found: Column 1 has no value of 12mm or more. The result is 0.
print Rope
  Rope = 0mm
)~");
}

TEST(TableCommands, ARowThatACellLeavesOpenIsNotMissed)
{
    // The second row of outer.txt sets the inner table's Configuration to 0. That stands in a cell
    // as a decision, unlike a search that found nothing, so no message comes. Width keeps the 10mm
    // of the row before, and Size shows that the row of the outer table was applied.
    CheckSession(R"~(parameter Width = 1mm
parameter Size = 1
$ printf 'Width (mm)\n10\n' >sizes.txt; printf 'Size\tDesign table.1\\Configuration\n1\t1\n2\t0\n' >outer.txt
table sizes.txt
table outer.txt
set Design table.2\Configuration = 1
set Design table.2\Configuration = 2
print
  Width = 10mm
  Size = 2
)~");
}

// In as many rows as columns, all cells together would take minutes and gigabytes.
TEST(TableCommands, EmptyCellsOfAWideSheetCostNothing)
{
    // This test opens documents through its own folder and not through CheckSession, so it starts
    // the engine itself and ends it below.
    QarZebEngine::Init(NULL_var);
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    const ReceivedFolder folder;
    // The script writes a heading of 8000 names and 8000 rows with a single 1, which would be some
    // 64 million cells if the empty ones counted. Sheet row 4, which is configuration 3, has
    // numbers in columns 1, 18, 40 and 8000 alone. That row is put in place of the old one;
    // changing it in place would change all others, as they are the same Python list. The same
    // rows go into the text file and the workbook.
    const std::string make = R"~(/usr/bin/python3 -c '
import openpyxl
size, places = 8000, (1, 18, 40, 8000)
rows = [[f"C{i}" for i in range(1, size + 1)]] + [[1]] * size
rows[3] = [i if i in places else None for i in range(1, size + 1)]
book = openpyxl.Workbook(write_only=True)
sheet = book.create_sheet()
with open("wide.txt", "w") as text:
    for row in rows:
        sheet.append(row)
        print(*["" if cell is None else cell for cell in row], sep="\t", file=text)
book.save("wide.xlsx")')~";
    // Without the files nothing below makes sense, so a failing script ends the test here.
    ASSERT_EQ(std::system(("cd '" + folder.folder.string() + "' && " + make).c_str()), 0);
    for (const std::string file : {"wide.txt", "wide.xlsx"}) {
        // The document is made anew for each file, so the second pass doesn't start with the table
        // of the first.
        folder.Make("box.qar", "parameter C1 = 0\nparameter C18 = 0\nparameter C40 = 0\nparameter C8000 = 0");
        // Binding, choosing, synchronizing and appending each have to pass over the empty cells.
        // The four parameters lie at both ends of the row and in between, and each gets the number
        // of its own column.
        const std::string told = folder.Open("box.qar",
                                             "table " + file + "\nset Design table.1\\Configuration = 3\n" +
                                                 "synchronize Design table.1\nprint\nappend Design table.1\nsave",
                                             {0});
        // Only the end is compared, since the many columns without a parameter may be told before
        // it.
        EXPECT_TRUE(told.ends_with("C1 = 1\nC18 = 18\nC40 = 40\nC8000 = 8000\n")) << told;
        // The sheet had 8000 rows below the heading, so the appended one is 8001. It holds the
        // values of configuration 3, and a fresh opening finds 40 in its column C40.
        EXPECT_EQ(folder.Open("box.qar", "set Design table.1\\Configuration = 8001\nprint C40", {0}), "C40 = 40\n");
    }
    QarZebEngine::End();
}
