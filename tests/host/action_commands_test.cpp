/*
 * Checks actions, which are named texts with typed arguments, through whole sessions with the
 * program. The cases cover running them, from the command line and from rules, reactions and other
 * actions, how arguments are matched, and which mistakes are refused or only reported. The state
 * carries on from command to command, so the numbers printed at the end also prove that refused
 * commands changed nothing. Commands without an indented answer have to be silent, or the
 * comparison fails.
 */
#include "Session.h"

#include <gtest/gtest.h>

// The run takes Width from 10 to 15mm, and the formula follows to 30mm; one undo takes both back.
// After reopening, Width is passed as its own increment: 10 + 10 = 20mm, so Height is 40mm.
TEST(ActionCommands, AnActionRunsWithValuesInOneStep)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Height: Length
formula Height = 2*Width
action Widen(by : #In Length) = if by > 0mm { Width = Width + by }
relations
  Formula.1: Height = 2*Width
  Widen(by : #In Length): if by > 0mm { Width = Width + by }
print Width
  Width = 10mm
run Widen(5 mm)
changes
  Width = 15mm
  Height = 30mm
undo
print
  Width = 10mm
  Height = 20mm
reopen
run Widen(Width)
print Height
  Height = 40mm
)~");
}

// The four undos take back the deletion, the run, the renaming and the new text. Set then gives
// 3mm by its first text, where the modified one would give 6mm. Two more undos remove that run and
// the action itself.
TEST(ActionCommands, ActionsComeAndGoWithUndo)
{
    CheckSession(R"~(parameter Width = 10mm
action Set(x : #Out Length, `by how` : #In Length) = x = `by how`
modify Set = x = 2*`by how`
rename Set = My action
relations
  My action(x : #Out Length, `by how` : #In Length): x = 2*`by how`
run My action(Width, 3mm)
print Width
  Width = 6mm
delete My action
relations
undo
undo
undo
undo
run Set(Width, 3mm)
print Width
  Width = 3mm
undo
undo
run Set(Width, 3mm)
  ! there is no action or script "Set"
)~");
}

// Though it learns what the first items measure.
TEST(ActionCommands, ARunThatChangesNoValueIsNoStep)
{
    // Refill replaces the list by an equal copy. The undo must therefore reach the `set` before it
    // and leave an empty list; if the run were a step, List(1, 5mm) would still be there.
    CheckSession(R"~(parameter Sizes: List
action Refill() = Sizes = Copy(Sizes)
set Sizes = List(1, 5mm)
run Refill()
undo
print
  Sizes = List()
)~");
}

// Wrong counts, units and kinds of value are refused before the text runs, and so is an expression
// such as 2*Width. Only the last run counts: 2*(10 + 5) = 30mm.
TEST(ActionCommands, ValuesMustFitTheArguments)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Load = 5kg
action Widen(by : #In Length, factor : #In Real) = Width = factor*(Width + by)
run Widen()
  ! write: run Widen(by : #In Length, factor : #In Real)
run Widen(5mm, 2, 3)
  ! write: run Widen(by : #In Length, factor : #In Real)
run Widen(5kg, 2)
  ! 5kg doesn't fit "by : #In Length"
run Widen(Load, 2)
  ! Load doesn't fit "by : #In Length"
run Widen("5mm", 2)
  ! "5mm" doesn't fit "by : #In Length"
run Widen(2*Width, 2)
  ! "2*Width" is a formula; only values and parameters can stand here
run Widen(width, 2)
  ! there is no parameter "width"; write: Width
run Widen(5mm, 2)
print Width
  Width = 30mm
)~");
}

// Sum counts down a copy, 4 + 3 + 2 + 1 = 10, while Count stays 4. An #In argument can't be
// assigned, nor serve as a loop's variable or take another call's result. The items of a list
// passed as #In can change all the same: Fill appends 3, replaces it by 4, and Loads shows it.
TEST(ActionCommands, OnlyWhatComesOutChangesForTheCaller)
{
    CheckSession(R"~(parameter Count = 4
parameter Total = 0
parameter Loads: List
action Sum(n : #In Integer, s : #Out Integer) = s = 0 let i = 1 for i while n > 0 { s = s + n n = n - 1 }
  ! Line 1: An #In argument can't be changed. Write #InOut, or go on with a copy: let copy (Integer) copy = n
action Sum(n : #In Integer, s : #Out Integer) = let copy (Integer) copy = n s = 0 let i = 1 for i while copy > 0 { s = s + copy copy = copy - 1 }
run Sum(Count, Total)
print
  Count = 4
  Total = 10
  Loads = List()
modify Sum = for n while n < 9 { s = n }
  ! Line 1: An #In argument can't be changed. Write #InOut, or go on with a copy: let copy (Integer) copy = n
modify Sum = List(1, 2).Compute("+", "Integer", "x", n)
  ! Line 1: An #In argument can't be changed. Write #InOut, or go on with a copy: let copy (Integer) copy = n
modify Sum = let n = 3 s = n
  ! Line 1: There is a "n" already. Give the variable another name.
action Half(`my load` : #InOut Real) = `my load` = `my load`/2
action Call(`my load` : #In Real) = Half.Run(`my load`)
  ! Line 1: An #In argument can't be changed. Write #InOut, or go on with a copy: let copy (Real) copy = `my load`
action Fill(l : #In List) = l.Append(3) l[1] = 4
run Fill(Loads)
print Loads
  Loads = List(4)
)~");
}

// A value, an expression or a list's item can't take a result, but a parameter, a local variable
// and a formula's Activity can. Take switches the formula off first, so Next stays at 8 + 1 = 9
// although Count becomes 2*5 = 10.
TEST(ActionCommands, WhatComesOutNeedsAPlace)
{
    CheckSession(R"~(parameter Count = 4
parameter Next = 0
parameter Counts: List
formula Next = Count + 1
set Counts = List(Count)
action Double(n : #InOut Integer) = n = 2*n
action Switch(isOn : #Out Boolean) = isOn = false
action Add(l : #InOut List) = l.Append(3)
run Double(5)
  ! "n : #InOut Integer" gives a value back; write a parameter there
run Double(Count)
print Count
  Count = 8
action Refused() = Double.Run(5)
  ! Line 1: The argument "n" gives a value back. Use a parameter or variable there.
action Refused() = Double.Run(Count + 1)
  ! Line 1: The argument "n" gives a value back. Use a parameter or variable there.
action Refused() = Double.Run(Counts[1])
  ! Line 1: The argument "n" gives a value back. Use a parameter or variable there.
action Take() = Switch.Run(Formula.1.Activity) let k = 5 Double.Run(k) Count = k Add.Run(Counts)
run Take()
print
  Count = 10
  Next = 9
  Counts = List(Count, 3)
)~");
}

// A Real result may go into a Length, but not into an Integer, nor an Area into a Length. The
// accepted calls give 9/2 = 4.5 for Height and 10/2 = 5mm for Width. Count keeps its formula's 6,
// since the run on it is refused.
TEST(ActionCommands, WhatComesOutFitsWhatTakesIt)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Height = 1mm
parameter Count = 7
action Half(x : #In Real, y : #Out Real) = y = x/2
action Square(x : #In Length, y : #Out Area) = y = x**2
rule let k = 0 Half.Run(9, k) Height = k*1mm
  ! Line 1: The argument "y" gives back a value of type Real, but "k" has the type Integer. Use a parameter or variable of type Real.
rule let k (Real) Half.Run(9, k) Height = k*1mm
rule Square.Run(Width, Height)
  ! Line 1: The argument "y" gives back a value of type Area, but "Height" has the type Length. Use a parameter or variable of type Area.
run Square(Width, Height)
  ! The argument "y" gives back a value of type Area, but "Height" has the type Length. Use a parameter or variable of type Area.
run Half(Width, Width)
formula Count = 2*3
run Half(9, Count)
  ! The argument "y" gives back a value of type Real, but "Count" has the type Integer. Use a parameter or variable of type Real.
print
  Width = 5mm
  Height = 4.5mm
  Count = 6
)~");
}

// The second rule changes Half's result from Integer to Real behind the first rule's back. That
// rule goes on: with From at 9, Half gives 4.5 and the Integer Count shows 4. The same kind of
// call in a new text is refused, with commands that would make Count a Real.
TEST(ActionCommands, WhatCallsAnActionGoesOnThoughThatGivesDecimalsBackByNow)
{
    CheckSession(R"~(parameter From = 4
parameter Count = 0
action Half(x : #In Real, y : #Out Integer) = y = int(x/2)
rule Half.Run(From, Count)
rule Half.Body = "y = x/2" Half.Signature = "(x : #In Real, y : #Out Real) : #Void"
set From = 7
reopen
set From = 9
print Count
  Count = 4
modify Rule.1 = Half.Run(2*From, Count)
  ! Line 1: The argument "y" gives back a value of type Real, but "Count" has the type Integer. Use a parameter or variable of type Real. Or write 'delete Count', then 'parameter Count: Real = 4', then 'modify Rule.1 = Half.Run(2*From, Count)'
)~");
}

// Units are followed through expressions, Real variables and nested calls, even into a branch that
// wouldn't run, as L is 10mm and not above 20mm. In the accepted rule, 10mm*0.001*100 is 1mm,
// which Begin doubles to 2mm. A Real argument takes any unit, so Note gets 6kg and stores 6. The
// relations list only what was accepted.
TEST(ActionCommands, NoTextGivesAnActionWhatItsArgumentDoesNotMeasure)
{
    CheckSession(R"~(parameter m = 3kg
parameter L = 10mm
parameter dT = 100K
parameter Total = 0mm
parameter Noted: Real
action Add(x : #In Length) = Total = Total + x
rule Add.Run(m)
  ! Line 1: The units don't fit: Mass and Length.
rule Add.Run(2*m)
  ! Line 1: The units don't fit: Mass and Length.
rule let x (Real) x = 2*m if L > 20mm { Add.Run(x) }
  ! Line 1: The units don't fit: Mass and Length.
reaction L = Add.Run(2*m)
  ! Line 1: The units don't fit: Mass and Length.
action Begin(x : #In Mass) = Add.Run(2*x)
  ! Line 1: The units don't fit: Mass and Length.
action Begin(x : #In Length) = Add.Run(2*x)
modify Begin = Add.Run(x*x)
  ! Line 1: The units don't fit: Area and Length.
rule Begin.Run(L*0.001*dT)
  ! Line 1: The units don't fit: m.K and Length. Write: dT/1K for a difference, (dT - 0degC)/1K for a temperature in degC
rule Begin.Run(L*0.001*dT/1K)
print Total
  Total = 2mm
action Note(x : #In Real) = Noted = x/1kg
rule Note.Run(2*m)
relations
  Add(x : #In Length): Total = Total + x
  Begin(x : #In Length): Add.Run(2*x)
  Rule.1: Begin.Run(L*0.001*dT/1K)
  Note(x : #In Real): Noted = x/1kg
  Rule.2: Note.Run(2*m)
print Noted
  Noted = 6
)~");
}

// An existing call with a unit that no longer fits is reported but still runs. From Runs = 0,
// setting m to 4kg makes 1 and to 5kg makes 2; undo and redo end at 2 again, and reopening repeats
// the message without counting. A new text with the same mistake is refused.
TEST(ActionCommands, WhatCallsAnActionGoesOnThoughThatDeclaresAnotherUnit)
{
    CheckSession(R"~(parameter m = 3kg
parameter Runs = 0
action Count(x : #In Mass) = Runs = Runs + 1
rule Count.Run(2*m)
rule Count.Body = "a1 = a1 + 1" Count.Signature = "(x : #In Length) : #Void"
  ! Rule.1: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
set Runs = 0
set m = 4kg
reopen
  qareval: Rule.1: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
set m = 5kg
undo
redo
print Runs
  Runs = 2
modify Rule.1 = Count.Run(3*m)
  ! Line 1: The units don't fit: Mass and Length.
)~");
}

// Whoever takes the advice gets what was meant.
TEST(ActionCommands, WhatIsGivenForANumberFitsWhatTheTextDoesWithIt)
{
    // A Real argument has no unit of its own, so mistakes show only with the values of a run. They
    // are reported and the text is used anyway, which is why some runs are undone before the
    // corrected text is tried. That gives 20 + 1 = 21mm, 3*1mm = 3mm, 4kg/1kg = 4 and 30.4deg
    // rounded to 30deg. For Raise, the exponent decides: 2 makes an Area, 3 a Volume.
    CheckSession(R"~(parameter Width = 20mm
parameter Mass = 1kg
parameter Count: Real
action Half(x : #In Real, y : #Out Real) = y = x/2
run Half(Width, Mass)
  ! Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
run Half(Width, Mass)
  ! Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
action Grow(p : #InOut Real) = p = p + 1
run Grow(Width)
  ! Grow: Line 1: The units can't be combined: Length + plain number. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
undo
modify Grow = p = p + 1mm
run Grow(Width)
print Width
  Width = 21mm
action Widen(`by how` : #In Real) = Width = `by how`
run Widen(3)
  ! Widen: Line 1: The units don't fit: plain number and Length. The text is used all the same, as if 5 were 5m. Write: `by how`*1mm
modify Widen = Width = `by how`*1mm
run Widen(3)
print Width
  Width = 3mm
action Weigh(m : #In Real) = Count = m
run Weigh(Mass)
  ! Weigh: Line 1: The units don't fit: Mass and plain number. The text is used all the same, as if 5kg were 5. Write: m/1kg
modify Weigh = Count = m/1kg
set Mass = 4kg
run Weigh(Mass)
print Count
  Count = 4
parameter Slope = 30.4deg
action Round(x : #InOut Real) = x = round(x)
run Round(Slope)
  ! Round: Line 1: Angles count in radians here. Instead of "round(x)", write: round(x, "deg", 0)
undo
modify Round = x = round(x, "deg", 0)
run Round(Slope)
print Slope
  Slope = 30deg
action Raise(x : #In Real, n : #In Integer, y : #Out Real) = y = x**n
parameter Area: Area
run Raise(Width, 2, Area)
run Raise(Width, 3, Area)
  ! Raise: Line 1: The units don't fit: Volume and Area. The text is used all the same, as if 5m3 were 5m2.
)~");
}

// Once told, a rule or reaction stays silent when Width changes again. The message returns after
// reopening, with a new text, or when a list's item goes from a fitting unit back to a wrong one.
// A plain 0 needs no unit, unlike 5. In the end Half squares 40mm, which is 0.0016m2.
TEST(ActionCommands, TextsAreToldOnceWhatTheyGiveToNumbersWrongly)
{
    CheckSession(R"~(parameter Width = 20mm
parameter Height: Length
parameter Area: Area
parameter Mass = 1kg
parameter Masses: List
set Masses = List(Width)
action Half(x : #In Real, y : #Out Real) = y = x/2
rule Half.Run(2*Width, Mass)
  ! Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
set Width = 30mm
reopen
  qareval: Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
modify Rule.1 = let w (Real) w = Width Half.Run(w, Mass)
  ! Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
modify Rule.1 = Half.Run(Masses[1], Mass)
  ! Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
set Masses = List(3kg)
set Masses = List(Width)
  ! Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
delete Rule.1
reaction Width = Half.Run(Width, Mass)
  ! Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
set Width = 40mm
action Outer(x : #In Real) = if x <> 0*x { Half.Run(x, Mass) }
run Outer(Mass)
run Outer(Width)
  ! Half: Line 1: The units don't fit: Length and Mass. The text is used all the same, as if 5m were 5kg.
delete Reaction.1
action Widen(by : #In Length) = Width = Width + by
action Begin() = Widen.Run(5)
  ! A number needs its unit, as in 5mm.
  ! Instead of "Widen.Run(5)", write: Widen.Run(5mm)
action Go() = Widen.Run(0) Widen.Run(5mm)
rule Half.Run(Width, Height)
modify Half = y = x*x
  ! Half: Line 1: The units don't fit: Area and Length. The text is used all the same, as if 5m2 were 5m.
modify Rule.1 = Half.Run(Width, Area)
print Area
  Area = 0.0016m2
)~");
}

// Go reports Note's mistake when it is made, so its first run is silent. A different mistake in
// Note's new text is news again: Go tells it at its next run, the rule at once, since the change
// makes it run. The corrected text gives 6mm/2/1mm = 3.
TEST(ActionCommands, WhatIsWrongWithANewTextIsToldToThoseWhoKnewTheFormerMistake)
{
    CheckSession(R"~(parameter Width = 5mm
parameter Count: Real
action Note(x : #In Real) = Count = x + 2
action Go() = Note.Run(Width)
  ! Note: Line 1: The units can't be combined: Length + plain number. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
run Go()
modify Note = Count = x/2
run Go()
  ! Note: Line 1: The units don't fit: Length and plain number. The text is used all the same, as if 5m were 5. Write: x/2/1mm
modify Note = Count = x + 2
rule Note.Run(Width)
  ! Note: Line 1: The units can't be combined: Length + plain number. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
set Width = 6mm
modify Note = Count = x/2
  ! Note: Line 1: The units don't fit: Length and plain number. The text is used all the same, as if 5m were 5. Write: x/2/1mm
modify Note = Count = x/2/1mm
print Count
  Count = 3
)~");
}

// No message is expected here, so one would fail the test. Width goes from 20 to 40mm, Load to 3N,
// and Height becomes the larger length, 40mm. Swap then trades 40mm for 2m, hence 2000mm. Rise
// gives 0.5 for 30deg and for the same angle in radians. Comparing with a plain 0, or taking the
// maximum with it, is fine for any unit.
TEST(ActionCommands, NumbersTakeQuantitiesInSilence)
{
    CheckSession(R"~(parameter Width = 20mm
parameter Height = 8mm
parameter Load = 30N
parameter Arm = 2m
parameter Slope = 30deg
parameter Ratio: Real
action Scale(p : #InOut Real, k : #In Real) = p = k*p
run Scale(Width, 2)
run Scale(Load, 10%)
action Larger(p : #In Real, q : #In Real, y : #Out Real) = y = max(p, q) if y < 0 { y = 0 }
run Larger(Width, Height, Height)
action Share(p : #In Real, q : #In Real, y : #Out Real) = y = p/q
run Share(Width, Height, Ratio)
action Turns(F : #In Real, r : #In Real, y : #Out Real) = y = F*r/1Nm
run Turns(Load, Arm, Ratio)
action Swap(p : #InOut Real, q : #InOut Real) = let kept (Real) kept = p p = q q = kept
run Swap(Width, Arm)
action Rise(a : #In Real, y : #Out Real) = y = sin(a)
run Rise(Slope, Ratio)
run Rise(0.5235987755982988, Ratio)
action Clip(p : #InOut Real) = let least (Real) least = 0 if p <= 0 or 0 == p { p = least } p = max(p, 0)
run Clip(Width)
rule Clip.Run(Load)
print
  Width = 2000mm
  Height = 40mm
  Load = 3N
  Arm = 40mm
  Slope = 30deg
  Ratio = 0.5
)~");
}

// Only the parameter and one version of Widen are accepted. Two undos therefore take back
// everything and the third finds nothing, which proves that no refused command left a step behind.
TEST(ActionCommands, ATextWithAMistakeMakesAndChangesNothing)
{
    CheckSession(R"~(parameter Width = 10mm
action Widen(by : #In Length) = Width = Width + to
  ! Line 1: There is no parameter or variable named "to" here.
action Widen(by : #Into Length) = Width = Width + by
  ! write 'action Widen(by : #In Length) = Width = Width + by'
action Widen(by) = Width = Width + by
  ! write 'action Widen(by : #In Length) = Width = Width + by'
action Widen(by : #In Lenght) = Width = Width + by
  ! there is no type Lenght; write: Length
action Widen(n : #In Integer, by : #In `length`) = Width = Width + n*by
  ! there is no type length; write: Length
action Widen(by : #In Length, by : #In Length) = Width = Width + by
  ! "by" stands twice among the arguments
action Widen = Width = 3mm
  ! write 'action Widen() = Width = 3mm'
action Widen(by : #In Length = Width = Width + by
  ! write: action NAME(ARGUMENTS) = BODY
action Width() = Width = 3mm
  ! there is a parameter "Width" already
action Widen() = Width = Width + 1mm
modify Widen = Width = by
  ! Line 1: There is no parameter or variable named "by" here.
script Widen() = x = 1
  ! there is an action "Widen" already
relations
  Widen(): Width = Width + 1mm
undo
undo
undo
  ! there is nothing to undo
)~");
}

// An action is unknown while its first text is checked, so it is made empty and then modified; the
// two quoted lines are the advice, taken literally. The name "ply" is merely the end of
// "Multiply", so it must not bring up that advice. The runs give 5! = 120 and 3!*120 = 720, and
// endless recursion ends in an error.
TEST(ActionCommands, AnActionCallsItselfOnceItExists)
{
    CheckSession(R"~(parameter Product = 1
action Multiply(k : #In Integer) = if k > 1 { Product = k*Product Multiply(k - 1) }
  ! Line 1: There is no function "Multiply". To call itself, an action has to exist: write 'action Multiply(k : #In Integer) =', then 'modify Multiply = if k > 1 { Product = k*Product Multiply.Run(k - 1) }'
action ply() = Multiply.Run(5)
  ! Line 1: There is no parameter or variable named "Multiply" here.
'action Multiply(k : #In Integer) ='
'modify Multiply = if k > 1 { Product = k*Product Multiply.Run(k - 1) }'
run Multiply(5)
print
  Product = 120
reopen
run Multiply(3)
print
  Product = 720
modify Multiply = Multiply.Run(k)
run Multiply(1)
  ! Line 1: The evaluation failed. Multiply: The text runs itself again and again.
)~");
}

// Share sets Width to 1mm before it divides by 0, and one undo brings back 10mm. Share still
// exists afterwards, as the rule can call it, so the undo took back the failed run and not the
// action. The rule itself fails only once Load exceeds 5.
TEST(ActionCommands, AFailureIsAnErrorWithNameLineAndCauseAndIsTakenBackInOneStep)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Load = 5
action Share(by : #In Real) = Width = 1mm Width = 1mm/by
run Share(0)
  ! Line 1: The evaluation failed. Share: Division by zero.
undo
print Width
  Width = 10mm
rule if Load > 5 { Share.Run(0) }
set Load = 6
  ! Line 1: The evaluation failed. Share: Division by zero.
)~");
}

// A new document starts its scripts at once; after reopening they need `allow`, which holds until
// `refuse`. The refusal concerns the script alone: the second run still doubles Width, from 2 to
// 4mm.
TEST(ActionCommands, OfAnOpenedDocumentStartNoScriptUntilTheyAreAllowed)
{
    CheckSession(R"~(parameter Width = 1mm
script Greet() = MsgBox "hi"
action Widen() = Width = 2*Width Greet.Run()
run Widen()
  ! hi
reopen
  qareval: "Widen" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
run Widen()
  ! "Widen" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
print Width
  Width = 4mm
allow
run Widen()
  ! hi
refuse
run Widen()
  ! "Widen" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
)~");
}

// Running an action must not be taken for a circle just because a list that it changes contains
// it. Note sets Width to 5, and Start adds 1 before and after reopening, with one run undone and
// repeated: 7. Twice and Thrice each get to Begin once, which makes 9. Thrice appends Begin, then
// Twice appends Begin and Begin appends Start, the last three items.
TEST(ActionCommands, ActionsRunThoughAListHasThemThatTheyChange)
{
    CheckSession(R"~(parameter Width = 0
parameter Actions: List
action Widen() = Width = Width + 1
action Note() = Actions.Append(Widen) Width = 5
action Start() = Widen.Run()
run Note()
run Start()
reopen
run Start()
undo
run Start()
print
  Width = 7
  Actions = List(Widen)
action Begin() = Actions.Append(Start) Width = Width + 1
action Twice() = Actions.Append(Begin) Begin.Run()
run Twice()
action Thrice() = Actions.Append(Begin) Twice.Run()
run Thrice()
print
  Width = 9
  Actions = List(Widen, Begin, Start, Begin, Begin, Start)
)~");
}
