/*
 * Checks that a name typed with one character for a letter and its accent, or with two, finds the
 * same parameter, variable, column or script object. Most tests are transcripts of commands and
 * expected answers, which pass through WithForms and on to CheckSession. One test builds a
 * document that holds both forms as separate names, where the exact form has to decide.
 */
#include "DirectSession.h"
#include "QarDocumentServices.h"
#include "QarIAlias.h"
#include "QarZebChildParameter.h"
#include "QarZebParameterPath.h"
#include "Session.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>

// Names with letters that some keyboards write as one character, others as a letter and the accent behind it. Here
// "<ö>" stands for the latter.
static std::string WithForms(std::string text)
{
    constexpr std::string_view apart = "<ö>";
    // Each round replaces one mark with an o and the combining diaeresis U+0308. What is put in
    // doesn't contain the mark, so the search comes to an end.
    for (std::size_t i; (i = text.find(apart)) != text.npos;) text.replace(i, apart.size(), "o\u0308");
    return text;
}
// Commands and expected answers are converted together, so the answers are checked for their form
// as well.
static void CheckNames(const char* text) { CheckSession(WithForms(text).c_str()); }

TEST(NameForms, EachFormMeansTheOneParameterInCommandsAndTexts)
{
    // A parameter keeps the form it was made with: Größe is set in the other form, yet is printed
    // as at first. The formula adds it three times, so 5mm gives 15mm.
    CheckNames(R"~(parameter Größe = 1mm
parameter Gr<ö>ße = 2mm
  ! there is a parameter "Gr<ö>ße" already; write 'set Gr<ö>ße = 2mm'
set Gr<ö>ße = 3mm
parameter H<ö>he: Length
formula Höhe = `Gr<ö>ße` + `Größe` + `Gr<ö>ße`
relations
  Formula.1: `H<ö>he` = `Größe` + `Größe` + `Größe`
rename Gr<ö>ße = Breite
relations
  Formula.1: `H<ö>he` = Breite + Breite + Breite
undo
set Größe = 4mm
reopen
set Gr<ö>ße = 5mm
print
  Größe = 5mm
  H<ö>he = 15mm
)~");
}

TEST(NameForms, AParameterCanTakeTheOtherFormOfItsOwnName)
{
    // The other form of its own name is no clash for a parameter, but the name of a relation is,
    // in either form. The refused rename is no step of its own, so two undos take back the two
    // renames before it.
    CheckNames(R"~(parameter Größe = 1mm
check `Größe` > 0mm
rename Check.1 = Höhe
rename Größe = Gr<ö>ße
rename Höhe = H<ö>he
print
  Gr<ö>ße = 1mm
  H<ö>he = true
rename Größe = Höhe
  ! there is a relation "Höhe" already
undo
undo
relations
  Höhe: `Größe` > 0mm
)~");
}

// Commands refuse the second form, but documents may have both from before.
TEST(NameForms, ADocumentWithBothKeepsThemApart)
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("box.qar");
    const Engine engine;
    {
        // The block ends the session before the document is opened again below.
        DirectSession session(file);
        for (const char* command : {"parameter Größe = 1mm", "parameter Groesse = 2mm", "parameter Summe: Length",
                                    "formula Summe = `Größe` + 10*Groesse", "parameter Höhe = 7mm", "check Summe > 0mm",
                                    "rename Check.1 = Hoehe", "save"})
            EXPECT_EQ(session.Run(command) + session.Complaints(), "") << command;
    }
    QarDocument* document = QarDocumentServices::Open(file);
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
    QarZebFindByPath(root, "Groesse")->Rename(WithForms("Gr<ö>ße").c_str());
    QarIAlias_var(QarZebFindKnowledgeObjectBelow(root, "Hoehe"))->SetAlias(WithForms("H<ö>he").c_str());
    QarDocumentServices::SaveAs(document, file);
    QarDocumentServices::Remove(document);

    DirectSession session(file);
    const struct {
        const char *command, *answer;
    } steps[] = {
        {"relations", "Formula.1: Summe = `Größe` + 10*`Gr<ö>ße`\nH<ö>he: Summe > 0mm\n"},
        {"modify Formula.1 = 10*`Größe` + `Gr<ö>ße`", ""},
        {"set Gr<ö>ße = 3mm", ""},
        {"print", "Größe = 1mm\nGr<ö>ße = 3mm\nSumme = 13mm\nHöhe = 7mm\nH<ö>he = true\n"},
        {"rename Gr<ö>ße = Größe", "there is a parameter \"Größe\" already\n"},
        {"delete H<ö>he", ""},
        {"print H<ö>he", "H<ö>he = 7mm\n"},
    };
    for (const auto& [command, answer] : steps)
        EXPECT_EQ(session.Run(WithForms(command)) + session.Complaints(), WithForms(answer)) << command;

    // Each column has to reach the name written exactly like its heading: 10*8mm + 7mm = 87mm,
    // while swapped columns would give 78mm.
    std::ofstream(folder.Path("sizes.txt").CastToCharPtr()) << WithForms("Gr<ö>ße\tGröße\n7mm\t8mm\n");
    for (const QarUnicodeString& command :
         {"table " + folder.Path("sizes.txt"), QarUnicodeString("set Design table.1\\Configuration = 1")})
        EXPECT_EQ(session.Run(command.CastToCharPtr()) + session.Complaints(), "") << command.CastToCharPtr();
    EXPECT_EQ(session.Run("print Summe"), "Summe = 87mm\n");
}

TEST(NameForms, VariablesAndArgumentsOfTextsAreFoundInEachForm)
{
    // Upper and lower case still tell names apart, only the form of the accent doesn't. The action
    // adds its argument of 5mm to the 1mm of the parameter, and the first rule makes 2*2*6mm =
    // 24mm of it.
    CheckNames(R"~(parameter Breite = 1mm
parameter Größe = 1mm
rule let `höhe` (Length) `höhe` = 2*`Größe` Breite = 2*`h<ö>he`
rule let `Gr<ö>ße` (Length) Breite = `Größe`
  ! Line 1: There is a "Gr<ö>ße" already. Give the variable another name.
action Strecke(`größe` : #In Length) = `Größe` = `Gr<ö>ße` + `gr<ö>ße`
run Strecke(5mm)
print
  Breite = 24mm
  Größe = 6mm
)~");
}

TEST(NameForms, SheetsAndScriptsMeanTheOneParameter)
{
    // The sheet of sizes is written again with its headings in the other form and 10mm in its last
    // row. Configuration 2 shows that 10mm, so the new headings are matched to the same
    // parameters.
    CheckNames(R"~(parameter Größe = 1mm
parameter H<ö>he = 1mm
$ printf 'Gr<ö>ße\t5mm\nNeue Gr<ö>ße\t1mm\nNeue Größe\t2mm\n' >new.txt
import new.txt
  ! row 3 replaces row 2: both are for "Neue Gr<ö>ße"
print
  Größe = 5mm
  H<ö>he = 1mm
  Neue Gr<ö>ße = 2mm
$ printf 'Gr<ö>ße\tHöhe\n7mm\t8mm\n9mm\t9mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
$ printf 'Größe\tHöhe\n7mm\t8mm\n9mm\t10mm\n' >sizes.txt
set Design table.1\Configuration = 2
print
  Größe = 9mm
  H<ö>he = 10mm
  Neue Gr<ö>ße = 2mm
delete Design table.1
$ printf 'Sub main\nSet größe = Qaros.CurrentDocument.Parameters.Item("Gr<ö>ße")\ngr<ö>ße.Valuate "3mm"\nEnd Sub\n' >set.vbs
run set.vbs
print Größe
  Größe = 3mm
)~");
}

TEST(NameForms, AdviceWritesTheWholeNameInTheFormThatWasTyped)
{
    // Back quotes are advised around the whole name, accent included; cutting it at the o would
    // give a text that can't be typed.
    CheckNames(R"~(parameter Größe = true
check Größe == true
  ! Line 1: This text can't be understood. Names with other letters than a to z need back quotes: `Größe`
check Gr<ö>ße == true
  ! Line 1: This text can't be understood. Names with other letters than a to z need back quotes: `Gr<ö>ße`
check true == Größe
  ! Line 1: Instead of "true == Größe", write: `Größe` == true
check true == Gr<ö>ße.Constant
  ! Line 1: Instead of "true == Gr<ö>ße.Constant", write: `Gr<ö>ße`.Constant == true
check `Gr<ö>ße` == true
print Check.1
  Check.1 = true
)~");
}
