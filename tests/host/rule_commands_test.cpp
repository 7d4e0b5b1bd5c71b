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
