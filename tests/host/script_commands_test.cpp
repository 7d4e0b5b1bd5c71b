/*
 * Runs whole command sessions against a small document and compares everything they print. Each
 * raw string is a transcript: commands stand at the margin, and the indented lines below a command
 * are its expected output, where "!" marks a message; a line with "$" goes to the shell. The lines
 * of a transcript share one document and its undo history, so their order matters, and a value
 * printed late depends on each step before it. A command without indented lines is expected to
 * print nothing. One test also starts the program directly to see its exit status and error text.
 */
#include "Session.h"
#include "Shell.h"

#include <gtest/gtest.h>

TEST(ScriptCommands, AScriptChangesTheParametersThatItIsGivenInOneStep)
{
    // Values reach a script in metres: 10mm + 5mm gives 15mm, the formula makes 30mm of it, and a
    // single undo takes back both. Reset's 0.01 is 10mm again. Grow shows that a bare name is a
    // variable of the script, not the parameter, even when it is handed on by reference to a
    // second Sub; only after "Set" does Double reach the parameter, so that Height becomes 2*20mm.
    CheckSession(R"~(parameter Width = 10mm
parameter Height: Length
formula Height = 2*Width
script Widen(p, by) = If by > 0 Then p = p + by : p.Comment = "wide"
relations
  Formula.1: Height = 2*Width
  Widen(p, by): If by > 0 Then p = p + by : p.Comment = "wide"
run Widen(Width, 5 mm)
changes
  Width = 15mm
  Height = 30mm
undo
print
  Width = 10mm
  Height = 20mm
reopen
run Widen(Width, 1 mm)
print Height
  Height = 22mm
script Reset(ByRef p As Double) = p = 0.01
run Reset(Width)
print Height
  Height = 20mm
script Grow() = Width = Width*2
run Grow()
  ! The script has changed nothing, since "Width" is a variable of its own. If you mean the parameter, write first: Set Width = Qaros.CurrentDocument.Parameters("Width")
modify Grow = Double Width : End Sub : Sub Double(x) : x = x*2
run Grow()
  ! The script has changed nothing, since "Width" is a variable of its own. If you mean the parameter, write first: Set Width = Qaros.CurrentDocument.Parameters("Width")
modify Grow = Set Width = Qaros.CurrentDocument.Parameters("Width") : Double Width : End Sub : Sub Double(x) : x = x*2
run Grow()
print Height
  Height = 40mm
)~");
}

TEST(ScriptCommands, ScriptsComeAndGoWithUndo)
{
    // The text of a script may close its own Sub and add further procedures, here Twice, which
    // makes 20mm of 10mm. The four undos take back the deletion, the run, the renaming and the
    // modification, in this order, and so arrive at the first text. Scripts share their names with
    // parameters: "parameter Widen" is refused until one more undo has removed the script. The
    // refusal itself adds no undo step.
    CheckSession(R"~(parameter Width = 10mm
script Widen(p) = p = "25 mm"
modify Widen = p = Twice(p) : End Sub : Function Twice(x) : Twice = 2*x : End Function
rename Widen = My script
relations
  My script(p): p = Twice(p) : End Sub : Function Twice(x) : Twice = 2*x : End Function
run My script(Width)
print
  Width = 20mm
delete My script
relations
undo
undo
undo
undo
relations
  Widen(p): p = "25 mm"
parameter Widen = 3
  ! there is a script "Widen" already
undo
parameter Widen = 3
)~");
}

TEST(ScriptCommands, ValuesAreParametersOrConstants)
{
    // Backquotes hold the comma of the name `a, b` together, as quotes do for a text; without them
    // it would separate two values. The text parameter receives the plain number in metres, so 3mm
    // arrives as 0.003. The refused runs leave no undo step, which is why the single undo at the
    // end takes back 2.5 and shows "one, two".
    CheckSession(R"~(parameter Note = "none"
parameter a, b = 3mm
script Write(text, value) = text = value
run Write(Note, `a, b`)
print Note
  Note = 0.003
run Write(Note, "one, two")
print Note
  Note = one, two
run Write(Note, 2.5)
print Note
  Note = 2.5
run Write(Note, Nota)
  ! there is no parameter "Nota"; texts are written in quotes
run Write(Note, 3 mmm)
  ! there is no parameter "3 mmm"; there is no unit "mmm"
run Write(Note, )
  ! a value is missing
run Write(Note)
  ! Wrong number of arguments: The script "Write" got 1 instead of 2.
run Wirte(Note, 3)
  ! there is no action or script "Wirte"; write: Write
undo
print Note
  Note = one, two
)~");
}

TEST(ScriptCommands, ATextWithAMistakeMakesAndChangesNothing)
{
    CheckSession(R"~(parameter Width = 10mm
script Widen(p) = p = = 3
  ! Line 1: A value is expected behind "=", not "=".
script Widen(p q) = p = 3
  ! Line 1: ")" is expected behind "p", not "q".
script Widen(p) : End Sub : Sub Narrow(q) = q = 3
  ! Line 1: The end of the line is expected behind ")", not "=".
script Widen = p = 3
  ! write: script NAME(ARGUMENTS) = STATEMENTS
script Width(p) = p = 3
  ! there is a parameter "Width" already
script Widen(p) = p = 3
modify Widen = p = (3 :
  ! Line 1: ")" is expected behind "3", not ":".
relations
  Widen(p): p = 3
undo
undo
undo
  ! there is nothing to undo
)~");
}

TEST(ScriptCommands, EachMessageOfAScriptIsShownWithItsLines)
{
    // vbCrLf, vbCr and vbLf each count as one line break. Breaks at the start and end of a message
    // are dropped, and the following lines are indented to stand below the first, with their own
    // leading blanks kept. In the rule's Message, "|" breaks the line and "#" is replaced by the
    // next value, here 7.
    CheckSession(R"~(script Count() = For i = 1 To 2 : MsgBox "again" : Next
run Count()
  ! again
  ! again
script Report() = MsgBox vbCrLf & "Parts list." & vbCrLf & "1 lid" & vbCr & "2: hinges" & vbLf & "  of steel" & vbCrLf
run Report()
  ! Parts list.
    1 lid
    2: hinges
      of steel
rule Message("Parts list|# lids|", 7)
  ! Rule.1 : Information: Parts list
    7 lids
)~");
}

TEST(ScriptCommands, QuestionsAreAnsweredWithNo)
{
    // With nobody to ask, MsgBox returns the declining button: No (7) for the kinds 4 and vbYesNo,
    // Cancel (2) for kind 1. The comparisons with 6 (Yes) and 1 (OK) therefore fail and Width
    // keeps its 10mm. The question is shown on one line with its breaks turned into blanks,
    // followed by the answer.
    CheckSession(R"~(parameter Width = 10mm
script Widen(p) = If MsgBox("Change " & p.Name & "?", 4, "Widths") = 6 Then p = "25 mm"
run Widen(Width)
  ! Widths: Change Width? No
script Warn(p) = If MsgBox("Go on?", 1) = 1 Then p = "25 mm"
run Warn(Width)
  ! Go on? Cancel
modify Warn = MsgBox "Too wide." & vbCrLf & vbCrLf & "Go on?" & vbCrLf, vbYesNo
run Warn(Width)
  ! Too wide. Go on? No
print Width
  Width = 10mm
)~");
}

// Also when a rule has started it.
TEST(ScriptCommands, AFailureIsAnErrorWithLineAndCauseAndIsTakenBackInOneStep)
{
    // What a script did before it failed stays: Width is 25mm until the undo. When the rule starts
    // Widen, the change of Width belongs to the step "set Load", so the last three undos remove
    // the second rule, the script Fail and that step, and Width is 10mm again.
    CheckSession(R"~(parameter Width = 10mm
parameter Load = 5kg
script Widen(p) = p = "25 mm" : p = 1 / 0
run Widen(Width)
  ! Error in the script Widen: Line 1: Division by zero.
print Width
  Width = 25mm
undo
print Width
  Width = 10mm
rule if Load > 5kg { Widen.Run(Width) }
set Load = 6kg
  ! Error in the script Widen: Line 1: Division by zero.
script Fail() = x = 1 / 0
rule LaunchMacroFromDoc("Fail")
  ! Error in the script Fail: Line 1: Division by zero.
undo
undo
undo
print Width
  Width = 10mm
)~");
    // The first element names std::pair so that the type of the list can be deduced; the braces of
    // the second are then converted to it. The two cases are an error of calculation and a call
    // that would need a user to pick something.
    for (const auto& [statement, told] : {std::pair("x = 1 / 0", "Division"), {"SelectElement2", "select elements"}}) {
        // The single quotes belong to the shell command, so a statement in the list must not
        // contain one itself.
        const Outcome outcome =
            RunCommand(std::string("qareval --document box.qar 'script Fail() = ") + statement + "' 'run Fail()'");
        EXPECT_EQ(outcome.status, 1) << statement;
        EXPECT_NE(outcome.error.find(told), std::string::npos) << outcome.error;
    }
}

// Each placeholder has a name of its own.
TEST(ScriptCommands, WhatRunsADeletedScriptNamesIt)
{
    // The second relation gets ".2" because the first placeholder's name is taken. This also holds
    // within one text: Reaction.1 still uses DeletedInput_Widen when the new Widen is deleted, so
    // that one becomes DeletedInput_Widen.2. Sharing a name would make two different lost scripts
    // look like one. The names survive reopening, and the ".2" stays even when the placeholder
    // without a number is no longer used. Undoing a deletion restores the script's name in both
    // relations.
    CheckSession(R"~(parameter Width = 10mm
parameter Load = 5kg
script Widen(p) = p = "25 mm"
reaction Width = Widen.Run(Load)
rule if Load > 6kg { Widen.Run(Width) }
delete Widen
  ! An object that the relation "Reaction.1" uses was deleted. A placeholder takes its place.
  ! An object that the relation "Rule.1" uses was deleted. A placeholder takes its place.
relations
  Reaction.1: Width = DeletedInput_Widen.Run(Load)
  Rule.1: if Load > 6kg { DeletedInput_Widen.2.Run(Width) }
undo
relations
  Reaction.1: Width = Widen.Run(Load)
  Rule.1: if Load > 6kg { Widen.Run(Width) }
  Widen(p): p = "25 mm"
delete Rule.1
delete Widen
  ! An object that the relation "Reaction.1" uses was deleted. A placeholder takes its place.
script Widen(p) = p = "35 mm"
modify Reaction.1 = DeletedInput_Widen.Run(Load) Widen.Run(Load)
delete Widen
  ! An object that the relation "Reaction.1" uses was deleted. A placeholder takes its place.
reopen
relations
  Reaction.1: Width = DeletedInput_Widen.Run(Load) DeletedInput_Widen.2.Run(Load)
modify Reaction.1 = DeletedInput_Widen.2.Run(Load)
relations
  Reaction.1: Width = DeletedInput_Widen.2.Run(Load)
)~");
}

TEST(ScriptCommands, AMistypedOrMisreadObjectIsToldWithTheWayOut)
{
    // Names are told apart by case, so "load" and "formula.1" are not found, but the message
    // offers the name that exists. The first five mistakes and the missing sheet show up only when
    // the script runs; the missing "Next" is found while the text is read, so "modify" itself
    // refuses it.
    CheckSession(R"~(parameter Load = 5kg
parameter Width: Length
formula Width = Load/1kg*1mm
script Try(p) = Set all = p.Parent.Parameters : all.Item("Laod").Value = 3
run Try(Load)
  ! Error in the script Try: Line 1: There is no "Laod". Write: "Load"
modify Try = p.Parent.Parameters("load") = 3
run Try(Load)
  ! Error in the script Try: Line 1: There is no "load". Write: "Load"
modify Try = p.Parent.Relations.Remove "formula.1"
run Try(Load)
  ! Error in the script Try: Line 1: There is no "formula.1". Write: "Formula.1"
modify Try = all = p.Parent.Parameters
run Try(Load)
  ! Error in the script Try: Line 1: An object is assigned with "Set". Write: Set all = …
modify Try = p.Parent.Relations.CreateFormula "", "", "Load", "2kg"
run Try(Load)
  ! Error in the script Try: Line 1: "CreateFormula" doesn't take "", "", "Load", "2kg": a value of another type is needed.
modify Try = p.Parent.Relations.CreateDesignTable "", "", False, "none/sizes.txt"
run Try(Load)
  ! Error in the script Try: Line 1: The file "none/sizes.txt" can't be used as a sheet.
modify Try = For i = 1 To 3 : p = i
  ! Line 1: "Next" is missing: it ends this "For".
)~");
}

// One mistake after the other: the script goes on.
TEST(ScriptCommands, ATextThatCannotBeReadIsToldWithTheCallThatBroughtIt)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Height: Length
script Build(p, q) = Set all = p.Parent.Relations : all.CreateCheck "A", "", "Widht > 1" : all.CreateFormula "B", "", q, "Widht"
run Build(Width, Height)
  ! "CreateCheck" got "A", "", "Widht > 1". Line 1: Instead of "Widht", write: Width
  ! "CreateFormula" got "B", "", an object, "Widht". Line 1: Instead of "Widht", write: Width
)~");
}

TEST(ScriptCommands, FilesAreScriptsToo)
{
    CheckSession(R"~(parameter Width = 10mm
$ mkdir macros; printf 'Sub main\n  MsgBox Qaros.CurrentDocument.Name\nEnd Sub\n' >'macros/name (1).txt'
run macros/name (1).txt
  ! box.qar
$ printf 'Sub main\n  x = 1 / 0\nEnd Sub\n' >failing.txt; printf 'Sub main\n  x = = 1\n' >wrong.txt
run failing.txt
  ! Error in the script failing.txt: Line 2: Division by zero.
run wrong.txt
  ! Error in the script wrong.txt: Line 2: A value is expected behind "=", not "=".
run none.txt
  ! there is no readable file "none.txt"
run macros
  ! there is no readable file "macros"
)~");
}

TEST(ScriptCommands, LettersInAnotherEncodingAreRefusedUnlessTheyStandInAComment)
{
    // The Latin-1 copies fail where the foreign letter is in a text or a name, but run when it is
    // in a comment, since nothing depends on it there. iconv puts a byte order mark in front of
    // "UTF-16" but not of "UTF-16LE", so UTF-16 has to be recognized with and without one. Note is
    // still "none" after the refusals, and the UTF-8 file then writes "groß".
    CheckSession(R"~(parameter Note = "none"
$ printf 'Sub main\n  Qaros.CurrentDocument.Parameters.Item("Note").Value = "groß"\nEnd Sub\n' >text.vbs
$ printf 'Sub main\n  größe = 1\nEnd Sub\n' >name.vbs; printf "Sub main 'für alle\n  MsgBox 1\nEnd Sub\n" >comment.vbs
$ for file in text name comment; do iconv -t LATIN1 $file.vbs >old-$file.vbs; done
$ iconv -t UTF-16 text.vbs >marked.vbs; iconv -t UTF-16LE text.vbs >bare.vbs
run old-text.vbs
  ! Error in the script old-text.vbs: Line 2: The text isn't UTF-8, and letters such as "ä" are read wrong: save it as UTF-8.
run old-name.vbs
  ! Error in the script old-name.vbs: Line 2: The text isn't UTF-8, and letters such as "ä" are read wrong: save it as UTF-8.
run old-comment.vbs
  ! 1
run marked.vbs
  ! Error in the script marked.vbs: The file is UTF-16: save it as UTF-8.
run bare.vbs
  ! Error in the script bare.vbs: The file is UTF-16: save it as UTF-8.
print
  Note = none
run text.vbs
print
  Note = groß
)~");
}

// Typed as they stand.
TEST(ScriptCommands, AdvicesOnUnitsDoWhatWasMeant)
{
    // The advised number for 10deg needs all its digits: Angle is exactly 10deg, so ">" must be
    // false. With a rounded-down number, w would become 1, which is a metre, and the later sum
    // would not be 15mm. The next advices add 0.005 to get 15mm and raise it to the limit of 0.02,
    // which is 20mm.
    CheckSession(R"~(parameter Width = 10mm
parameter Angle = 10deg
script Try(w, a) = If a > 10deg Then w = 1
  ! Line 1: Scripts calculate without units, in metres, kilograms, radians and so on. Instead of 10deg, write: 0.17453292519943295
script Try(w, a) = If a > 0.17453292519943295 Then w = 1
run Try(Width, Angle)
modify Try = w = w + 5mm
  ! Line 1: Scripts calculate without units, in metres, kilograms, radians and so on. Instead of 5mm, write: 0.005
modify Try = w = w + 0.005
run Try(Width, Angle)
print Width
  Width = 15mm
modify Try = limit = 20mm : If w < limit Then w = limit
  ! Line 1: A value with a unit is a text: write "20mm", or 0.02 to calculate with it.
modify Try = limit = 0.02 : If w < limit Then w = limit
run Try(Width, Angle)
print Width
  Width = 20mm
modify Try = w = "30mm"
run Try(Width, Angle)
print Width
  Width = 30mm
)~");
}

TEST(ScriptCommands, WhereATextIsReadAdvicesKeepTheUnit)
{
    // Valuate reads a text with its unit, so the advice here is to add quotes rather than to
    // convert. A calculation can't be quoted, hence "Value =" and metres: 2*0.005 is 10mm. A
    // quoted size inside a sum is an error at run time, while in a comparison it only draws a
    // message. 5 N/mm2 is written "5N_mm2" in a text and is 5000000 in base units.
    CheckSession(R"~(parameter Width = 20mm
parameter Load: Pressure
script Fit(p) = p.Valuate(12.5mm)
  ! Line 1: A value with a unit is a text: write "12.5mm".
script Fit(p) = p.Valuate("12.5mm")
run Fit(Width)
print Width
  Width = 12.5mm
script Double(p) = p.Valuate(2*5mm)
  ! Line 1: "Valuate" reads numbers in the unit that is shown. To calculate, write "Value =" instead of it, and 0.005 instead of 5mm.
script Double(p) = p.Value =(2*0.005)
run Double(Width)
print Width
  Width = 10mm
script Widen(p) = p = p + "5mm"
run Widen(Width)
  ! Error in the script Widen: Line 1: Scripts calculate without units, in metres, kilograms, radians and so on. Instead of "5mm", write: 0.005
modify Widen = p = p + 0.005
run Widen(Width)
print Width
  Width = 15mm
script Press(p) = p = 5 N/mm2
  ! Line 1: A value with a unit is a text: write "5N_mm2", or 5000000 to calculate with it.
script Press(p) = p = "5N_mm2"
run Press(Load)
print Load
  Load = 5000000Pa
script Limit(p) = If p > "12mm" Then p = "12mm"
run Limit(Width)
  ! Scripts calculate without units, in metres, kilograms, radians and so on. Instead of "12mm", write: 0.012
modify Limit = If p > 0.012 Then p = "12mm"
run Limit(Width)
print Width
  Width = 12mm
)~");
}

// Sizes come in metres.
TEST(ScriptCommands, TellsThatADivisionOfWholeNumbersRoundsSizes)
{
    CheckSession(R"~(parameter Length = 2400mm
parameter Pitch = 600mm
parameter Parts = 0
script Split(l, p, n) = n = l \ p
run Split(Length, Pitch, Parts)
  ! "\" calculates with whole numbers: 2.4 counts as 2. Instead of "a \ b", write: Int(a / b)
print Parts
  Parts = 2
modify Split = n = Int(l / p)
run Split(Length, Pitch, Parts)
print Parts
  Parts = 4
set Length = 300mm
set Pitch = 100mm
run Split(Length, Pitch, Parts)
print Parts
  Parts = 3
set Length = 5m
set Pitch = 2m
modify Split = n = l Mod p
run Split(Length, Pitch, Parts)
print Parts
  Parts = 1
)~");
}

// The advices are typed as they stand.
TEST(ScriptCommands, WhereAParameterIsValuatedWithAnotherTheWayOutIsTold)
{
    // Width gives 0.02, and Valuate reads this as 0.02mm. The advice keeps the argument as it was
    // written, parentheses included, and replaces the whole statement with its "Call". Three
    // rounds of the loop produce one message.
    CheckSession(R"~(parameter Width = 20mm
parameter Height = 0mm
parameter Steep = 30deg
parameter Flat = 0deg
script Copy(a, b) = b.Valuate a
run Copy(Width, Height)
  ! "Valuate" reads numbers in the unit that is shown, but parameters give them in metres, radians and so on. Write: b.Value = a
print Height
  Height = 0.02mm
modify Copy = b.Value = a
run Copy(Width, Height)
run Copy(Steep, Flat)
print
  Width = 20mm
  Height = 20mm
  Steep = 30deg
  Flat = 30deg
modify Copy = For i = 1 To 3 : Call b.Valuate(a.Value) : Next
run Copy(Steep, Flat)
  ! "Valuate" reads numbers in the unit that is shown, but parameters give them in metres, radians and so on. Write: b.Value = (a.Value)
modify Copy = For i = 1 To 3 : b.Value = (a.Value) : Next
run Copy(Steep, Flat)
print Flat
  Flat = 30deg
)~");
}

TEST(ScriptCommands, ValuateTakesNumbersAndTextsAsTheyAreTyped)
{
    // These uses of Valuate draw no advice. A plain 5 is meant in the shown unit and becomes 5mm,
    // and a text brings its own unit. Kilograms are shown in the unit in which scripts get them,
    // so 5 stays 5kg. 1000*a is already converted by the script: 1000*0.02 is read as 20mm.
    CheckSession(R"~(parameter Width = 20mm
parameter Height = 0mm
parameter Count = 5
parameter Size = "7mm"
parameter Load = 5kg
parameter Most = 0kg
script Copy(a, b) = b.Valuate a
run Copy(Count, Height)
print Height
  Height = 5mm
run Copy(Size, Height)
print Height
  Height = 7mm
run Copy(Load, Most)
print Most
  Most = 5kg
run Copy(Load, Size)
print Size
  Size = 5
modify Copy = b.Valuate 1000*a
run Copy(Width, Height)
print Height
  Height = 20mm
)~");
}

// Both ways out are typed as they stand.
TEST(ScriptCommands, AVariableOfATextKeepsItsValueWhichIsToldOnce)
{
    // The loop calls Square nine times, yet the message comes once, and x keeps 0.5. A parameter
    // in its place does change: 3*3 is 9. ByVal silences the message for variables of a rule, but
    // a parameter given by the user then draws the opposite advice, while the constant 4 draws
    // none. In the version with the loop, the copy of side is used again: it shows 2, then 1, and
    // no advice is expected.
    CheckSession(R"~(parameter Load = 1
parameter Area = 0.0
script Square(n, side) = side = n*n
rule if Load > 1 { let x = 0.5 let i = 0 for i while i < 9 { Square.Run(i, x) i = i + 1 } Area = x }
set Load = 2
  ! The new value of "side" is lost: a script can't change a variable of the text that calls it. Give it a parameter instead. If the variable is to keep its value, declare the argument as: ByVal side
print Area
  Area = 0.5
modify Rule.1 = if Load > 1 { Square.Run(3, Area) }
print Area
  Area = 9
delete Rule.1
delete Square
script Square(n, ByVal side) = side = n*n
rule if Load > 1 { let x = 0.5 Square.Run(3, x) Area = x }
print Area
  Area = 0.5
run Square(3, Load)
  ! "side" isn't changed, since it is declared as "ByVal side". To change it, leave out "ByVal".
run Square(3, 4)
delete Rule.1
modify Square = For i = 1 To n : MsgBox side : side = i*i : Next
run Square(2, Load)
  ! 2
  ! 1
delete Square
script Square(n, side) = side = n*n
run Square(3, Load)
print Load
  Load = 9
)~");
}

TEST(ScriptCommands, ALostValueIsToldWhereverATextGivesAVariable)
{
    // The scripts that each case starts from. Hand changes its argument only through Help, so the
    // message has to name "side" of the called script, not "b". Note changes a copy and uses it;
    // Tidy may assign the value that was there already.
    constexpr const char* start = R"~(parameter Load = 1
parameter Area = 0.0
script Square(n, side) = side = n*n
script Hand(n, side) = Help n, side : End Sub : Sub Help(a, b) : b = a*a
script Note(ByVal text) = text = text & "!" : MsgBox text
script Tidy(text) = text = Trim(text)
)~";
    // Expected as output of the last command of a case, so each case has to end with the command
    // that causes the loss and with a line break.
    constexpr const char* lost =
        R"~(  ! The new value of "side" is lost: a script can't change a variable of the text that calls it. Give it a parameter instead. If the variable is to keep its value, declare the argument as: ByVal side
)~";
    // The flag tells whether the loss has to be reported. It must be for local variables in
    // reactions, loops and actions, and for both #In and #Out arguments. It must not be for 2*x or
    // 4, which no variable holds, nor for Tidy with "a", where Trim returns the same text and
    // nothing is lost.
    const std::pair<const char*, bool> calls[] = {
        {"reaction Load = let x = 0.5 Hand.Run(3, x) Area = x\nset Load = 2\n", true},
        {"action Fill(x : #In Real) = Square.Run(3, x) Area = x\nrun Fill(2)\n", true},
        {"action Fill(x : #Out Real) = x = 1 Square.Run(3, x)\n"
         "rule if Load > 1 { let y = 0.5 Fill.Run(y) Area = y }\nset Load = 2\n",
         true},
        {"rule if Load > 1 { let i = 0 let x = 0.5 for i while i < 2 { Area = x Square.Run(3, x) i = i + 1 } }\n"
         "set Load = 2\n",
         true},
        // Nobody misses these.
        {"rule if Load > 1 { let x = 0.5 Square.Run(3, 2*x) Square.Run(3, 4) Area = x }\n"
         "set Load = 2\n",
         false},
        {"rule if Load > 1 { let x = \"a\" Tidy.Run(x) if x == \"a\" { Area = 1 } }\nset Load = 2\n", false},
        {"run Square(3, 4)\n", false},
    };
    // Each case gets a session of its own, since they all create the same parameters and need Load
    // to start at 1.
    for (const auto& [call, isLost] : calls) CheckSession((std::string(start) + call + (isLost ? lost : "")).c_str());
    // Changing the ByVal copy is no loss when the script shows the result itself: "a!" and "b!"
    // appear without advice.
    CheckSession((std::string(start) + R"~(reaction Load = let x (String) for x inside List("a", "b") { Note.Run(x) }
set Load = 2
  ! a!
  ! b!
)~")
                     .c_str());
}

TEST(ScriptCommands, ANumberIsRoundedWhereAnIntegerIsNeeded)
{
    // 0.6/0.2 is slightly below 3 in binary, so it is rounded to 3 without a word, whereas 2.7 is
    // a real fraction and is reported. Item(1.8) means the second parameter, which is named "a,
    // b"; cutting off the fraction would give the first. The remarks about rounding follow the
    // script's own message.
    CheckSession(R"~(parameter n = 1
parameter a, b = 1
script Set(p, x) = p = x
script Make(p) = p.Parent.Parameters.CreateInteger "m", 2.7 : MsgBox p.Parent.Parameters.Item(1.8).Name
modify Set = p = 0.6/0.2
run Set(n, 0)
print n
  n = 3
modify Set = p = x
run Set(n, 2.7)
  ! "n" got 2.7. It takes whole numbers, so that the nearest one was used.
print n
  n = 3
run Make(n)
  ! a, b
  ! "CreateInteger" got "m", 2.7. It takes whole numbers, so that the nearest one was used.
  ! "Item" got 1.8. It takes whole numbers, so that the nearest one was used.
print m
  m = 3
)~");
}

TEST(ScriptCommands, OnlyWhatEndsWithAParenthesisIsAProgramOfTheDocument)
{
    // The first runs have no file to find, so the message offers the call with the document's own
    // arguments. Once the files exist, the same words start them, and only an argument list, even
    // an empty one, reaches the document's program. One pair of outer quotes is removed from a
    // path, so ""hi"" finds a file whose name contains quotes. Say (so) without quotes looks like
    // a call of "Say".
    CheckSession(R"~(parameter Width = 10mm
script steps.vbs(p, by) = MsgBox "a script of the document"
action main.txt(by : #In Length) = Width = Width + by
script `Say (so)`() = MsgBox "so"
script "hi"() = MsgBox "hi"
run steps.vbs
  ! there is no readable file "steps.vbs"; to run the document's own program, write: run `steps.vbs`(p, by)
run "main.txt"
  ! there is no readable file "main.txt"; to run the document's own program, write: run `main.txt`(by : #In Length)
run `Say (so)`
  ! there is no readable file "`Say (so)`"; to run the document's own program, write: run `Say (so)`()
$ for file in steps.vbs main.txt 'Say (so)' '"hi"'; do printf 'Sub main\n  MsgBox "a file"\nEnd Sub\n' >"$file"; done
run steps.vbs
  ! a file
run "main.txt"
  ! a file
run "Say (so)"
  ! a file
run ""hi""
  ! a file
run steps.vbs(Width, 1)
  ! a script of the document
run `Say (so)`()
  ! so
run "hi"()
  ! hi
run Say (so)
  ! there is no action or script "Say"; to run the file, write 'run "Say (so)"'
run so)
  ! there is no action or script "so)"
)~");
}

TEST(ScriptCommands, RelationsOfAnOpenedDocumentStartNoneUntilTheyAreAllowed)
{
    // A run typed by the user works without permission: Width becomes 1mm. Rules are held back
    // until "allow", which makes up for the refused starts: Width 2mm, Height 1mm and "hi". Rule.3
    // reaches its macro only through the value of Composed, so the count rises from "1 more" to "2
    // more" once it tries. After Load = 8kg Width is 3mm, and it stays so after "refuse". The
    // permission is for the whole document, so "allow" takes no name.
    CheckSession(R"~(parameter Load = 5kg
parameter Width = 0mm
parameter Height = 0mm
parameter Composed = LaunchMacroFromFile("./hi.txt")
parameter Items: List
set Items = List(5kg)
script Widen(p) = p = p + 0.001
rule if Load > 5kg { Widen.Run(Width) }
rule if Load > 5kg { Widen.Run(Height) }
rule if Load > 5kg { Items.Apply("Mass", Composed) }
$ printf 'Sub main\n  MsgBox "hi"\nEnd Sub\n' >hi.txt
  qareval: "Rule.1" and 1 more can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
run Widen(Width)
set Load = 7kg
  ! "Rule.1" and 2 more can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
print Width
  Width = 1mm
allow Rule.1
  ! write: allow
allow
  ! hi
print
  Load = 7kg
  Width = 2mm
  Height = 1mm
  Composed = LaunchMacroFromFile("./hi.txt")
  Items = List(5kg)
set Load = 8kg
  ! hi
refuse
set Load = 9kg
  ! "Rule.1" and 2 more can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
print Width
  Width = 3mm
)~");
}

TEST(ScriptCommands, WhatWasRefusedHappensOnceTheUserAllowsIt)
{
    // A refused start doesn't end the rule: it goes on to 1/(6 - 6) and fails, so both messages
    // appear. "allow" runs the rule again as a whole, which shows "hi" and then the same division
    // by zero.
    CheckSession(R"~(parameter Load = 5kg
parameter x: Real
parameter Width = 2mm
script Greet() = MsgBox "hi"
rule if Load > 5kg { Greet.Run() x = 1/(Load/1kg - 6) }
rule if Load > 5kg { Width = 1mm }
reopen
  qareval: "Rule.1" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
set Load = 6kg
  ! Line 1: The rule "Rule.1" failed. Division by zero.
  ! "Rule.1" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
allow
  ! hi
  ! Line 1: The rule "Rule.1" failed. Division by zero.
)~");
}

TEST(ScriptCommands, RelationsThatAScriptMakesAreLikeThoseOfCommands)
{
    // An empty name gets the next free default. "Rule.1" is a parameter here, so the program
    // becomes Rule.2, and its text needs backquotes for the name with a dot. The relations outlive
    // the script that made them: at 40mm the area is 0.0016m2, Rule.1 is 10mm and the check fails.
    // Deleting the formula leaves Area with its last value.
    CheckSession(R"~(parameter Width = 20mm
parameter Area: Area
parameter Rule.1 = 3mm
script Build(area) = Set all = area.Parent.Relations : Set f = all.CreateFormula("", "", area, "Width*Width") : Set r = all.CreateProgram("", "", "`Rule.1` = Width/4") : Set c = all.CreateCheck("Small", "", "Width < 30mm")
run Build(Area)
delete Build
reopen
relations
  Formula.1: Area = Width*Width
  Rule.2: Rule.1 = Width/4
  Small: Width < 30mm
set Width = 40mm
changes
  Width = 40mm
  Area = 0.0016m2
  Rule.1 = 10mm
  Small = false
modify Rule.2 = `Rule.1` = Width
delete Formula.1
print
  Width = 40mm
  Area = 0.0016m2
  Rule.1 = 40mm
  Small = false
)~");
}

TEST(ScriptCommands, ARuleBaseIsARelationLikeOthers)
{
    // A rule base can be renamed, switched off, saved and used in a check, but has no text to
    // modify. The two undos take back the deletion of "Rule base.1" and the check. The recorded
    // steps, replayed in another document, give the state as it was at "reopen": "Our rules" is
    // there and inactive, though this session deletes it later.
    CheckSession(
        R"~($ printf 'Sub main\nSet R = Qaros.CurrentDocument.Relations\nR.CreateRuleBase "Rules"\nR.CreateRuleBase ""\nEnd Sub' >make.vbs
record steps.vbs
run make.vbs
relations
  Rules: Rule base
  Rule base.1: Rule base
rename Rules = Our rules
set Our rules\Activity = false
parameter Our rules = 3
  ! there is a relation "Our rules" already
modify Our rules = 3
  ! Our rules has no text; delete it and make it anew
reopen
check `Our rules`.Activity == true
relations
  Our rules (inactive): Rule base
  Rule base.1: Rule base
  Check.1: `Our rules`.Activity == true
print Check.1
  Check.1 = false
delete Rule base.1
undo
undo
delete Our rules
relations
  Rule base.1: Rule base
$ qareval --document other.qar 'run steps.vbs' relations
  Our rules (inactive): Rule base
  Rule base.1: Rule base
)~");
}

// Scripts create a law with its text first.
TEST(ScriptCommands, AScriptGivesALawItsFormalParametersBehindItsText)
{
    // The text names L and F before they exist, so CreateLaw must not complain about them.
    // Whatever is still missing is told on evaluation, as with Half, which never gets its F; units
    // are compared once both are there. 2N_mm*25mm is 50N, and with 3mm it is 6N. The redo brings
    // back the law, and the reopened document still evaluates it.
    CheckSession(R"~(parameter Load: Force
$ printf 'Sub main\nSet relations = Qaros.CurrentDocument.Relations\nSet law = relations.CreateLaw("Spring", "", "F = 2N_mm*L")\nlaw.CreateFormalParameter "L", "Length"\nlaw.CreateFormalParameter "F", "Force"\nEnd Sub' >spring.vbs
run spring.vbs
formula Load = Spring.Evaluate(25mm)
print
  Load = 50N
undo
undo
redo
reopen
formula Load = Spring.Evaluate(3mm)
print
  Load = 6N
script Build(p) = Set law = p.Parent.Relations.CreateLaw("Half", "", "F = 2N_mm*L") : law.CreateFormalParameter "L", "Length"
run Build(Load)
modify Formula.1 = Half.Evaluate(3mm)
  ! The evaluation failed. Half: The relation has a syntax error. Line 1: There is no parameter or variable named "F" here.
update
  ! The evaluation failed. Half: The relation has a syntax error. Line 1: There is no parameter or variable named "F" here.
modify Build = Set law = p.Parent.Relations.CreateLaw("Wrong", "", "M = 2N_mm*L") : law.CreateFormalParameter "L", "Length" : law.CreateFormalParameter "M", "Mass"
run Build(Load)
  ! Wrong: Line 1: The units don't fit: Force and Mass. The text is used all the same, as if 5N were 5kg.
)~");
}

// Until it is evaluated, as with a text that can't be read.
TEST(ScriptCommands, ACheckHasNoValueWithoutAText)
{
    // The check is created without its unreadable text. It shows <unset> rather than false, which
    // would be a statement about Width, and this has to survive redo and reopening. With a
    // readable text, 10mm > 1mm gives true.
    CheckSession(R"~(parameter Width = 10mm
script Build(p) = p.Parent.Relations.CreateCheck "Wide", "", "Widht > 1mm"
run Build(Width)
  ! "CreateCheck" got "Wide", "", "Widht > 1mm". Line 1: Instead of "Widht", write: Width
print Wide
  Wide = <unset>
undo
redo
print Wide
  Wide = <unset>
reopen
  qareval: The check "Wide" could not be evaluated. It has no text.
print Wide
  Wide = <unset>
modify Wide = Width > 1mm
print Wide
  Wide = true
)~");
}

TEST(ScriptCommands, AFormulaThatIsMendedComputesThoughTheMistypedOneIsStillThere)
{
    // The first run leaves a formula "Twice" without a text, and the second adds another of the
    // same name, which computes 2*10mm. After the undo the name is unique again, so "modify"
    // reaches the first one. It still has Height as its target and sets it to 30mm.
    CheckSession(R"~(parameter Width = 10mm
parameter Height: Length
script Build(p, text) = p.Parent.Relations.CreateFormula "Twice", "", p, text
run Build(Height, "2*Widht")
  ! "CreateFormula" got "Twice", "", an object, "2*Widht". Line 1: Instead of "Widht", write: Width
run Build(Height, "2*Width")
  ! There is another "Twice" already, and texts may mean either one: rename one of them.
print Height
  Height = 20mm
undo
modify Twice = 3*Width
print Height
  Height = 30mm
)~");
}

TEST(ScriptCommands, AMistypedNameLeavesAParameterAsItIs)
{
    // An undeclared name is empty in a script, and an empty value would unset the parameter.
    // Passing it on directly is therefore an error, and Width stays 10mm. An empty value that is
    // really meant still works: Height has no value, so Width becomes <unset>.
    CheckSession(R"~(parameter Width = 10mm
parameter Height: Length
script Widen(p, newWidth) = p.Value = newWidht
run Widen(Width, "20 mm")
  ! Error in the script Widen: Line 1: There is no "newWidht". Write: "newWidth"
modify Widen = p.Parent.Parameters.CreateDimension "Depth", "Length", newWidht
run Widen(Width, "20 mm")
  ! Error in the script Widen: Line 1: There is no "newWidht". Write: "newWidth"
print
  Width = 10mm
  Height = <unset>
modify Widen = p.Value = newWidth
run Widen(Width, Height)
print Width
  Width = <unset>
)~");
}

TEST(ScriptCommands, AScriptTellsOnceOfAMistypedNameThatItCalculatesWith)
{
    // In a sum the empty name counts as 0, so the script goes on: three times 0 plus 0.03 is 30mm.
    // The loop meets the name three times, but the message comes once.
    CheckSession(R"~(parameter Width = 10mm
script Widen(p, newWidth) = For i = 1 To 3 : sum = sum + newWidht : Next : p.Value = sum + 0.03
run Widen(Width, 5)
  ! There is no "newWidht". Write: "newWidth"
print
  Width = 30mm
)~");
}

TEST(ScriptCommands, ARelationThatChangesItsOwnTextFollowsTheNewOne)
{
    // After Change has replaced the text, the rest of the old one must not win: b is 2*5 and c is
    // 3*5, not 7. The undo takes back the new text together with the value. Grow makes its rule
    // longer on each run, so it never settles and is given up as depending on itself. With a = 0,
    // d is 20, the number of "+ 1" that were added before it stopped.
    CheckSession(R"~(parameter a = 1
parameter b = 0
parameter c = 0
parameter d = 0
script Change(name, text) = Qaros.CurrentDocument.Relations.Item(name).Modify text
rule b = a if a > 2 { Change.Run("Rule.1", "b = 2*a") b = 7 }
law a, c = c = a if a > 2 { Change.Run("Law.1", "c = 3*a") c = 7 }
set a = 5
print
  a = 5
  b = 10
  c = 15
  d = 0
undo
print b
  b = 1
script Grow() = Set all = Qaros.CurrentDocument.Relations : all.Item("Rule.2").Modify all.Item("Rule.2").Value & " + 1"
rule if a > 2 { Grow.Run() } d = a
set a = 5
  ! "d" is out of date; to compute it, write 'update'
  ! Rule.2: The relation depends on itself
set a = 0
print d
  d = 20
)~");
}

TEST(ScriptCommands, LoopsAndComparisonsMeetSizesThatAreGivenInMillimetres)
{
    // Millimetres turned into metres are not exact in binary, so loops and comparisons need some
    // tolerance. From 0 to 0.12 in steps of 0.02 there are 7 holes; losing the last round to
    // rounding would give 6. 18mm has to match Case 0.018, and 120mm has to equal 0.12. After
    // "Exit For", p still stands for Length and sets it. As an Integer, 0.018 becomes 0, so Width
    // ends as 0mm, with a message.
    CheckSession(R"~(parameter Width = 18mm
parameter Length = 120mm
parameter Pitch = 20mm
parameter Holes = 0
script Count(length, pitch, n) = For x = 0 To length Step pitch : n = n + 1 : Next
run Count(Length, Pitch, Holes)
print Holes
  Holes = 7
script Choose(p, n) = Select Case p : Case 0.018 : n = 1 : Case Else : n = 2 : End Select
run Choose(Width, Holes)
print Holes
  Holes = 1
script Find() = For Each p In Qaros.CurrentDocument.Parameters : If p = 0.12 Then Exit For End If : Next : p = "130mm"
run Find()
changes
  Width = 18mm
  Length = 130mm
  Pitch = 20mm
  Holes = 1
script Double(p) = Dim w As Integer : w = p : p = w * 2
run Double(Width)
  ! "w" holds whole numbers, so that 0.018 has become 0. To keep fractions, declare it as: w As Double
print Width
  Width = 0mm
)~");
}

TEST(ScriptCommands, AnErrorThatTheScriptHandlesIsNotShown)
{
    // After "On Error Resume Next" three statements fail unseen: the text "wide", the mass for a
    // length and the division. The script reads the first cause from Err and ends with 20mm. "On
    // Error GoTo 0" ends this, so the next failure is shown and stops the script, while the 25mm
    // set before it remain.
    CheckSession(R"~(parameter Width = 18mm
parameter Note = "none"
script Try(p, note) = On Error Resume Next : p = "wide" : note = Err.Description : p.Valuate "3 kg" : p = p / 0 : p = 0.02
run Try(Width, Note)
print
  Width = 20mm
  Note = The parameter "Width" can't take the value wide.
undo
print
  Width = 18mm
  Note = none
script Stop(p) = On Error Resume Next : p = "25mm" : On Error GoTo 0 : p = "wide"
run Stop(Width)
  ! Error in the script Stop: Line 1: The parameter "Width" can't take the value wide.
print Width
  Width = 25mm
)~");
}
