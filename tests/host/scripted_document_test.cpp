/*
 * Runs scripts and commands against documents and compares the text that comes back. Show hands a
 * shell one line that writes the input files, builds box.qar and runs further commands on it, so
 * the two processes share nothing but the saved document. The last test stays in its own process,
 * where two sessions can be open at once.
 */
#include "DirectSession.h"
#include "Shell.h"
#include "TestFolder.h"

#include <fstream>

// A document that scripts build and change, beside one that commands do.

namespace
{
// The quoted 'END' keeps the shell from touching backslashes and dollar signs in the texts. Both
// builds must stay in step: 0.001 there is 1mm here, and a severity of 3 is Warning. "Formula.1"
// is renamed twice because the first rename frees that name for the next formula.
constexpr const char* files = R"~(
printf 'Width (mm)\tLoad\n10\t2kg\n20\t3kg\n' >sizes.txt
cat >build.txt <<'END'
Sub main
  Set parameters = Qaros.CurrentDocument.Parameters
  Set relations = Qaros.CurrentDocument.Relations
  Set width = parameters.CreateDimension("Width", "Length", 0.001)
  Set load = parameters.CreateDimension("Load", "Mass", 7)
  relations.CreateFormula "Half", "", parameters.CreateDimension("Height", "Length", 0), "Width/2"
  relations.CreateCheck("Tall", "", "Height > 12mm").Severity = 3
  parameters.CreateReal "x", 0
  parameters.CreateReal "y", 0
  Set curve = relations.CreateLaw("Curve", "", "y = 2*x")
  curve.CreateFormalParameter "x", "Real"
  curve.CreateFormalParameter "y", "Real"
  relations.CreateFormula "Ask", "", parameters.CreateReal("Total", 0), "Curve.Evaluate(21)"
  Set sizes = relations.CreateDesignTable("Sizes", "", False, "sizes.txt")
  sizes.AddColumnAssociation width, "Width"
  sizes.AddColumnAssociation load, "Load"
  sizes.CurrentConfiguration = 2
End Sub
END
cat >build.commands <<'END'
parameter Width = 1mm
parameter Load = 7kg
parameter Height = 0mm
formula Height = Width/2
rename Formula.1 = Half
check Height > 12mm
rename Check.1 = Tall
set Tall\Severity = Warning
parameter x = 0.0
parameter y = 0.0
law x, y = y = 2*x
rename Law.1 = Curve
parameter Total = 0.0
formula Total = Curve.Evaluate(21)
rename Formula.1 = Ask
table sizes.txt
rename Design table.1 = Sizes
set Sizes\Configuration = 2
END
cat >change.txt <<'END'
Sub main
  Set relations = Qaros.CurrentDocument.Relations
  For Each relation In relations : names = names & relation.Name & " " : Next
  MsgBox names & relations.Count
  relations.Item("Half").Rename "Third"
  relations.Item("Third").Modify "Width/3"
  relations.Item("Third").Hidden = True
  relations.Item("Sizes").Deactivate
  relations.Remove "Tall"
  If Not relations.Item("Third").Hidden Then MsgBox "shown"
End Sub
END
cat >change.commands <<'END'
rename Half = Third
modify Third = Width/3
set Sizes\Activity = false
delete Tall
END
)~";

// Builds the document and saves it, then runs commands on it.
std::string Show(const std::string& build, const std::string& commands)
{
    // The sed cuts the folder out of an absolute path, so that "Sizes: /tmp/x/sizes.txt" becomes
    // "Sizes: sizes.txt" whatever folder the test runs in.
    const Outcome outcome =
        RunCommand(files + build + "\nqareval --document box.qar " + commands + " 2>&1 | sed 's|: /.*/|: |'");
    return outcome.output + outcome.error;
}
constexpr const char* byScript = "qareval --document box.qar 'run build.txt' save";
} // namespace

TEST(ScriptedDocument, ShowsTheSameAsOneBuiltWithCommands)
{
    // Row 2 gives Width 20mm, so Height is 10mm and Tall fails; row 1 halves both. Total stays 42
    // when x changes, since it evaluates the curve at 21.
    const std::string commands =
        "relations print 'print Tall\\Severity' 'set Sizes\\Configuration = 1' 'set x = 4' print";
    const std::string shown = Show("(cat build.commands; echo save) | qareval --document box.qar", commands);
    EXPECT_EQ(shown, R"~(Half: Height = Width/2
Tall: Height > 12mm
Curve: y = 2*x
Ask: Total = Curve.Evaluate(21)
Sizes: sizes.txt
Width = 20mm
Load = 3kg
Height = 10mm
x = 0
y = 0
Total = 42
Tall = false
Tall\Severity = Warning
Width = 10mm
Load = 2kg
Height = 5mm
x = 4
y = 8
Total = 42
Tall = false
)~");
    EXPECT_EQ(Show(byScript, commands), shown);
}

TEST(ScriptedDocument, ASecondScriptListsAndChangesItsRelationsInOneStep)
{
    // The script would say "shown" if Hidden had not been kept. With Sizes inactive, Width can be
    // set to 9mm, and Height becomes 3mm. The first undo takes back only that; the second takes
    // back all that the script did.
    EXPECT_EQ(Show(byScript, "'run change.txt' relations 'set Width = 9mm' print undo undo relations"),
              R"~(1: Half Tall Curve Ask Sizes 5
Third: Height = Width/3
Curve: y = 2*x
Ask: Total = Curve.Evaluate(21)
Sizes (inactive): sizes.txt
Width = 9mm
Load = 3kg
Height = 3mm
x = 0
y = 0
Total = 42
Half: Height = Width/2
Tall: Height > 12mm
Curve: y = 2*x
Ask: Total = Curve.Evaluate(21)
Sizes: sizes.txt
)~");
}

TEST(ScriptedDocument, StaysTheCurrentOneWhenAnotherIsClosed)
{
    const Engine engine;
    const TestFolder folder;
    const std::string script = folder.folder / "make.vbs";
    std::ofstream(script) << "Sub main\nQaros.CurrentDocument.Parameters.CreateReal \"a\", 1\nEnd Sub";
    DirectSession session(folder.Path("one.qar"));
    // This session is gone at the end of the statement, while the first is still open. The script
    // must then find the first as the current document.
    DirectSession(folder.Path("two.qar")).Run("update");
    session.Run("run " + script);
    EXPECT_EQ(session.Run("print"), "a = 1\n") << session.Complaints();
}
