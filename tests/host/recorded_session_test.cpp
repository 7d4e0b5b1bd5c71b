/*
 * Tests the script that "record" writes: it holds what commands and scripts did to the document,
 * but neither undone steps nor values that follow from formulas and reactions, and running it has
 * to build the same document again. Some tests compare its text, others run it in a second
 * document. RecordedCommands does the latter at random: its constructor saves a starting document
 * and begins to record, Step runs a random command, and Fault replays the script on a copy of the
 * start and compares what both documents show.
 */
#include "DirectSession.h"
#include "QarIExecLogEnv.h"
#include "RandomSeries.h"
#include "Session.h"
#include "Shell.h"
#include "TestFolder.h"

#include <fstream>
#include <map>
#include <random>
#include <regex>
#include <sstream>
#include <vector>

TEST(RecordedSession, IsAScriptThatDoesTheSameWithoutWhatWasUndone)
{
    // "set Holes = 5" changes nothing and makes no step, so the two undos take back Holes and the
    // renaming. The redo renames again, which is why Width is unknown, and the last undo returns
    // the name; none of this reaches the script. It writes 20mm as 0.02, gives Area without a
    // value Empty, and puts underscores for characters that a variable can't have.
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
    Set Width = Parameters.CreateDimension("Width", "Length", 0.02)
    Set Area = Parameters.CreateDimension("Area", "Area", 0)
    Area.Value = Empty
    Set My__name__ = Parameters.CreateString("My ""name""\", "a """"b"""" ü")
    Width.Valuate "30mm"
  End Sub
)~");
}

TEST(RecordedSession, HasWhatAScriptDoesButNotWhatFollowsFromIt)
{
    // Widen adds 0.01 to 10mm, and the script records the result 0.02 instead of the call. Depth
    // and Height are left out, because the formula and the reaction compute them again in a
    // replay. Width was there before the recording, so it is looked up by name rather than kept in
    // a variable.
    CheckSession(R"~(parameter Width = 10mm
parameter Height = 1mm
parameter Depth: Length
script Widen(p, by) = p = p + by : p.Comment = "1" & Chr(10) & "2" & Chr(27) & "3"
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
      "2" & Chr(27) & "3"
    Parameters.Item("Width").Valuate "30mm"
  End Sub
)~");
}

TEST(RecordedSession, BuildsAWholeDocumentAgain)
{
    // The replay starts without any of these objects, so the values printed prove the order of the
    // steps too. Row 2 gives Width 20mm, hence Height 10mm and Area 10mm*5mm = 5e-05m2; the
    // modified law gives 3*21 = 63. The imported formula becomes Formula.2, since renaming the
    // second one has freed that name. The sed command cuts the folder from the path of the sheet.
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
  Total = 63
  My depth = 5mm
  Area = 5e-05m2
  Check.1 = true
)~");
}

TEST(RecordedSession, FindsNamesakesAndWhatIsRemovedLater)
{
    // Positions shift: once C is removed, the 2 in "Remove 2" means the second K. The recorded
    // script therefore names variables instead of positions, and the second K gets K_2, as the two
    // have the same name.
    CheckSession(
        R"~($ printf 'Sub main\nSet P = Qaros.CurrentDocument.Parameters\nP.CreateReal "a", 3\nSet R = Qaros.CurrentDocument.Relations\nSet c = R.CreateCheck("C", "", "a > 1")\nc.Severity = 2\nSet k = R.CreateCheck("K", "", "a > 2")\nR.CreateCheck "K", "", "a > 3"\nR.SubList(k, True).CreateCheck "Inner", "", "a > 4"\nR.Remove 1\nR.Remove 2\nEnd Sub' >make.vbs
record steps.vbs
run make.vbs
  ! There is another "K" already, and texts may mean either one: rename one of them.
$ cat steps.vbs
  Sub main
    Set Parameters = Qaros.CurrentDocument.Parameters
    Set Relations = Qaros.CurrentDocument.Relations
    Set a = Parameters.CreateReal("a", 3)
    Set C = Relations.CreateCheck("C", "", "a > 1")
    C.Severity = 2
    Set K = Relations.CreateCheck("K", "", "a > 2")
    Set K_2 = Relations.CreateCheck("K", "", "a > 3")
    Set Inner = Relations.SubList(K, True).CreateCheck("Inner", "", "a > 4")
    Relations.Remove C
    Relations.Remove K_2
  End Sub
)~");
}

// The script keeps what it makes: by the names it would find what the other document has already.
TEST(RecordedSession, ChangesNothingThatAnotherDocumentCallsAlike)
{
    // The other document has its own Check.1, Formula.1 and Rule.1 before the script runs, and
    // they must come out unchanged. The redone steps appear once in the script, where the creation
    // stood. Wend ends a loop in the script language, so its variable is called Item_Wend.
    CheckSession(R"~(parameter Width = 10mm
parameter Height: Length
parameter Depth: Length
$ cp box.qar other.qar
record steps.vbs
check Width > 5mm
set Check.1\warning = Too flat
undo
undo
redo
redo
set Check.1\Activity = false
formula Height = 2*Width
modify Formula.1 = 3*Width
rename Formula.1 = Flat
rule if Width > 1m { Message("wide") }
delete Rule.1
parameter Wend = 3
set Wend = 4
$ qareval --document other.qar 'check Width > 6mm' 'formula Depth = 7mm' 'rule if Width > 2m { Message("large") }' 'run steps.vbs' relations print 2>&1
  4: There is another "Check.1" already, and texts may mean either one: rename one of them.
  4: There is another "Formula.1" already, and texts may mean either one: rename one of them.
  4: There is another "Rule.1" already, and texts may mean either one: rename one of them.
  Check.1: Width > 6mm
  Formula.1: Depth = 7mm
  Rule.1: if Width > 2m { Message("large") }
  Check.1 (inactive): Width > 5mm
  Flat: Height = 3*Width
  Width = 10mm
  Height = 30mm
  Depth = 7mm
  Wend = 4
  Check.1 = true
  Check.1 = inactive
$ cat steps.vbs
  Sub main
    Set Parameters = Qaros.CurrentDocument.Parameters
    Set Relations = Qaros.CurrentDocument.Relations
    Set Check_1 = Relations.CreateCheck("Check.1", "", "Width > 5mm")
    Check_1.GetItem("warning").Valuate "Too flat"
    Check_1.GetItem("Activity").Valuate "false"
    Set Formula_1 = Relations.CreateFormula("Formula.1", "", Parameters.Item("Height"), "2*Width")
    Formula_1.Modify "3*Width"
    Formula_1.Rename "Flat"
    Set Rule_1 = Relations.CreateProgram("Rule.1", "", "if Width > 1m { Message(""wide"") }")
    Relations.Remove Rule_1
    Set Item_Wend = Parameters.CreateInteger("Wend", 3)
    Item_Wend.Valuate "4"
  End Sub
)~");
}

// Words of the script language are names like others there, or get another one.
TEST(RecordedSession, RunsWhateverItsParametersAreCalled)
{
    // This text becomes the format of printf inside single quotes, so the names mustn't contain a
    // percent sign, a backslash or a single quote.
    std::string commands = "record steps.vbs\n", values;
    for (const std::string name :
         {"Array", "Attribute", "Case",   "Const",  "Err",    "Erase",  "Error", "Exit",   "GoTo",
          "Left",  "Log",       "MsgBox", "On",     "Open",   "Option", "Pi",    "Public", "Parameters",
          "Rem",   "Resume",    "Val",    "vbCrLf", "Select", "ReDim",  "With",  "Type",   "Qaros"}) {
        // The second command makes the script use the variable again after creating it, so a name
        // that works just once would fail.
        commands += "parameter " + name + " = 20mm\nset " + name + " = 30mm\n";
        values += name + " = 30mm\n";
    }
    // The first qareval should print nothing, so that the output of both is exactly what the
    // second prints.
    const Outcome run = RunCommand("printf '" + commands + "' | qareval --document made.qar && " +
                                   "qareval --document other.qar 'run steps.vbs' print");
    EXPECT_EQ(run.error + run.output, values);
}

TEST(RecordedSession, MeansTheFirstOfTwoNamesakesAfterUndoToo)
{
    // Undo must put the deleted formula back before the check of the same name. Otherwise the name
    // would now mean the check, and that would be switched off instead.
    CheckSession(
        R"~($ printf 'Sub main\nQaros.CurrentDocument.Relations.CreateCheck "Formula.1", "", "a > 1"\nEnd Sub' >make.vbs
parameter a = 1
parameter b = 1
formula b = 2*a
run make.vbs
  ! There is another "Formula.1" already, and texts may mean either one: rename one of them.
delete Formula.1
undo
set Formula.1\Activity = false
relations
  Formula.1 (inactive): b = 2*a
  Formula.1: a > 1
)~");
}

TEST(RecordedSession, TellsWhatScriptsCantDo)
{
    // The second undo takes back the making of b, which happened before the recording, so the
    // script would have to delete a parameter and can't. The redo brings b back, and the script
    // needs nothing for either. What Add does to b is missing as well, since the script can't make
    // the action.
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
    // The last command spells the path without "./" and is refused all the same, so the file
    // counts and not the spelling.
    CheckSession(R"~(record box.qar
  ! "box.qar" is the document
record ./steps.vbs
record more.vbs
  ! the session is recorded in "./steps.vbs" already
save steps.vbs
  ! "steps.vbs" gets the recorded script
)~");
    // A folder of that name can't be opened for writing, whoever runs the test.
    const Outcome outcome = RunCommand("mkdir steps.vbs; qareval --document box.qar 'record steps.vbs' save; ls");
    EXPECT_EQ(outcome.error, "1: \"steps.vbs\" can't be written; record in another file\n");
    EXPECT_EQ(outcome.output, "box.qar\nsteps.vbs\n");
    // Mode 200 lets the file be written but not read, and the text in it has to survive the
    // refusal. Root reads files regardless of their mode, so for root setpriv takes away the two
    // capabilities that allow this. The mode is set back to 600 so that cat can show the text.
    const char* unreadable =
        "test $(id -u) != 0 || obeying='setpriv --bounding-set=-dac_override,-dac_read_search'; echo text >notes; "
        "chmod 200 notes; $obeying qareval --document box.qar 'record notes'; chmod 600 notes; "
        "cat notes";
    const Outcome kept = RunCommand(unreadable);
    EXPECT_EQ(kept.error, "1: \"notes\" can't be read; record in another file\n");
    EXPECT_EQ(kept.output, "text\n");
    // With a limit of 0 no file can grow, so opening succeeds and writing fails. The parentheses
    // keep the limit to this subshell, and the pipe to cat isn't subject to it, so the message
    // gets through.
    const char* fullDisk = "(ulimit -f 0; qareval --document box.qar 'record steps.vbs') 2>&1 | cat";
    EXPECT_EQ(RunCommand(fullDisk).output, "qareval: \"steps.vbs\" can't be written: File too large\n");
}

namespace
{
// What scripts can't make.
constexpr const char* start[] = {
    "parameter P: Real = 1",
    "parameter Q: Real = 2",
    "parameter R: Real = 2",
    "parameter S: Real = 2",
    "parameter N: List",
    "reaction P = Q = Q + P",
    "symmetric R = 2*Q + 1",
    "constraint P <= 5",
    "action Double(by : #In Real) = P = P*by",
    "script Change(p) = p = p + 1 : p.Comment = \"changed\"",
    "rule N = List(P, R)",
};

// Records random commands and lines of scripts, and compares the document with an empty one in which the recorded
// script has run. Many commands are refused, which mustn't leave traces.
class RecordedCommands
{
  public:
    // The order matters: the start is saved and copied before "record", so start_ holds exactly
    // what the script builds on, and the parameters made afterwards are part of the script. Odd
    // seeds add what scripts can't make; with even ones, commands that need such things, like "run
    // Change(#)", are refused, unless something made since has that name.
    explicit RecordedCommands(unsigned seed)
    {
        std::filesystem::create_directory(replayed_);
        MakeSheet(folder_.folder);
        std::ofstream(folder_.folder / "new.txt") << "A\t4\nNew\t2.5\nTwice\t0.0\tA*2\n";
        if (seed % 2)
            for (const char* command : start) Do(command);
        Do("save");
        std::filesystem::copy(folder_.folder / "box.qar", start_);
        Do("record " + script_);
        for (const char* name : {"A", "B", "`c 1`", "`D\"d`", "`e\\f`"})
            Do("parameter " + std::string(name) + ": Real = 1");
        Do("parameter W = 20mm");
        for (const char* name : {"L", "M"}) Do("parameter " + std::string(name) + ": List");
    }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }

    // Gives an empty string when the replay shows the same, else a description of the difference.
    // A command that the script can't repeat is undone before comparing, as the two documents
    // would rightly differ.
    std::string Step()
    {
        Do(AnyCommand());
        // Rules that start each other end with what depends on who began.
        for (const char* left : {"scripts can't do it", "depends on itself"})
            if (session_.Complaints().find(left) != std::string::npos) return Do("undo"), Fault();
        return Fault();
    }
    const std::string& Steps() const { return steps_; }

  private:
    // Lines that begin with "Relations." or "Parameters." belong to the script language, so they
    // run as the body of a small script; the others are commands of the session. steps_ keeps both
    // as they were chosen, also those that are refused.
    void Do(const std::string& command)
    {
        steps_ += command + "\n";
        if (!command.starts_with("Relations.") && !command.starts_with("Parameters.")) {
            session_.Run(command);
            return;
        }
        // The stream is a temporary that closes at the end of this statement, so the file is
        // complete before it is run.
        std::ofstream(folder_.folder / "line.vbs") << "Sub main\nSet Parameters = Qaros.CurrentDocument.Parameters\n"
                                                      "Set Relations = Qaros.CurrentDocument.Relations\n" +
                                                          command + "\nEnd Sub\n";
        session_.Run("run " + folder_.folder.string() + "/line.vbs");
    }

    std::string AnyCommand()
    {
        // A command that stands here several times is chosen more often, such as undo with three
        // entries. The characters #, @, !, ?, %, & and $ are places that get filled below, so a
        // command can't use them for themselves.
        static const std::vector<std::string> commands = {
            "parameter # = %",
            "parameter #: Real",
            "parameter @: List",
            "set # = %",
            "set # = %",
            "set @ = List(#, %, List(@, #))",
            "set @ = @",
            "set W = %",
            "set W = 1.5cm",
            "formula W = 2*W",
            "formula W = #*1mm",
            "formula # = W/1mm",
            "modify & = W/2",
            "check W > 1cm",
            "rule @.Append(W)",
            "rename # = #",
            "rename @ = @",
            "rename & = #",
            "formula # = 2*# + #",
            "formula # = #/3",
            "formula # = @.Size()",
            "formula # = Law.1.Evaluate(#)",
            "formula @ = List(#, #)",
            "formula @ = @ + @",
            "formula &\\Activity = # > 1",
            "modify & = # + 1",
            "modify & = # > 1",
            "modify & = # = 1",
            "modify & = List(#)",
            "rule if # > 1 { # = # + 1 } else # = 7",
            "rule @.Append(#)",
            "rule @ = List(#, @.Size())",
            "check # > #",
            "check @.Size() > 1",
            "constraint # <= 5",
            "law #, # = # = 2*#",
            "symmetric # = 2*# + 1",
            "reaction # = # = 2*#",
            "table $sizes.txt",
            "set Design table.1\\Configuration = 2",
            "synchronize Design table.1",
            "append Design table.1",
            "run Change(#)",
            "run Double(#)",
            "run Double(2)",
            "import $new.txt",
            "set &\\Activity = false",
            "set &\\Activity = true",
            "set &\\warning = %",
            "set &\\Severity = Warning",
            "delete &",
            "delete #",
            "update",
            R"(Parameters.Item("!").Comment = "why")",
            R"(Parameters.Item("!").Hidden = True)",
            R"(Parameters.Item("!").Rename "!")",
            R"(Parameters.Item("!").Value = 7)",
            R"(Parameters.CreateReal "!", 3)",
            R"(Parameters.CreateReal "", 3)",
            R"(Parameters.CreateList "L")",
            R"(Relations.CreateFormula "A", "", Parameters.Item("!"), "A + 1")",
            R"(Relations.CreateProgram "!", "why", "A = B")",
            R"(Relations.CreateCheck "Formula.1", "", "A > B")",
            R"(Relations.CreateRuleBase "Rules")",
            R"(Relations.CreateSetOfEquations "", "", "A == 2*B")",
            R"(Relations.CreateDesignTable "", "", True, "$sizes.txt")",
            R"(Relations.SubList(Relations.Item(?), True).CreateCheck "Inner", "", "A > 1")",
            R"(Relations.Item(?).Comment = "why")",
            R"(Relations.Item(?).Hidden = True)",
            R"(Relations.Item(?).Rename "!")",
            R"(Relations.Item(?).Modify "A + B")",
            R"(Relations.Item(?).Deactivate)",
            R"(Relations.Item(?).Activate)",
            R"(Relations.Item(?).AddColumnAssociation Parameters.Item("!"), "A")",
            R"(Relations.Item(?).RemoveColumnAssociation "A")",
            R"(Relations.Remove ?)",
            "undo",
            "undo",
            "undo",
            "redo",
            "redo",
        };
        // The names for "!" stand within quotes of a script and so have no backquotes; the one
        // with a quote is left out there, since it would end the string. G and `l 1` aren't made
        // by the constructor, so commands can meet names that don't exist yet.
        static const std::map<char, std::vector<std::string>> words = {
            {'#', {"A", "B", "`c 1`", "`D\"d`", "`e\\f`", "G", "P", "Q", "R", "S"}},
            {'@', {"L", "M", "N", "`l 1`"}},
            {'!', {"A", "B", "c 1", "e\\f", "G"}},
            {'?', {"1", "2", "3", "5"}},
            {'%', {"3", "-2.5", "1e-7", "true", "\"a \"\"b\"\"\"", "ü=`é`", "0.1"}},
        };
        std::string command;
        // Goes through the pattern and not through the result, so what is filled in isn't filled
        // again. "set # = %" may become "set `c 1` = -2.5".
        for (const char c : Any(commands)) {
            const auto choices = words.find(c);
            command += c == '&'                 ? AnyRelation()
                       : c == '$'               ? folder_.folder.string() + "/"
                       : choices == words.end() ? std::string(1, c)
                                                : Any(choices->second);
        }
        return command;
    }
    // Formula.1 is in the list even when the document has no relations, because Any needs at least
    // one choice.
    std::string AnyRelation()
    {
        std::istringstream relations(session_.Run("relations"));
        std::vector<std::string> names{"Formula.1"};
        // The name ends at the first " (", ":" or "(": "Rule.1 (inactive): ..." gives Rule.1, and
        // "Double(by ..." gives Double.
        for (std::string line; std::getline(relations, line);)
            names.push_back(line.substr(0, std::min(line.find(" ("), line.find_first_of(":("))));
        return Any(names);
    }
    const std::string& Any(const std::vector<std::string>& from)
    {
        // An empty list would make size() - 1 wrap around to a huge index. The result refers into
        // the list, so callers copy it while the list lives.
        return from[std::uniform_int_distribution<std::size_t>(0, from.size() - 1)(random_)];
    }

    static void MakeSheet(const std::filesystem::path& folder)
    {
        std::ofstream(folder / "sizes.txt") << "A\tB\n7\t8\n9\t0.5\n";
    }

    // Without the folder of the sheet.
    static std::string Shown(DirectSession& session)
    {
        // The dot doesn't match line ends, so each match stays in its line and runs to the last
        // slash there: ": /tmp/x/sizes.txt" becomes ": sizes.txt". A quotient like "W/2" stays, as
        // the slash has to follow the colon and space.
        static const std::regex folder(": /.*/");
        return std::regex_replace(session.Run("relations") + session.Run("print"), folder, ": ");
    }

    // Replays everything from the beginning, so a step that went wrong shows as soon as it has
    // been recorded. Sheet and document are written anew before, since the replay of an earlier
    // step may have changed them.
    std::string Fault()
    {
        session_.End();
        const QarJournalPause pause;
        MakeSheet(replayed_);
        std::filesystem::copy_file(start_, replayed_ / "box.qar", std::filesystem::copy_options::overwrite_existing);
        DirectSession replayed((replayed_ / "box.qar").c_str());
        replayed.Run("run " + script_);
        // The complaints are fetched before Shown runs further commands in the replayed session.
        // They are added to the report but not compared: a replay may complain and still give the
        // same document.
        const std::string complaints = replayed.Complaints(), expected = Shown(session_), shown = Shown(replayed);
        return shown == expected ? "" : "shows\n" + shown + "instead of\n" + expected + complaints;
    }

    // The members below take their paths from this one, so it comes first. Being destroyed last,
    // it also outlives the session that works in it.
    const TestFolder folder_;
    const std::string script_ = folder_.folder / "steps.vbs";
    const std::filesystem::path replayed_ = folder_.folder / "replayed", start_ = folder_.folder / "start.qar";
    DirectSession session_{folder_.Path("box.qar")};
    std::mt19937 random_;
    std::string steps_;
};
} // namespace

TEST(RecordedSession, ShowsTheSameInAnEmptyDocument)
{
    // Made before the series and destroyed after it, so it outlives the sessions in there.
    const Engine engine;
    RunRandomSeries<RecordedCommands>({5, 40}, {300, 100});
}
