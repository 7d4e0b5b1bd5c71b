#include "QarZebEngine.h"
#include "ReceivedFolder.h"
#include "Session.h"

#include <gtest/gtest.h>

TEST(RuleCommands, ARuleFollowsAListThatItWritesOnlySometimes)
{
    CheckSession(R"~(parameter a = -1.0
parameter p = 2.0
parameter Masses: List
parameter Others: List
parameter Total: Real
parameter Rest: Real
set Masses = List(p, 1.0)
set Others = List(p)
rule if a > 0 { Masses = List(a) } else { Total = Masses.Sum() }
rule if a > 0 { Others = List(a) }  Rest = Others.Sum()
set p = 5.0
print Total
  Total = 6
print Rest
  Rest = 5
undo
print Total
  Total = 3
print Rest
  Rest = 2
redo
reopen
set p = 7.0
print Total
  Total = 8
print Rest
  Rest = 7
set a = 3.0
print Total
  Total = 8
print Rest
  Rest = 3
)~");
}

TEST(RuleCommands, ARuleDoesNotReadWhatItsOtherBranchComputed)
{
    CheckSession(R"~(parameter a = 1.0
parameter b = 2.0
parameter c: Real
rule if a > 0 { b = a } else { c = b }
  ! "Rule.1" can't be active: it depends on its own result. A rule can read what it has set before, as in: a = 0
modify Rule.1 = if a > 0 { b = a }  c = b
print c
  c = 1
)~");
}

TEST(RuleCommands, ItemsWithoutNumbersComputeNoValue)
{
    CheckSession(R"~(parameter Least = 1.0
parameter Width = 5mm
parameter L: List
parameter None: List
set L = List("a", true)
rule L.Compute("min", "", "", Least)
  ! Line 1: The rule "Rule.1" failed. In the minimum of Compute: item 1 isn't of the type Real.
  ! Line 1: The rule "Rule.1" failed. In the minimum of Compute: item 2 isn't of the type Real.
print Least
  Least = <unset>
reopen
print Least
  Least = <unset>
set L = List("a", 3, 2)
  ! Line 1: The rule "Rule.1" failed. In the minimum of Compute: item 1 isn't of the type Real.
print Least
  Least = 2
modify Rule.1 = L.Compute("max", "List", "x.Sum()", Least)
  ! Line 1: The rule "Rule.1" failed. In the maximum of Compute: item 1 isn't of the type List.
  ! Line 1: The rule "Rule.1" failed. In the maximum of Compute: item 2 isn't of the type List.
  ! Line 1: The rule "Rule.1" failed. In the maximum of Compute: item 3 isn't of the type List.
print Least
  Least = <unset>
modify Rule.1 = List(0, 0.0).Compute("+", "", "1/x", Least)
  ! Line 1: The rule "Rule.1" failed. Division by zero.
print Least
  Least = <unset>
set L = List(1)
modify Rule.1 = None.Compute("min", "", "", Least)
  ! Line 1: The rule "Rule.1" failed. The list is empty.
print Least
  Least = 0
rule List(3kg).Compute("+", "Mass", "x", Width)
  ! Line 1: The rule "Rule.2" failed. The units don't fit: Mass and Length.
print Width
  Width = <unset>
)~");
}

// Former versions didn't know that the rule reads its own result.
TEST(RuleCommands, ARuleThatIsRefusedNowGoesOnInAnOldDocument)
{
    QarZebEngine::Init(NULL_var);
    const ReceivedFolder folder;
    folder.Make("old.qar", "parameter a = 1.0\nparameter b = 2.0\nparameter c: Real\n"
                           "rule if a > 0 b = a c = b");
    folder.Replace("old.qar", " #3_ = #2_", " else #3_ = #2_");
    constexpr int asksBeforeScripts = 3;
    EXPECT_EQ(folder.Open("old.qar", "set a = 4.0\nset a = -1.0\nrelations\nprint", {asksBeforeScripts}),
              "Rule.1: if a > 0 b = a else c = b\na = -1\nb = 4\nc = 4\n");
    QarZebEngine::End();
}
