/*
 * The tests hand CheckSession transcripts of sessions: commands start at the margin, lines after
 * "$" go to a shell, and lines indented by two blanks are the output expected from the line above
 * them. The shell lines make a workbook with openpyxl or copy one from $saved; the commands then
 * build a design table on it, change it or import it. The steps rest on each other, since they
 * work on the parameters, tables and files that earlier ones left. openpyxl writes formulas but
 * computes none, so a formula it saves has no stored result, which many of these sessions need.
 */
#include "Session.h"

#include <gtest/gtest.h>
#include <string>

// Workbooks as users have them: saved by all kinds of programs, renamed, locked or broken.

TEST(WorkbookCommands, AResultIsDroppedWithACellThatItsFormulaReachesWithoutNamingIt)
{
    // With data_only=True openpyxl returns stored results instead of formulas, and [1] takes the
    // second row of the sheet. None stands there for an empty cell or for a formula without a
    // stored result, so an outdated result left behind by the change of B4, which is SetCell(4, 2,
    // 31), would show up as a value. The 10 at the end has to survive: the row isn't simply
    // cleared.
    CheckSession(R"~($ cp $saved/short-sum-range.xlsx sizes.xlsx
parameter Width = 1mm
table sizes.xlsx
  ! the first row of the sheet has an empty cell: the columns behind it aren't used
  ! columns without a parameter of their name: "Kind"
set Design table.1\Activity = false
allow
rule `Design table.1`.Sheet.SetCell(4, 2, 31)
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
$ /usr/bin/python3 -c 'import openpyxl; print(list(openpyxl.load_workbook("sizes.xlsx", data_only=True).active.values)[1])'
  ('a', 10, None, None, None, None, 10)
)~");
}

// Functions read the other columns, too. Some libraries write formulas without results.
TEST(WorkbookCommands, AFormulaWithoutResultIsAnErrorWhereAParameterNeedsIt)
{
    // It ends with a line break, so that the raw string behind it starts on a new line of the
    // session. B3 has no result either, but the first such cell is the one named, even when the
    // second configuration is chosen.
    const std::string message =
        "The formula in cell B2 of sheet \"Sheet\" has no stored result. Open the workbook in a "
        "spreadsheet program and save it: that computes all formulas.\n";
    // The qareval runs are processes of their own, and echo $? puts their exit code into the
    // transcript. Creating the table while a parameter "Area" exists fails with 1, and the "3:" is
    // the place of that command among the arguments. Choosing a configuration or appending a row
    // tells the same message but ends with 0.
    CheckSession(
        (R"~(parameter Width = 1mm
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in (["Width (mm)", "Area"], [10, "=A2*2"], [20, "=A3*2"])]; w.save("sizes.xlsx")'
table sizes.xlsx
  ! columns without a parameter of their name: "Area"
  ! Design table.1: )~" +
         message +
         R"~($ qareval --document box.qar 'parameter Area = 1' 'delete Design table.1' 'table sizes.xlsx' 2>&1; echo $?
  3: Design table.1: )~" +
         message + R"~(  1
$ qareval --document box.qar 'set Design table.1\Configuration = 2' 2>&1; echo $?
  1: Design table.1: )~" +
         message + R"~(  0
$ qareval --document box.qar 'append Design table.1' 2>&1; echo $?
  1: Design table.1: )~" +
         message + R"~(  0
  qareval: Design table.1: )~" +
         message)
            .c_str());
}

TEST(WorkbookCommands, ARowWhoseFormulaHasNoResultKeepsTheValueAndTellsIt)
{
    // The first configuration can't set Area, since B2 has no result. The second sets it to 40.
    // Back in the first, Width becomes 10mm again while Area stays at 40: the value from before is
    // neither reset to the 1 of its declaration nor replaced by 0.
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in (["Width", "Area"], [10, "=A2*2"], [20, 40])]; w.save("sizes.xlsx")'
parameter Width = 1mm
parameter Area = 1
table sizes.xlsx
  ! Design table.1: The formula in cell B2 of sheet "Sheet" has no stored result. Open the workbook in a spreadsheet program and save it: that computes all formulas.
set Design table.1\Configuration = 2
set Design table.1\Configuration = 1
  ! Design table.1: The formula in cell B2 of sheet "Sheet" has no stored result. Open the workbook in a spreadsheet program and save it: that computes all formulas.
print
  Width = 10mm
  Area = 40
)~");
}

// Whether a new value is written as a number or as a text with its unit depends on its column.
// Width and Load have bare numbers and no unit in the name, so "15mm" and "2kg" become texts below
// numbers, which is told. Height has texts already, "Depth (mm)" names its unit and Holes needs
// none, so nothing is told about these three.
TEST(WorkbookCommands, ATextBelowNumbersIsToldWithTheNameThatMakesItANumber)
{
    // edit.py takes pairs of a cell and a value, and writes values made of digits as numbers. The
    // two appended rows are 4 and 5 of the sheet, below the names and two sizes, and the second
    // append repeats no message. Once the names have units and A4 to B5 are numbers, the third
    // append writes 15 and 2 as numbers too. [3:] shows rows 4 to 6.
    CheckSession(
        R"~($ printf 'import openpyxl, sys\nw = openpyxl.load_workbook("sizes.xlsx")\nfor cell, value in zip(sys.argv[1::2], sys.argv[2::2]): w.active[cell] = int(value) if value.isdigit() else value\nw.save("sizes.xlsx")\n' >edit.py
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in (["Width", "Load", "Height", "Depth (mm)", "Holes"], [10, 3, "8cm", 5, 4], [20, None, "9cm", 6, 6])]; w.save("sizes.xlsx")'
parameter Width = 15mm
parameter Load = 2kg
parameter Height = 70mm
parameter Depth = 4mm
parameter Holes = 8
table sizes.xlsx
append Design table.1
  ! "15mm", "2kg" are texts, which sums in the workbook leave out; there, name the columns "Width (mm)", "Load (kg)", and leave out the unit in these cells
append Design table.1
$ /usr/bin/python3 edit.py A1 'Width (mm)' A4 15 A5 15 B1 'Load (kg)' B4 2 B5 2
synchronize Design table.1
append Design table.1
$ /usr/bin/python3 -c 'import openpyxl; print(list(openpyxl.load_workbook("sizes.xlsx").active.values)[3:])'
  [(15, 2, '70mm', 4, 8), (15, 2, '70mm', 4, 8), (15, 2, '70mm', 4, 8)]
)~");
}

// Formulas are often filled down below the last size.
TEST(WorkbookCommands, ANewRowReplacesNoFormulas)
{
    // Two different reasons keep the row out. In the first workbook, A3 has no result, so the
    // table can't be read completely; the last check loads the formulas themselves and finds row 3
    // unchanged. In filled-down.xlsx the complaint is about the place: the new row would go to row
    // 3, where B3 has a formula.
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in (["Width", "Height"], [10, 20], ["=A2+5", "=B2*2"])]; w.save("sizes.xlsx")'
parameter Width = 1mm
parameter Height = 1mm
table sizes.xlsx
  ! Design table.1: The formula in cell A3 of sheet "Sheet" has no stored result. Open the workbook in a spreadsheet program and save it: that computes all formulas.
append Design table.1
  ! Design table.1: Row not added: The formula in cell A3 of sheet "Sheet" has no stored result. Open the workbook in a spreadsheet program and save it: that computes all formulas.
$ /usr/bin/python3 -c 'import openpyxl; print(list(openpyxl.load_workbook("sizes.xlsx").active.values)[2:])'
  [('=A2+5', '=B2*2')]
$ cp $saved/filled-down.xlsx sizes.xlsx
append Design table.1
  ! Design table.1: Row not added: The new row would replace the formula in cell B3. Add the row in a spreadsheet program, or delete the formula there.
)~");
}

// The name of column B is itself a formula without a result, so nobody can tell which parameter
// the column belongs to, and a new row could silently lack its value. Only the missing name is
// told here, not that "Depth" has no parameter.
TEST(WorkbookCommands, ARowIsntAddedWhileANameIsMissing)
{
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in (["Width", "=\"Height\"", "Depth"], [10, 20, 30])]; w.save("sizes.xlsx")'
parameter Width = 1mm
table sizes.xlsx
  ! Design table.1: The formula in cell B1 of sheet "Sheet" has no stored result. Open the workbook in a spreadsheet program and save it: that computes all formulas.
append Design table.1
  ! Design table.1: Row not added: The formula in cell B1 of sheet "Sheet" has no stored result. Open the workbook in a spreadsheet program and save it: that computes all formulas.
)~");
}

// Others may follow it.
TEST(WorkbookCommands, ARowWithoutResultsDoesntEndTheTable)
{
    // Configurations count the rows below the names, so the third is row 4 of the sheet, with 30.
    // If the table ended at A3, which has no result, there would be only one configuration and
    // Width couldn't become 30mm.
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in (["Width"], [10], ["=A2+5"], [30])]; w.save("sizes.xlsx")'
parameter Width = 1mm
table sizes.xlsx
  ! Design table.1: The formula in cell A3 of sheet "Sheet" has no stored result. Open the workbook in a spreadsheet program and save it: that computes all formulas.
set Design table.1\Configuration = 3
print
  Width = 30mm
)~");
}

// In a merged range only the upper left cell has a value. The rows below it look filled to the
// user, but the table finds nothing there, so this has to be told; a cell that is just empty needs
// no message.
TEST(WorkbookCommands, MergedCellsAreToldWhereAColumnHasNoValueForThem)
{
    // make.py writes the same values each time and merges the ranges given as arguments. B2:B4
    // leaves B3 and B4 without a value, and the message names B3, the first. C1:C2 joins the name
    // with an empty first size and D2:D4 lies in a column without a parameter, so neither is told.
    // In the second configuration Height is 1mm, as declared, not the 20 of B2. After make.py runs
    // with C1:C2 alone, B3 is merely empty, and synchronize tells nothing.
    CheckSession(
        R"~($ printf 'import openpyxl, sys\nw = openpyxl.Workbook()\nfor row in (["Width", "Height", "Depth", "Note"], [10, 20, None, "a"], [15, None, 7, None], [17, None, 8, None]): w.active.append(row)\nfor cells in sys.argv[1:]: w.active.merge_cells(cells)\nw.save("sizes.xlsx")\n' >make.py
$ /usr/bin/python3 make.py B2:B4 C1:C2 D2:D4
parameter Width = 1mm
parameter Height = 1mm
parameter Depth = 1mm
table sizes.xlsx
  ! the column "Height" has no value in B3, which is merged with B2
  ! columns without a parameter of their name: "Note"
set Design table.1\Configuration = 2
print
  Width = 15mm
  Height = 1mm
  Depth = 7mm
synchronize Design table.1
  ! the column "Height" has no value in B3, which is merged with B2
$ /usr/bin/python3 make.py C1:C2
synchronize Design table.1
parameter D = 1mm
$ cp $saved/merged-sizes.xlsx merged.xlsx
table merged.xlsx
  ! the column "D" has no value in A3, which is merged with A2
  ! columns without a parameter of their name: "H"
set Design table.2\Configuration = 2
print D
  D = 1mm
)~");
}

// A user may have put the sizes on a later sheet. The name of the sheet that was read is therefore
// added to the message when nothing in it fits and the workbook has others.
TEST(WorkbookCommands, TheFirstOfSeveralSheetsIsNamedWhenNothingInItFits)
{
    // The workbook is written three times. First "Cover" precedes "Sizes", and both table and
    // import name it. Then there is a single sheet that fits, and after synchronize nothing is
    // left to tell. Last, the sheet that openpyxl creates by itself, "Sheet", is empty and
    // precedes "Sizes", so its name is told again.
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.title = "Cover"; w.active.append(["Sizes of brackets"]); w.create_sheet("Sizes").append(["Width"]); w.save("sizes.xlsx")'
parameter Width = 1mm
table sizes.xlsx
  ! columns without a parameter of their name: "Sizes of brackets"; the first row of the sheet has to name parameters
  ! only the first sheet of the file is read, "Cover"
import sizes.xlsx
  ! The sheet needs at least two columns: names and values. In a text file, tabs separate them. Only the first sheet of the file is read, "Cover".
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Width"]); w.save("sizes.xlsx")'
  qareval: the column "Width" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
synchronize Design table.1
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.create_sheet("Sizes").append(["Width"]); w.save("sizes.xlsx")'
synchronize Design table.1
  ! the first cell of the sheet is empty, but its first row names the columns
  ! only the first sheet of the file is read, "Sheet"
)~");
}

// They could only become texts, and would stay texts.
TEST(WorkbookCommands, AnImportLeavesOutValuesWithoutResult)
{
    // Wall and Area have no result in column B. Gap has the value 5mm, but the formula text in its
    // third column has no result, so the whole row is left out rather than imported without its
    // formula. The message names only the first such cell, B2, and print shows the two rows that
    // remain.
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); [w.active.append(row) for row in (["Width", "20mm"], ["Wall", "=2*10"], ["Area", "=0&\"m2\"", "Width*Width"], ["Gap", "5mm", "=\"Width*\"&2"], ["Note", "steel"])]; w.save("new.xlsx")'
import new.xlsx
  ! The formula in cell B2 of sheet "Sheet" has no stored result. Open the workbook in a spreadsheet program and save it: that computes all formulas.
print
  Width = 20mm
  Note = steel
)~");
}

TEST(WorkbookCommands, ALockedCellKeepsItsRowOutUntilTheWorksheetIsUnprotected)
{
    // Both sessions below expect this same text for B4, the cell in which a new row would put
    // Load.
    const std::string refusal =
        "Cell B4 is locked, since the worksheet \"Sizes\" is protected. Unprotect the worksheet "
        "in a spreadsheet program.\n";
    // Column A can be written and column B can't. Write(2) is refused, and cmp prints nothing, so
    // the file has stayed the same byte for byte; sed cuts the folder out of the message, as it
    // differs between runs. Write(1) puts 9 into A4. Once the protection is off, the new row goes
    // to row 5, since row 4 is now in use: (9, None) comes before (5, '7kg').
    CheckSession((
                     R"~($ cp $saved/locked-column.xlsx sizes.xlsx
parameter Width = 5mm
parameter Load = 7kg
table sizes.xlsx
append Design table.1
  ! the sheet can't take the new row
  ! )~" + refusal + R"~(set Design table.1\Activity = false
action Write(column : #In Integer) = `Design table.1`.Sheet.SetCell(4, column, 9)
$ qareval --document box.qar allow 'run Write(2)' 2>&1 | sed 's,/.*/,,'; cmp $saved/locked-column.xlsx sizes.xlsx
  2: Write: Sheet not changed: The sheet can't be written: sizes.xlsx
  2: )~" + refusal + R"~(allow
run Write(1)
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.load_workbook("sizes.xlsx"); w.active.protection.disable(); w.save("sizes.xlsx")'
append Design table.1
$ /usr/bin/python3 -c 'import openpyxl; print(list(openpyxl.load_workbook("sizes.xlsx").active.values)[2:])'
  [(20, '3kg'), (9, None), (5, '7kg')]
)~")
                     .c_str());
    // This session starts from a fresh copy, since the one above has changed and unprotected its
    // file. Here the formula of Row reads the sheet while the row is refused, and the messages
    // have to be the same, with none added for the formula.
    CheckSession((
                     R"~($ cp $saved/locked-column.xlsx sizes.xlsx
parameter Width = 5mm
parameter Load = 7kg
parameter Row = 0
table sizes.xlsx
formula Row = `Design table.1`.Sheet.CloserSupConfig("Width", 15mm)
append Design table.1
  ! the sheet can't take the new row
  ! )~" + refusal)
                     .c_str());
}

// A wrong extension and a damaged file need different advice, so the message goes by the content
// of the file and not by its name.
TEST(WorkbookCommands, TellWhatAFileIsThatWasRenamedOrBroken)
{
    // An .xlsx file is a zip archive, which has its directory at the end. The first 3000 bytes
    // therefore look like a workbook at the start but can't be opened, and the message speaks of a
    // missing end.
    CheckSession(
        R"~($ cp $saved/short-sum-range.ods ods.xlsx; cp $saved/short-sum-range.xls xls.xlsx; head -c 3000 $saved/short-sum-range.xlsx >cut.xlsx
import ods.xlsx
  ! The sheet can't be read. The file is an .ods workbook. Open it in a spreadsheet program, and save it as .xlsx.
import xls.xlsx
  ! The sheet can't be read. The file is an .xls workbook. Open it in a spreadsheet program, and save it as .xlsx.
import cut.xlsx
  ! The sheet can't be read. The end of the workbook is missing. Copy or save it again.
table cut.xlsx
  ! "cut.xlsx" can't be used as a sheet
  ! The end of the workbook is missing. Copy or save it again.
)~");
}

// Whoever runs the tests may read all files, unless he gives that up.
TEST(WorkbookCommands, TellThatTheyHaveNoRightToReadAFile)
{
    // Root may read files whatever their mode says, so for root setpriv takes away the two
    // capabilities that allow it; for others $obeying is empty and adds nothing to the command.
    // The first file is locked itself, the second only by its folder. The line without a number
    // comes from opening the document, the numbered ones from the six commands. The final chmod
    // gives the rights back, so that the files can be used and removed again.
    CheckSession(R"~(parameter Width = 1mm
$ mkdir locked; cp $saved/short-sum-range.xlsx sizes.xlsx; cp sizes.xlsx locked
table locked/sizes.xlsx
  ! the first row of the sheet has an empty cell: the columns behind it aren't used
  ! columns without a parameter of their name: "Kind"
$ chmod 000 sizes.xlsx locked; test $(id -u) != 0 || obeying='setpriv --bounding-set=-dac_override,-dac_read_search'
$ printf 'Sub main\nQaros.CurrentDocument.Relations.CreateDesignTable "", "", False, "sizes.xlsx"\nEnd Sub\n' >make.vbs
$ $obeying qareval --document box.qar 'table sizes.xlsx' 'import sizes.xlsx' 'run make.vbs' 'table locked/sizes.xlsx' 'import locked/sizes.xlsx' 'synchronize Design table.1' 2>&1 | sed 's,"/.*/,",'; chmod 700 sizes.xlsx locked
  qareval: "Design table.1" has no right to read its file "sizes.xlsx"
  1: you have no right to read "sizes.xlsx"
  2: You have no right to read the file "sizes.xlsx".
  3: Error in the script make.vbs: Line 2: You have no right to read the file "sizes.xlsx".
  4: you have no right to read "locked/sizes.xlsx"
  5: You have no right to read the file "locked/sizes.xlsx".
  6: "Design table.1" has no right to read its file "sizes.xlsx"
)~");
}
