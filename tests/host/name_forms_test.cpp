#include "Session.h"

#include <gtest/gtest.h>

// Names with letters that some keyboards write as one character, others as a letter and the accent behind it. Here
// "<ö>" stands for the latter.
static void CheckNames(std::string text)
{
    constexpr std::string_view apart = "<ö>";
    for (std::size_t i; (i = text.find(apart)) != text.npos;) text.replace(i, apart.size(), "o\u0308");
    CheckSession(text.c_str());
}

TEST(NameForms, EachFormMeansTheOneParameterInCommandsAndTexts)
{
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

TEST(NameForms, ADocumentWithBothKeepsThemApart)
{
    CheckNames(R"~(parameter Größe = 1mm
parameter Groesse = 2mm
parameter Summe: Length
formula Summe = `Größe` + 10*Groesse
check Summe > 0mm
rename Check.1 = Hoehe
parameter Höhe = 7mm
$ sed -i 's/Groesse/Gr<ö>ße/; s/Hoehe/H<ö>he/' box.qar
print Summe
  Summe = 21mm
modify Formula.1 = 10*`Größe` + `Gr<ö>ße`
set Gr<ö>ße = 3mm
print
  Größe = 1mm
  Gr<ö>ße = 3mm
  Summe = 13mm
  Höhe = 7mm
  H<ö>he = true
relations
  Formula.1: Summe = 10*`Größe` + `Gr<ö>ße`
  H<ö>he: Summe > 0mm
delete H<ö>he
$ printf 'Gr<ö>ße\tGröße\n7mm\t8mm\n' >sizes.txt
table sizes.txt
set Design table.1\Configuration = 1
print
  Größe = 8mm
  Gr<ö>ße = 7mm
  Summe = 87mm
  Höhe = 7mm
)~");
}

TEST(NameForms, VariablesAndArgumentsOfTextsAreFoundInEachForm)
{
    CheckNames(R"~(parameter Breite = 1mm
parameter Größe = 1mm
rule let `höhe` (Length) `höhe` = 2*`Größe` Breite = 2*`h<ö>he`
rule let `gr<ö>ße` (Length) Breite = `größe`
  ! Line 1: There is a "gr<ö>ße" already. Give the variable another name.
action Strecke(`größe` : #In Length) = `Größe` = `Gr<ö>ße` + `gr<ö>ße`
run Strecke(5mm)
print
  Breite = 24mm
  Größe = 6mm
)~");
}

TEST(NameForms, SheetsAndScriptsMeanTheOneParameter)
{
    CheckNames(R"~(parameter Größe = 1mm
parameter H<ö>he = 1mm
$ printf 'Gr<ö>ße\t5mm\nNeue Gr<ö>ße\t1mm\nNeue Größe\t2mm\n' >new.txt
import new.txt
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
