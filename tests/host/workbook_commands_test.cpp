#include "Session.h"

#include <gtest/gtest.h>

// Workbooks as users have them: saved by all kinds of programs, renamed, locked or broken.

TEST(WorkbookCommands, AResultIsDroppedWithACellThatItsFormulaReachesWithoutNamingIt)
{
    CheckSession(R"~($ cp $saved/short_sum_range.xlsx sizes.xlsx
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
