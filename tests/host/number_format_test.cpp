#include "Session.h"

#include <gtest/gtest.h>
#include <string>

// Sheets that show a number otherwise than they store it.

TEST(NumberFormats, AUnitCountsForQuantitiesAndZerosCountForTexts)
{
    for (const char* program : {"calc", "gnumeric"}) {
        const std::string session = std::string("$ cp $saved/units-") + program + R"~(.xlsx sizes.xlsx
parameter Width = 1mm
parameter Load = 1kg
parameter Part = ""
parameter Factor = 0.5
parameter Gap = 1mm
parameter Offset = 1mm
parameter Height = 1mm
parameter Holes = 1
parameter Share = 0.5
table sizes.xlsx
  ! columns without a parameter of their name: "Depth"
set Design table.1\Configuration = 1
print
  Width = 105mm
  Load = 2kg
  Part = 00042
  Factor = 1.5
  Gap = 0.5mm
  Offset = 105mm
  Height = 105mm
  Holes = 8
  Share = 0.15
set Design table.1\Configuration = 2
print
  Width = 120mm
  Load = 3.5kg
  Part = 00007
  Factor = 2
  Gap = 120mm
  Offset = -105mm
  Height = 110mm
  Holes = 2
  Share = 0.2
)~";
        CheckSession(session.c_str());
    }
}

TEST(NumberFormats, ADateStaysADateWhateverStandsBetweenItsParts)
{
    CheckSession(
        R"~($ printf 'import openpyxl\nw = openpyxl.Workbook()\nfor row in (["Date", "When", "Load"], [45356, 45356.5, 1], [45357, 45357.25, 2]): w.active.append(row)\nfor row in (2, 3):\n  w.active.cell(row, 1).number_format = "mmmm d, yyyy"\n  w.active.cell(row, 2).number_format = "ddd, d mmm, h:mm"\nw.save("sizes.xlsx")\n' >make.py
$ /usr/bin/python3 make.py
parameter Date: String
parameter When: String
parameter Load = 0
table sizes.xlsx
set Design table.1\Configuration = 2
parameter Row = 0
formula Row = `Design table.1`.Sheet.LocateInColumn(1, "2024-03-05")
parameter Cell: String
formula Cell = `Design table.1`.Sheet.CellAsString(1, 2)
print
  Date = 2024-03-06
  When = 2024-03-06 06:00:00
  Load = 2
  Row = 1
  Cell = 2024-03-05 12:00:00
$ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Due", 45356]); w.active["B1"].number_format = "mmmm d, yyyy"; w.save("new.xlsx")'
import new.xlsx
print Due
  Due = 2024-03-05
)~");
}

TEST(NumberFormats, AUnitInTheCellsIsRefusedWhereTheNameOfTheColumnHasAnother)
{
    CheckSession(R"~($ cp $saved/units-calc.xlsx sizes.xlsx
parameter Depth = 1mm
table sizes.xlsx
  ! the column "Depth" isn't used: the parameter can't take "10.5 cm", its value in row 2; the name of the column has the unit already
  ! columns without a parameter of their name: "Width", "Load", "Part", "Factor", "Gap", "Offset", "Height", "Holes", "Share"
)~");
}

// Cells without an own format have that of their column.
TEST(NumberFormats, AUnitThatIsWrittenOtherwiseIsRefusedAsInATextAndNotTakenForNone)
{
    CheckSession(
        R"~($ /usr/bin/python3 -c 'import openpyxl; w = openpyxl.Workbook(); w.active.append(["Gap", "Section", "Count", "Load"]); w.active.append([12.5, 2, 3, 4]); [setattr(cell, "number_format", format) for cell, format in zip(w.active[2], ["0.0\" µm\"", "0\" cm²\"", "0\" µm\"", "0\" Mg\""])]; w.save("sizes.xlsx")'
parameter Gap = 1mm
parameter Section: Area
parameter Count = 1
parameter Load: Mass
table sizes.xlsx
  ! the column "Gap" isn't used: the parameter can't take "12.5 µm", its value in row 2; instead of "µm", write: micron
  ! the column "Section" isn't used: the parameter can't take "2 cm²", its value in row 2; instead of "cm²", write: cm2
  ! the column "Load" isn't used: the parameter can't take "4 Mg", its value in row 2; write: 4000kg
set Design table.1\Configuration = 1
print Count
  Count = 3
)~");
}

TEST(NumberFormats, OtherUnitsAreFollowedAndWhatIsWrittenReadsBackAsTheSameValue)
{
    CheckSession(
        R"~($ printf 'import openpyxl, sys\nw = openpyxl.Workbook()\nw.active.append(["Width", "Depth (mm)", "Height (cm)", "Part", "Factor"])\nw.active.append([1.5, "", 2.5, 42, 3])\nfor column, format in zip("ABCDE", sys.argv[1:]): w.active.column_dimensions[column].number_format = format\nw.save("sizes.xlsx")\n' >make.py
$ /usr/bin/python3 make.py '0.0" m"' '0.0" cm"' '0.0" cm"' 00000 '0.0" cm"'
parameter Width = 7mm
parameter Depth = 8mm
parameter Height = 9mm
parameter Part = "5"
parameter Factor = 11.5
table sizes.xlsx
append Design table.1
set Design table.1\Configuration = 1
print
  Width = 1500mm
  Depth = 8mm
  Height = 25mm
  Part = 00042
  Factor = 3
set Design table.1\Configuration = 2
print
  Width = 7mm
  Depth = 8mm
  Height = 9mm
  Part = 5
  Factor = 11.5
set Design table.1\Activity = false
action Write() = let s (DTSheetType) s = `Design table.1`.Sheet s.SetCell(2, 1, 12mm) s.SetCell(2, 2, 13mm) s.SetCell(2, 3, 14mm) s.SetCell(2, 4, "42") s.SetCell(2, 5, 15.5)
allow
run Write()
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
set Design table.1\Activity = true
set Design table.1\Configuration = 1
print
  Width = 12mm
  Depth = 13mm
  Height = 14mm
  Part = 42
  Factor = 15.5
$ /usr/bin/python3 make.py '0.0" cm"' 0 0 0000 0
  qareval: "Width" and 3 more have other values than were saved, since "sizes.xlsx" has changed
print
  Width = 15mm
  Depth = 13mm
  Height = 25mm
  Part = 0042
  Factor = 3
$ /usr/bin/python3 make.py 0 0 0 0 0
  qareval: "Width" and "Part" have other values than were saved, since "sizes.xlsx" has changed
print
  Width = 1.5mm
  Depth = 13mm
  Height = 25mm
  Part = 42
  Factor = 3
)~");
}

TEST(NumberFormats, AnImportGivesNewParametersTheUnitAndLeavesPlainNumbersPlain)
{
    CheckSession(
        R"~($ printf 'import openpyxl\nw = openpyxl.Workbook()\nfor name, value, format in [("Width", 10.5, "0.0\\" cm\\""), ("Gap", 3, "0\\" cm\\""), ("Count", 3, "0\\" cm\\""), ("Note", 5, "0\\" cm\\""), ("Name", 42, "00000"), ("Part", 42, "00000"), ("Price", 3, "0.0 \\"EUR\\"")]:\n    w.active.append([name, value])\n    w.active.cell(w.active.max_row, 2).number_format = format\nw.save("new.xlsx")\n' >make.py
$ /usr/bin/python3 make.py
parameter Gap = 1mm
parameter Count = 1
parameter Note = ""
parameter Name = ""
import new.xlsx
  ! "Part" is a number now, 42 from the text "00042"
  ! for a text, put quotes around it in the sheet, as in "00042", then write 'undo' and import again
print
  Gap = 30mm
  Count = 3
  Note = 5
  Name = 00042
  Width = 105mm
  Part = 42
  Price = 3
)~");
}

namespace
{
// make.py FILE ROWS FORMATS: the formats are those of the columns, below the first row.
constexpr const char* makeWorkbook =
    R"~($ printf 'import json, openpyxl, sys\nw = openpyxl.Workbook()\nfor row in json.loads(sys.argv[2]): w.active.append(row)\nfor row in w.active.iter_rows(min_row=2):\n    for cell, code in zip(row, sys.argv[3:]): cell.number_format = code\nw.save(sys.argv[1])\n' >make.py
)~";

void CheckWithWorkbooks(const std::string& session) { CheckSession((makeWorkbook + session).c_str()); }
} // namespace

TEST(NumberFormats, WordsThatAreNoUnitOfAQuantityAreToldUnlessTheNameOfTheColumnHasOne)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py sizes.xlsx '[["Width", "Mass", "Tank", "Pump", "Bore", "Depth (in)", "Count", "Note", "Stroke", "Limit", "Rough"], ["", 200, 40, 3, 25, 12.5, 3, 7, 2.5, 9, 9], [12.5, 210, 41, 4, 26, 13.5, 4, 8, 3.5, 9, 9]]' '0.0" inches"' '0" lbs"' '0" l"' 0 '0" h7"' '0.0" inches"' '0" pcs"' '0" lbs"' '# ?/?" in"' '0" mm max"' '0" cm (max)"'
parameter Width = 1mm
parameter Limit = 1mm
parameter Rough = 1mm
parameter Mass = 1kg
parameter Tank = 1m3
parameter Pump = 1m3
parameter Bore = 1mm
parameter Depth = 1mm
parameter Count = 1
parameter Note = ""
parameter Stroke = 1mm
table sizes.xlsx
  ! the column "Width" has no unit: "12.5 inches" is 12.5mm
  ! the column "Mass" has no unit: "200 lbs" is 200kg
  ! the column "Tank" has no unit: "40 l" is 40m3
  ! the column "Pump" has no unit: its numbers are in m3
  ! the column "Bore" has no unit: "25 h7" is 25mm
  ! the column "Rough" has no unit: "9 cm (max)" is 9mm
set Design table.1\Configuration = 2
print
  Width = 12.5mm
  Limit = 9mm
  Rough = 9mm
  Mass = 210kg
  Tank = 41m3
  Pump = 4m3
  Bore = 26mm
  Depth = 342.9mm
  Count = 4
  Note = 8
  Stroke = 88.9mm
)~");
}

TEST(NumberFormats, SuchWordsInANewColumnAreToldOnceItIsFollowed)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py sizes.xlsx '[["Width"], [12.5]]' '0.0" cm"'
parameter Width = 1mm
parameter Cap = 1mm
table sizes.xlsx
$ /usr/bin/python3 make.py sizes.xlsx '[["Width", "Cap"], [12.5, 13]]' '0.0" cm"' '0" inches"'
  qareval: the column "Cap" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
synchronize Design table.1
  ! the column "Cap" has no unit: "13 inches" is 13mm
)~");
}

TEST(NumberFormats, AnImportTellsOfSuchWordsToo)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py new.xlsx '[["// Name", "Value (cm)"], ["Width", 12.5], ["Count", 3], ["Tank", 40]]' General '0.0" inches"'
parameter Width = 1mm
parameter Count = 1
parameter Tank = 1m3
import new.xlsx
  ! "Width" is 12.5mm now, from "12.5 inches"
  ! "Tank" is 40m3 now, from "40 inches"
$ /usr/bin/python3 make.py new.xlsx '[["// Name", "Value (cm)"], ["Width", 12.5], ["Tank", 40], ["Gap", 3]]' General '0.0" cm"'
import new.xlsx
  ! "Tank" is 40m3 now, from "40 cm"
print
  Width = 125mm
  Count = 3
  Tank = 40m3
  Gap = 30mm
)~");
}

TEST(NumberFormats, ATimeTakesADurationAsItIsShownWhicheverUnitTheColumnHas)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py steps.xlsx '[["Heat", "Cool (min)", "Hold (h)", "Part", "Text", "Wait (min)", "Days"], [0.0104166666666667, 0.0106481481481481, 1.25, 0.25, 0.25, 15, 1.25], [0.0208333333333333, 0.0208333333333333, 1.5, 0.5, 0.5, 30, 1.5]]' '[h]:mm' '[h]:mm;@' '[hh]:mm:ss' '[h]:mm' '[mm]:ss' 0 '[h]:mm'
parameter Heat = 1s
parameter Cool = 1s
parameter Hold = 1s
parameter Part = 1.5
parameter Text = ""
parameter Wait = 1s
table steps.xlsx
  ! columns without a parameter of their name: "Days"
set Design table.1\Configuration = 1
print
  Heat = 900s
  Cool = 920s
  Hold = 108000s
  Part = 0.25
  Text = 0.25
  Wait = 900s
append Design table.1
set Design table.1\Activity = false
action Write() = let s (DTSheetType) s = `Design table.1`.Sheet s.SetCell(3, 1, 40min) s.SetCell(3, 2, 50s) s.SetCell(3, 3, 2h) s.SetCell(3, 4, 0.75) s.SetCell(3, 6, 45min)
action Keep() = let s (DTSheetType) s = `Design table.1`.Sheet s.CopyMode = 1
allow
run Write()
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
run Keep()
$ /usr/bin/python3 -c 'import openpyxl; print([cell.number_format for cell in openpyxl.load_workbook("steps.xlsx").active[3]])' | grep -qF "'[h]:mm', '[h]:mm;@', '[hh]:mm:ss', '[h]:mm'" || rm box.qar
set Design table.1\Activity = true
set Design table.1\Configuration = 2
print
  Heat = 2400s
  Cool = 50s
  Hold = 7200s
  Part = 0.75
  Text = 0.5
  Wait = 2700s
set Design table.1\Configuration = 3
print
  Heat = 900s
  Cool = 920s
  Hold = 108000s
  Part = 0.25
  Text = 0.25
  Wait = 900s
parameter Found: Integer
formula Found = `Design table.1`.Sheet.LocateInColumn(2, 50s)
parameter Next: Integer
formula Next = `Design table.1`.Sheet.CloserSupConfig("Heat", 16min)
parameter Longest: Time
formula Longest = `Design table.1`.Sheet.MaxInColumn(3)
parameter Most = 0.5
formula Most = `Design table.1`.Sheet.MaxInColumn(7)
parameter First = ""
formula First = `Design table.1`.Sheet.CellAsString(1, 1)
changes
  Found = 2
  Next = 2
  Longest = 108000s
  Most = 1.5
  First = 900s
)~");
}

// Calc shows 0:15 and 21600.
TEST(NumberFormats, ADurationMayBeWrittenInCapitals)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py steps.xlsx '[["Heat", "Cool"], [0.0104166666666667, 0.25]]' '[H]:MM' '[SS]'
parameter Heat = 1s
parameter Cool = 1s
table steps.xlsx
set Design table.1\Configuration = 1
print
  Heat = 900s
  Cool = 21600s
)~");
}

TEST(NumberFormats, ATimeOfDayIsRefusedWithTheFormatOfDurations)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py steps.xlsx '[["Heat"], [0.0104166666666667]]' 'h:mm'; printf 'Heat\t0:15\n' >new.txt
parameter Heat = 1s
table steps.xlsx
  ! the column "Heat" isn't used: the parameter can't take "00:15:00", its value in row 2; write: 15min, or give the cells of a workbook the format [h]:mm
import new.txt
  ! "Heat" can't take "0:15", its value in row 1; write: 15min for hours and minutes, 15s for minutes and seconds
$ /usr/bin/python3 make.py steps.xlsx '[["Heat"], [0.0104166666666667]]' '[h]:mm'; printf 'Heat\t0:15:30\n' >new.txt
  qareval: the column "Heat" of "Design table.1" isn't used; to use it, write 'synchronize Design table.1'
import new.txt
  ! "Heat" can't take "0:15:30", its value in row 1; write: 15.5min, or give the cells of a workbook the format [h]:mm
synchronize Design table.1
set Design table.1\Configuration = 1
print
  Heat = 900s
)~");
}

TEST(NumberFormats, AShareCountsAsItIsShownWhetherTheNameOfTheColumnHasAPercentSignOrNot)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py sizes.xlsx '[["Loss (%)", "Gain", "Rest (%)", "Part", "Note", "Free (%)"], [0.07, 0.5, 20, 0.125, 0.5, 0.7]]' '0%' '0.0%' 0 '0%' '0%' '0%'
parameter Loss = 1%
parameter Gain = 1%
parameter Rest = 1%
parameter Part = 0.5
parameter Note = ""
table sizes.xlsx
  ! columns without a parameter of their name: "Free"
set Design table.1\Configuration = 1
print
  Loss = 0.07
  Gain = 0.5
  Rest = 0.2
  Part = 0.125
  Note = 0.5
set Design table.1\Activity = false
action Write() = let s (DTSheetType) s = `Design table.1`.Sheet s.SetCell(2, 1, 30%) s.SetCell(2, 2, 40%)
allow
run Write()
  ! Changed sheet: The sheet of the design table "Design table.1" has changed. The table follows it.
set Design table.1\Activity = true
print
  Loss = 0.3
  Gain = 0.4
  Rest = 0.2
  Part = 0.125
  Note = 0.5
parameter Most = 0.5
parameter Free = 0.5
formula Most = `Design table.1`.Sheet.MaxInColumn(1)
formula Free = `Design table.1`.Sheet.MaxInColumn(6)
print Most
  Most = 0.3
print Free
  Free = 0.007
)~");
}

TEST(NumberFormats, AnImportReadsDurationsAsTimesForThoseOnly)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py new.xlsx '[["// Name", "Value (min)"], ["Heat", 0.0104166666666667], ["Share", 0.25], ["Cool", 1.25]]' General '[h]:mm'
parameter Heat = 1s
parameter Share = 1.5
import new.xlsx
print
  Heat = 900s
  Share = 0.25
  Cool = 1.25
)~");
}

// Calc shows 12.5 kN, 12.5 m, 12.5k, 1.5 kg, 12.5 and 1.5 kg.
TEST(NumberFormats, ANumberInThousandsStaysAsStoredAndIsToldWhereItsCellShowsAnotherQuantity)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py sizes.xlsx '[["Load", "Gap", "Width", "Mass", "Force (kN)", "Weight (g)", "Count"], [12500, 12500, 12500, 1500, 12500, 1500, 12500], [800, 800, 800, 800, 800, 800, 800]]' '0.0," kN"' '0.0," m"' '0.0,"k"' '[>=1000]0.0," kg";0" g"' '0.0,' '[>=1000]0.0," kg";0" g"' '0.0," T"'
parameter Load: Force
parameter Gap: Length
parameter Width: Length
parameter Mass: Mass
parameter Force: Force
parameter Weight: Mass
parameter Count = 1
table sizes.xlsx
  ! the column "Mass" has no unit: "1.5 kg" is 1500kg
  ! the column "Force" is in kN: "12.5" is 12500kN
set Design table.1\Configuration = 1
print
  Load = 12500N
  Gap = 12500mm
  Width = 12500mm
  Mass = 1500kg
  Force = 12500000N
  Weight = 1.5kg
  Count = 12500
append Design table.1
set Design table.1\Configuration = 3
print Load
  Load = 12500N
)~");
}

TEST(NumberFormats, AUnitInOtherLettersIsToldWhenItsColumnIsFollowedAndAtEachWish)
{
    CheckWithWorkbooks(
        R"~($ /usr/bin/python3 make.py sizes.xlsx '[["Width", "Gap", "Bore", "Slot", "Price", "Shaft (mm)", "Pin (mm)"], [12.5, 3, 4, 5, 6, 7, 8]]' '0.0" см"' '0" 厘米"' '0″' "0\"''\"" '0" €"' '0" h7"' '0" m max"'
parameter Width = 1mm
parameter Gap = 1mm
parameter Bore = 1mm
parameter Slot = 1mm
parameter Price = 1mm
parameter Shaft = 1mm
parameter Pin = 1mm
table sizes.xlsx
  ! the column "Width" has no unit: "12.5 см" is 12.5mm
  ! the column "Gap" has no unit: "3 厘米" is 3mm
  ! the column "Bore" has no unit: "4″" is 4mm
  ! the column "Slot" has no unit: "5''" is 5mm
  ! the column "Pin" is in mm: "8 m max" is 8mm
$ /usr/bin/python3 make.py sizes.xlsx '[["Width", "Gap", "Bore", "Slot", "Price", "Shaft (mm)", "Pin (mm)"], [12.5, 3, 4, 5, 6, 7, 8]]' '0.0" Zoll"'
synchronize Design table.1
  ! the column "Width" has no unit: "12.5 Zoll" is 12.5mm
)~");
}

// "0 inch" becomes "0 in" in the sheet, as the message says.
TEST(NumberFormats, AnImportTellsTheMeantUnitOfANewPlainNumber)
{
    CheckSession(
        R"~($ printf 'import openpyxl, sys\nw = openpyxl.Workbook()\nfor name, value, format in zip(["Angle", "Area", "Heat", "Width", "Stress", "Load", "Count", "Price"], [30, 5, 20, 2, 210, 12500, 12500, 3], sys.argv[1:]):\n    w.active.append([name, value])\n    w.active.cell(w.active.max_row, 2).number_format = format\nw.save("new.xlsx")\n' >make.py
$ /usr/bin/python3 make.py '0"°"' '0" mm²"' '0" °C"' '0" inch"' '0" N/mm²"' '0.0," kN"' '0.0,"K"' '0 "EUR"'
import new.xlsx
  ! "Angle" is a plain number now, 30 from "30°"; instead of "°", write: deg
  ! "Area" is a plain number now, 5 from "5 mm²"; instead of "mm²", write: mm2
  ! "Heat" is a plain number now, 20 from "20 °C"; instead of "°C", write: degC
  ! "Width" is a plain number now, 2 from "2 inch"; instead of "inch", write: in
  ! "Stress" is a plain number now, 210 from "210 N/mm²"; instead of "N/mm²", write: N_mm2
  ! "Load" is a plain number now, 12500 from "12.5 kN"
  ! for a quantity, mend the cell, then write 'undo' and import again
undo
$ /usr/bin/python3 make.py '0" deg"' '0" mm2"' '0" degC"' '0" in"' '0" N_mm2"' '0" N"' '0.0,"K"' '0 "EUR"'
import new.xlsx
print
  Angle = 30deg
  Area = 5e-06m2
  Heat = 293.15K
  Width = 50.8mm
  Stress = 210000000Pa
  Load = 12500N
  Count = 12500
  Price = 3
)~");
}
