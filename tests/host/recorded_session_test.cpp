#include "Session.h"
#include "Shell.h"

#include <gtest/gtest.h>
#include <map>
#include <random>
#include <vector>

TEST(RecordedSession, IsAScriptThatDoesTheSameWithoutWhatWasUndone)
{
    CheckSession(R"~(record steps.vbs
parameter Width = 20mm
parameter Area: Area
parameter `My "name"\` = "a ""b"" ü"
set Width = 30mm
rename Width = My width
parameter Holes = 5
set Holes = 5
undo
undo
redo
set Width = 3
  ! there is no parameter "Width"
undo
$ cat steps.vbs
  Sub main
    Set Parameters = Qaros.CurrentDocument.Parameters
    Set Relations = Qaros.CurrentDocument.Relations
    Parameters.CreateDimension "Width", "Length", 0.02
    Parameters.CreateDimension "Area", "Area", 0
    Parameters.Item("Area").Value = Empty
    Parameters.CreateString "My ""name""\", "a """"b"""" ü"
    Parameters.Item("Width").Valuate "30mm"
  End Sub
)~");
}

TEST(RecordedSession, HasWhatAScriptDoesButNotWhatFollowsFromIt)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Height = 1mm
parameter Depth: Length
script Widen(p, by) = p = p + by : p.Comment = "1" & Chr(10) & "2"
formula Depth = 2*Width
reaction Width = Height = 3*Width
record steps.vbs
run Widen(Width, 0.01)
set Width = 30mm
print
  Width = 30mm
  Height = 90mm
  Depth = 60mm
$ cat steps.vbs
  Sub main
    Set Parameters = Qaros.CurrentDocument.Parameters
    Set Relations = Qaros.CurrentDocument.Relations
    Parameters.Item("Width").Value = 0.02
    Parameters.Item("Width").Comment = "1" & Chr(10) & _
      "2"
    Parameters.Item("Width").Valuate "30mm"
  End Sub
)~");
}

TEST(RecordedSession, BuildsAWholeDocumentAgain)
{
    CheckSession(
        R"~($ printf 'Width (mm)\tLoad\n10\t2kg\n20\t3kg\n' >sizes.txt; printf 'Depth\t5mm\nArea\t0m2\tHeight*Depth\n' >new.txt
record steps.vbs
parameter Width = 1mm
parameter Load = 7kg
parameter Height: Length
formula Height = Width/2
check Height > 8mm
set Check.1\warning = Too "flat"
set Check.1\Severity = Warning
parameter x: Real
parameter y: Real
law x, y = y = 2*x
parameter Total: Real
formula Total = Law.1.Evaluate(21)
modify Law.1 = y = 3*x
rename Formula.2 = All in all
rule if Load > 1kg { x = 4 }
set Rule.1\Activity = false
table sizes.txt
set Design table.1\Configuration = 2
set x = 5
import new.txt
rename Depth = My depth
set My depth = 7mm
undo
delete Check.1
undo
$ qareval --document other.qar 'run steps.vbs' relations print | sed 's|: /.*/|: |'
  Formula.1: Height = Width/2
  Check.1: Height > 8mm
  Law.1: y = 3*x
  All in all: Total = Law.1.Evaluate(21)
  Rule.1 (inactive): if Load > 1kg { x = 4 }
  Design table.1: sizes.txt
  Formula.2: Area = Height*`My depth`
  Width = 20mm
  Load = 3kg
  Height = 10mm
  x = 5
  y = 15
  Total = 42
  My depth = 5mm
  Area = 5e-05m2
  Check.1 = true
)~");
}

TEST(RecordedSession, FindsNamesakesAndWhatIsRemovedLater)
{
    CheckSession(
        R"~($ printf 'Sub main\nSet P = Qaros.CurrentDocument.Parameters\nP.CreateReal "a", 3\nSet R = Qaros.CurrentDocument.Relations\nSet c = R.CreateCheck("C", "", "a > 1")\nc.Severity = 2\nSet k = R.CreateCheck("K", "", "a > 2")\nR.CreateCheck "K", "", "a > 3"\nR.SubList(k, True).CreateCheck "Inner", "", "a > 4"\nR.Remove 1\nR.Remove 2\nEnd Sub' >make.vbs
record steps.vbs
run make.vbs
$ cat steps.vbs
  Sub main
    Set Parameters = Qaros.CurrentDocument.Parameters
    Set Relations = Qaros.CurrentDocument.Relations
    Parameters.CreateReal "a", 3
    Relations.CreateCheck "C", "", "a > 1"
    Relations.Item("C").Severity = 2
    Relations.CreateCheck "K", "", "a > 2"
    Relations.CreateCheck "K", "", "a > 3"
    Relations.SubList(Relations.Item("K"), True).CreateCheck "Inner", "", "a > 4"
    Relations.Remove "C"
    Relations.Remove 2
  End Sub
)~");
}

TEST(RecordedSession, TellsWhatScriptsCantDo)
{
    CheckSession(R"~(parameter a = 1
parameter b = 2.0
record steps.vbs
delete a
  ! "steps.vbs" leaves this out: scripts can't do it
undo
undo
  ! "steps.vbs" leaves this out: scripts can't do it
redo
set b = 3
action Add(x : #In Real) = b = b + x
  ! "steps.vbs" leaves this out: scripts can't do it
run Add(2)
  ! "steps.vbs" leaves this out: scripts can't do it
$ cat steps.vbs
  Sub main
    Set Parameters = Qaros.CurrentDocument.Parameters
    Set Relations = Qaros.CurrentDocument.Relations
    Parameters.Item("b").Valuate "3"
  End Sub
)~");
}

TEST(RecordedSession, OverwritesNeitherTheDocumentNorAFileThatCantBeWritten)
{
    CheckSession(R"~(record box.qar
  ! "box.qar" is the document
record ./steps.vbs
record more.vbs
  ! the session is recorded in "./steps.vbs" already
save steps.vbs
  ! "steps.vbs" gets the recorded script
)~");
    const Outcome outcome = RunCommand("mkdir steps.vbs; qareval --document box.qar 'record steps.vbs' save; ls");
    EXPECT_EQ(outcome.error, "qareval: \"steps.vbs\" can't be written: Is a directory\n");
    EXPECT_EQ(outcome.output, "box.qar\nsteps.vbs\n");
}

namespace
{
// Many of them are refused, which mustn't leave traces.
std::string RandomCommands(int seed)
{
    static const std::vector<std::string> commands = {
        "parameter # = %",
        "parameter # = %",
        "parameter #: Real",
        "parameter #: Real = 0.3",
        "set # = %",
        "set # = %",
        "rename # = #",
        "rename & = #",
        "formula # = 2*# + #",
        "formula # = #/3",
        "modify & = # + 1",
        "modify & = # > 1",
        "modify & = # = 1",
        "rule if # > 1 { # = # + 1 } else # = 7",
        "check # > #",
        "law #, # = # = 2*#",
        "set &\\Activity = ?",
        "set &\\warning = %",
        "delete &",
        "undo",
        "undo",
        "redo",
    };
    static const std::map<char, std::vector<std::string>> words = {
        {'#', {"A", "B", "`c 1`", "`D\"d`", "`e\\f`"}},
        {'%', {"3", "-2.5", "1e-7", "true", "\"a \"\"b\"\"\"", "ü=`é`", "0.1"}},
        {'&', {"Formula.1", "Formula.2", "Check.1", "Check.2", "Rule.1", "Law.1"}},
        {'?', {"true", "false"}},
    };
    std::mt19937 random(seed);
    const auto choose = [&](const std::vector<std::string>& from) {
        return from[std::uniform_int_distribution<std::size_t>(0, from.size() - 1)(random)];
    };
    std::string text = "parameter A: Real = 1\nparameter B: Real = 2\nparameter `c 1`: Real = 3\n";
    for (int i = 0; i < 40; ++i) {
        for (const char c : choose(commands)) {
            const auto choices = words.find(c);
            text += choices == words.end() ? std::string(1, c) : choose(choices->second);
        }
        text += "\n";
    }
    return text;
}
} // namespace

TEST(RecordedSession, ShowsTheSameInAnEmptyDocument)
{
    const int series = std::getenv("QAR_LONG_TESTS") ? 300 : 5;
    for (int seed = 1; seed <= series; ++seed) {
        const std::string commands = RandomCommands(seed);
        const Outcome outcome =
            RunCommand("qareval --document one.qar >one 2>/dev/null <<'END'\nrecord steps.vbs\n" + commands +
                       "relations\nprint\nEND\n"
                       "qareval --document two.qar 'run steps.vbs' relations print >two; diff one two");
        ASSERT_EQ(outcome.output, "") << "seed " << seed << "\n" << commands;
    }
}
