#include "Session.h"

#include <gtest/gtest.h>

// What reads a sheet waits for the next update.

TEST(OutOfDate, IsToldOnceAndWhenTheDocumentIsSavedOrOpened)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Rows = 0
parameter Twice = 0
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
rule Rows = `Design table.1`.Sheet.RowsNb
append Design table.1
  ! "Rows" is out of date; to compute it, write 'update'
formula Twice = 2*Rows
  ! "Twice" is out of date; to compute it, write 'update'
append Design table.1
check Twice < 7
  ! "Check.1" is out of date; to compute it, write 'update'
reopen
  7: "Rows" and 2 more are out of date; to compute them, write 'update'
  qareval: "Rows" and 2 more are out of date; to compute them, write 'update'
print
  Width = 10mm
  Rows = 3
  Twice = 6
  Check.1 = true
update
save
print
  Width = 10mm
  Rows = 5
  Twice = 10
  Check.1 = false
)~");
}

TEST(OutOfDate, IsWhatAnUndoneUpdateComputedAndWhatFilesStillHold)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Rows = 0
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
rule Rows = `Design table.1`.Sheet.RowsNb
append Design table.1
  ! "Rows" is out of date; to compute it, write 'update'
update
undo
  ! "Rows" is out of date; to compute it, write 'update'
undo
  ! the row stays in the file of the sheet
save
  ! "Rows" is out of date; to compute it, write 'update'
update
print Rows
  Rows = 4
)~");
}

// An update doesn't help there.
TEST(OutOfDate, IsNothingThatIsSwitchedOffOrHasFailed)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Rest = 0.0
parameter Twice = 0.0
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
rule Rest = 1/(`Design table.1`.Sheet.RowsNb - 4)
formula Twice = 2*Rest
append Design table.1
  ! "Rest" and "Twice" are out of date; to compute them, write 'update'
update
  ! Line 1: The rule "Rule.1" failed. Division by zero.
save
reopen
delete Formula.1
append Design table.1
  ! "Rest" is out of date; to compute it, write 'update'
set Rule.1\Activity = false
save
set Rule.1\Activity = true
print Rest
  Rest = 1
)~");
}
