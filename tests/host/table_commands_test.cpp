#include "Session.h"

#include <gtest/gtest.h>

TEST(TableCommands, ARowOfTheFileSetsParametersAndTheFileIsFollowed)
{
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
parameter Area: Area
formula Area = Width*Width
$ printf 'Width (mm)\tLoad\tNote\n10\t2kg\tsmall\n20\t3kg\tbig\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
print
  Width = 20mm
  Load = 3kg
  Area = 0.0004m2
set Width = 5mm
  ! "Width" is read-only: "Design table.1" computes it
set Design table.1\Configuration = 3
  ! The parameter "Configuration" can't take the value 3.
$ printf 'Load\tWidth (mm)\n4kg\t11\n5kg\t21\n6kg\t31\n' >sizes.txt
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

TEST(TableCommands, PresentValuesBecomeARowOfATextOrAWorkbook)
{
    for (const char* file : {"sizes.txt", "sizes.xlsx"}) {
        const std::string make =
            file == std::string("sizes.txt")
                ? "printf 'Width (mm)\\tLoad\\n10\\t2kg\\n' >sizes.txt"
                : "/usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append([\"Width (mm)\", "
                  "\"Load\"]); w.active.append([10, \"2kg\"]); w.save(\"sizes.xlsx\")'";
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

TEST(TableCommands, ARangeInACellLeavesTheValueToTheUser)
{
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
$ printf 'Width (mm)\tLoad\n[10;50]<20>\t2kg\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
set Width = 30mm
set Width = 60mm
  ! The parameter "Width" can't take the value 60mm.
set Load = 3kg
  ! "Load" is read-only: "Design table.1" computes it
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

TEST(TableCommands, ARowThatIsChosenWhileTheFileCantBeReadIsAppliedLater)
{
    CheckSession(R"~(parameter Width = 1mm
$ printf 'Width\n10mm\n20mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
$ mv sizes.txt away; mkdir sizes.txt
set Design table.1\Configuration = 1
print
  Width = 20mm
$ rmdir sizes.txt; mv away sizes.txt
update
print
  Width = 10mm
)~");
}

TEST(TableCommands, FindTheFileWhereverTheyAreStarted)
{
    for (const std::string file : {"sizes.txt", "sizes.xlsx"}) {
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
    CheckSession(R"~(parameter Width = 1mm
check Width > 0mm
$ printf 'Width (mm)\tCheck.1\\Activity\n10\ttrue\n20\tfalse\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 2
print Check.1\Activity
  Check.1\Activity = false
)~");
}

TEST(TableCommands, TellWhatIsWrong)
{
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
  ! Design table.1: Column names: Several columns of the sheet have the same name. Give each its own.
table old.xls
  ! "old.xls" can't be used as a sheet
  ! The file is no workbook: save it as .xlsx in a spreadsheet program.
table sizes.txt
  ! "Width" isn't measured in the unit of this column
  ! "Load" can't take "heavy", its value in row 1
  ! "Double" is computed by "Formula.1"
modify Design table.1 = 3
  ! Design table.1 has no text
append Formula.1
  ! there is no design table "Formula.1"
table other.txt
  ! no column is named like a parameter: "a"
append Design table.2
  ! no column drives a parameter
table empty.txt
  ! the first row of the sheet is empty: it names the columns
$ mv sizes.txt away; qareval --document box.qar 2>&1 </dev/null | sed 's,"/.*/,",'; mkdir sizes.txt
  qareval: "Design table.1" misses its file "sizes.txt"; put it there or beside the document
synchronize Design table.1
  ! the sheet can't be read
)~");
}

TEST(TableCommands, TextsComeBackFromTheFileAsTheyWereAndNumbersStayNumbers)
{
    constexpr const char* texts[] = {"12E4",  "1.50", "3,5",  "400600000000000000000", "12", "=A1", "'q", "+1", "1-2",
                                     "1e400", "5 %",  "1e-05"};
    std::string append, choose, cells;
    for (int row = 1; const std::string text : texts) {
        append += "set Part = " + text + "\nappend Design table.1\n";
        choose +=
            "set Design table.1\\Configuration = " + std::to_string(row++) + "\nprint Part\n  Part = " + text + "\n";
        cells += "  " + text + " 12.5 1e-05\n";
    }
    const std::string parameters = "parameter Part: String\nparameter Width = 12.5mm\nparameter Load = 0.00001\n",
                      off = "set Design table.1\\Activity = false\n", on = "set Design table.1\\Activity = true\n";
    const std::string makeText = "$ printf 'Part\\tWidth (mm)\\tLoad\\n' >sizes.txt\ntable sizes.txt\n";
    CheckSession((parameters + makeText + off + append + on + choose).c_str());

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
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Part", "Load"]); w.active.append(["x", 1]); w.save("sizes.xlsx")'
parameter Part: String
table sizes.xlsx
set Design table.1\Activity = false
action Write() = let cells (DTSheetType) cells = `Design table.1`.Sheet cells.SetCell(2, 1, "12E4") cells.SetCell(2, 2, "none") cells.SetCell(2, 2, 0.5)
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
