/*
 * Plays command sessions and compares the messages that failing relations give. In the transcript
 * for CheckSession, unindented lines are commands, with $ for the shell, and the indented lines
 * below them are the answer expected, so a command with nothing below it must stay silent.
 * Messages begin with "!" during the session and with "qareval:" when the document is opened. The
 * commands of a transcript share one document, so each builds on what the earlier ones left.
 */
#include "Session.h"

#include <gtest/gtest.h>

#include <string>

// Each failure is told once, with its relation, its line and its cause.

TEST(FailureMessages, EachCauseIsToldAlsoBehindAnotherOneInItsLine)
{
    // Two causes inside one expression count as well: in sqrt(sqrt(-1) + u) the inner root fails
    // and u has no value, and neither may hide the other.
    CheckSession(R"(parameter b: Real
parameter u: Real
check b > 2
rule b = 1/0 Check.1.Result = false
  ! Line 1: The rule "Rule.1" failed. Division by zero.
  ! Line 1: The rule "Rule.1" failed. The attribute "Result" of the object Check.1 can't be changed.
delete Rule.1
rule b = 1/0 b = sqrt(2*u)
  ! Line 1: The rule "Rule.1" failed. Division by zero.
  ! Line 1: The rule "Rule.1" failed. "u" has no value.
modify Rule.1 = b = sqrt(sqrt(-1) + u)
  ! Line 1: The rule "Rule.1" failed. The argument lies outside the domain of the function sqrt
  ! Line 1: The rule "Rule.1" failed. "u" has no value.
)");
}

TEST(FailureMessages, NamesStandWithoutTheBackQuotesOfTexts)
{
    // A name with a blank needs back quotes in a relation's text. The last statement reads the
    // parameter that it writes, hence the hint about its last value.
    CheckSession(R"(parameter Is open: Boolean
parameter My width = 3
rule if `Is open` { `My width` = 2 }
  ! Line 1: The rule "Rule.1" failed. "Is open" has no value.
set Is open = false
modify Rule.1 = if `Is open` { `My width` = 2 } `My width` = `My width` + 1
  ! In "Rule.1", where no branch sets "My width" first, it goes on from its last value.
)");
}

TEST(FailureMessages, ATextThatIsRefusedSaysWhyAlone)
{
    CheckSession(R"(parameter b: Real
check b > 2
rule Check.1.Body = "a1 >"
  ! Line 1: The rule "Rule.1" failed. Line 1: This text can't be understood. A value is expected here, not the end of the text.
rule Check.1.SetAttributeString("Body", "a1 >")
  ! Line 1: The rule "Rule.2" failed. Line 1: This text can't be understood. A value is expected here, not the end of the text.
)");
}

TEST(FailureMessages, ATextThatIsNoQuantitySaysSoAlone)
{
    // The text is calculated, so 2*7mm gives 14mm. 5kg can be calculated too but is a Mass, and
    // only then does the message add the type found.
    CheckSession(R"(parameter T = "5mm"
parameter L: Length
formula L = T.ToDimension("Length")
set T = M12
  ! Line 1: The formula "Formula.1" failed. The text "M12" can't be read as the number or quantity that is needed here
set T = 5kg
  ! Line 1: The formula "Formula.1" failed. The text "5kg" can't be read as the number or quantity that is needed here; 5kg has the type Mass
set T = 1mm/0
  ! Line 1: The formula "Formula.1" failed. The text "1mm/0" can't be read as the number or quantity that is needed here
set T = 2*7mm
print L
  L = 14mm
)");
}

TEST(FailureMessages, UnitsThatOnlyTheValuesTellAreToldOnce)
{
    // A List doesn't say what its items measure, so the mismatch shows only once 1kg arrives from
    // GetItem or Sum. The relation then fails instead of using the number all the same.
    CheckSession(R"(parameter w: Length
parameter L: List
set L = List(1kg)
formula w = L.GetItem(1)
  ! Line 1: The formula "Formula.1" failed. The units don't fit: Mass and Length.
check w < L.Sum() + 2mm
  ! Line 1: The check "Check.1" could not be evaluated. The units can't be combined: Mass + Length.
)");
}

// A value that doesn't exist yet, and other ones, may measure something else.
TEST(FailureMessages, UnitsThatOtherValuesTellAreToldOnce)
{
    // With Holes at 4, 300mm/4/1mm gives 75. The units of the second formula depend on the item:
    // Holes = 3 repeats no message for the same mismatch, List(300) ends it with 300/3 = 100, and
    // the next List(300mm) brings it back, so it is told again.
    CheckSession(R"~(parameter Holes = 0
parameter Pitch = 0.0
formula Pitch = 300mm/Holes
  ! Line 1: The formula "Formula.1" failed. Division by zero.
  ! Formula.1: Line 1: The units don't fit: Length and plain number. The text is used all the same, as if 5m were 5. Write: 300mm/Holes/1mm
set Holes = 4
modify Formula.1 = 300mm/Holes/1mm
print Pitch
  Pitch = 75
parameter Items: List
set Items = List(300mm)
parameter Part = 0.0
set Holes = 0
  ! Line 1: The formula "Formula.1" failed. Division by zero.
formula Part = Items.GetItem(1)/Holes
  ! Line 1: The formula "Formula.2" failed. Division by zero.
set Holes = 4
  ! Formula.2: Line 1: The units don't fit: Length and plain number. The text is used all the same, as if 5m were 5. Write: Items.GetItem(1)/Holes/1mm
set Holes = 3
set Items = List(300)
print Part
  Part = 100
set Items = List(300mm)
  ! Formula.2: Line 1: The units don't fit: Length and plain number. The text is used all the same, as if 5m were 5. Write: Items.GetItem(1)/Holes/1mm
)~");
    // The unit of d**n depends on the value of n: 2 gives an Area, 3 a Volume. The last entry
    // holds two commands, but only its law may give the message.
    const char* const readers[] = {"formula A = d**n", "rule A = d**n", "check d**n > 3mm2",
                                   "law d, A = A = d**n\nformula B = Law.1.Evaluate(20mm)"};
    for (const std::string reader : readers) {
        const bool isCheck = reader.starts_with("check");
        const std::string relation = isCheck                      ? "Check"
                                     : reader.starts_with("rule") ? "Rule"
                                     : reader.starts_with("law")  ? "Law"
                                                                  : "Formula",
                          mistake = "! " + relation + ".1: Line 1: The units " +
                                    (isCheck ? "can't be combined: Volume > Area. The text is used all the same, as if "
                                               "5m2 were 5m3."
                                             : "don't fit: Volume and Area. The text is used all the same, as if 5m3 "
                                               "were 5m2.");
        // Only the step to n = 3 brings a message. d = 20mm keeps the same mismatch and n = 2 ends
        // it, so these must stay silent. The joined string lives until the call returns, which
        // keeps c_str() valid.
        CheckSession(("parameter d = 10mm\nparameter n = 2.0\nparameter A: Area\nparameter B: Area\n" + reader +
                      "\nset n = 3\n  " + mistake + "\nset d = 20mm\nset n = 2\nset d = 10mm\n")
                         .c_str());
    }
}

TEST(FailureMessages, ARefusedValueIsToldWithWhatComputedIt)
{
    // The limits of 50mm outlive the rule that sets them. Whatever computed the value leads the
    // message, and a direct set has nothing in front. The symmetric relation gives 3*20mm + 4 =
    // 64mm and then 3*17mm + 4 = 55mm, with the bare 4 counted in mm.
    CheckSession(R"~(parameter W = 20mm
parameter V: Length
parameter x = 10mm
rule W.SuperiorRange = 50mm V.SuperiorRange = 50mm
delete Rule.1
formula W = 2*x
formula V = 3*x
set x = 30mm
  ! Formula.1: Line 1: The parameter "W" can't take the value 60mm; the largest is 50mm.
  ! Formula.2: Line 1: The parameter "V" can't take the value 90mm; the largest is 50mm.
delete Formula.1
delete Formula.2
rule W = 2*x
  ! Rule.1: Line 1: The parameter "W" can't take the value 60mm; the largest is 50mm.
reaction x = V = 80mm
action Widen() = V = 70mm
set x = 20mm
  ! Reaction.1: Line 1: The parameter "V" can't take the value 80mm; the largest is 50mm.
run Widen()
  ! Widen: Line 1: The parameter "V" can't take the value 70mm; the largest is 50mm.
set V = 60mm
  ! The parameter "V" can't take the value 60mm; the largest is 50mm.
delete Reaction.1
symmetric V = 3*x + 4
  ! Symmetric relation.1: The parameter "V" can't take the value 64mm; the largest is 50mm.
set x = 17mm
  ! Symmetric relation.1: The parameter "V" can't take the value 55mm; the largest is 50mm.
)~");
}

// The text computes all the same, so it must not be forgotten.
TEST(FailureMessages, UnitsThatDontFitAreToldHoweverTheTextCameAndEachTimeTheDocumentOpens)
{
    // In Fill, a1 stands for w. Behind each $ line the document is opened anew, so the mistakes it
    // holds by then are told again: two at first, and three once the script has made F.
    CheckSession(R"~(parameter w: Length
parameter m = 1kg
parameter v: Length
formula w = 1kg
  ! Formula.1: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
modify Formula.1 = 2mm + m
  ! Formula.1: Line 1: The units can't be combined: Length + Mass. The text is used all the same, as if 5kg were 5m.
rule Formula.1.Body = "1kg"
  ! Formula.1: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
action Fill() = w = 3mm
rule Fill.Body = "a1 = 2kg" Fill.Signature = "() : #Void"
  ! Fill: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
$ printf 'Sub main\nSet All = Qaros.CurrentDocument\nAll.Relations.CreateFormula "F", "", All.Parameters.Item("v"), "m"\nEnd Sub\n' >make.vbs
  qareval: Formula.1: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
  qareval: Fill: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
run make.vbs
  ! F: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
$ printf 'New\t2mm\tm\n' >new.txt
  qareval: Formula.1: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
  qareval: Fill: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
  qareval: F: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
import new.txt
  ! Formula.2: Line 1: The units don't fit: Mass and Length. The text is used all the same, as if 5kg were 5m.
)~");
}

TEST(FailureMessages, ARelationWhoseUnitsDontFitIsMarkedUntilItsTextIsMended)
{
    // The check is true at first because the bare 30 counts as 30m, and 40mm is less; with 30mm it
    // is false. undo takes back only the mending of the check, so that alone is told on opening.
    // The inactive constraint keeps its mark in the list but gives no message.
    CheckSession(R"~(parameter B = 40mm
parameter A = 50mm
check B < 30
  ! Instead of "B < 30", write: B < 30mm
  ! Check.1: Line 1: The units can't be combined: Length  <  plain number. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
print Check.1
  Check.1 = true
constraint A <= 60
  ! Instead of "A <= 60", write: A <= 60mm
  ! Optimisation constraint.1: Line 1: The units can't be combined: Length <= plain number. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
reaction B = if A > 5 { A = 1mm }
  ! Instead of "if A > 5 { A = 1mm }", write: if A > 5mm { A = 1mm }
  ! Reaction.1: Line 1: The units can't be combined: Length > plain number. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
action Fill(x : #In Length) = if x > 5 { A = x }
  ! Instead of "if x > 5 { A = x }", write: if x > 5mm { A = x }
  ! Fill: Line 1: The units can't be combined: Length > plain number. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
set Optimisation constraint.1\Activity = false
relations
  Check.1 (units don't fit): B < 30
  Optimisation constraint.1 (inactive, units don't fit): A <= 60
  Reaction.1 (units don't fit): B = if A > 5 { A = 1mm }
  Fill(x : #In Length) (units don't fit): if x > 5 { A = x }
modify Reaction.1 = if A > 5mm { A = 1mm }
modify Fill = if x > 5mm { A = x }
modify Check.1 = B < 30mm
undo
reopen
  qareval: Check.1: Line 1: The units can't be combined: Length  <  plain number. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
modify Check.1 = B < 30mm
reopen
relations
  Check.1: B < 30mm
  Optimisation constraint.1 (inactive, units don't fit): A <= 60
  Reaction.1: B = if A > 5mm { A = 1mm }
  Fill(x : #In Length): if x > 5mm { A = x }
print Check.1
  Check.1 = false
)~");
}

// Others may have read its old value in the meantime.
TEST(FailureMessages, AFormulaThatFailedBetweenTwoValuesIsTold)
{
    // At the end B is 10/(6 - 5) = 10 and shows no failure. Read was assigned while A was 5 and B
    // had no value, so it stays unset, and only the message explains why.
    CheckSession(R"~(parameter A = 1
parameter B: Real
parameter Read: Real
formula B = 10/(A - 5)
action Pass() = A = 5 Read = B A = 6
run Pass()
  ! Line 1: The formula "Formula.1" failed. Division by zero.
print
  A = 6
  B = 10
  Read = <unset>
)~");
}

TEST(FailureMessages, WhatCannotBeEvaluatedIsToldAgainWhenTheDocumentOpens)
{
    // The formula's failure is told under the name of Law.1, where the division fails. x has no
    // value in the whole session, so y has none either, whatever a is.
    CheckSession(R"~(parameter a = 1.0
parameter b: Real
parameter x: Real
parameter y: Real
law x, y = y = x/a
formula b = a + Law.1.Evaluate(3)
check 1/a > 0.5
constraint 1/a < 5
set a = 0.0
  ! Line 1: The evaluation failed. Law.1: Division by zero.
  ! Line 1: The check "Check.1" could not be evaluated. Division by zero.
  ! Line 1: The evaluation failed. Optimisation constraint.1: Division by zero.
print
  a = 0
  b = <unset>
  x = <unset>
  y = <unset>
  Check.1 = <unset>
  Optimisation constraint.1 = <unset>
reopen
  qareval: Line 1: The evaluation failed. Law.1: Division by zero.
  qareval: Line 1: The check "Check.1" could not be evaluated. Division by zero.
  qareval: Line 1: The evaluation failed. Optimisation constraint.1: Division by zero.
print
  a = 0
  b = <unset>
  x = <unset>
  y = <unset>
  Check.1 = <unset>
  Optimisation constraint.1 = <unset>
)~");
}

TEST(FailureMessages, AListWhoseFormulaFailsHasNoItems)
{
    // A failing formula empties the list instead of leaving the old List(2, 6). At a = 0.125 the
    // quotient 1/a is 8, which beats 6 in max.
    CheckSession(R"~(parameter a = 1.0
parameter L: List
formula L = List(2, max(6, 1/a))
set a = 0
  ! Line 1: The formula "Formula.1" failed. Division by zero.
reopen
  qareval: Line 1: The formula "Formula.1" failed. Division by zero.
print L
  L = List()
set a = 0.125
print L
  L = List(2, 8)
)~");
}

TEST(FailureMessages, WhatARuleCannotCalculateHasNoValue)
{
    // A failing assignment doesn't end the rule: at a = 0 the last statement still gives d = 1/(0
    // + 1) = 1. x has no value, so c gets none, and the append is left out, so L keeps its 1. At a
    // = 4, b is 2*(0.25 + 1) = 2.5.
    CheckSession(R"~(parameter a = 1.0
parameter b = 1.0
parameter c = 1.0
parameter d = 1.0
parameter L: List
rule b = 2*(1/a + 1) let x (Real) x = 1/a c = x L.Append(1/a) d = 1/(a+1)
set a = 0
  ! Line 1: The rule "Rule.1" failed. Division by zero.
reopen
print
  a = 0
  b = <unset>
  c = <unset>
  d = 1
  L = List(1)
set a = 4
print
  a = 4
  b = 2.5
  c = 0.25
  d = 0.2
  L = List(1, 0.25)
)~");
}

// Everything behind the list is computed, too.
// Unlike a parameter of the document.
TEST(FailureMessages, AVariableThatRefusesAValueHasNone)
{
    // let w = 0 makes w an Integer, which refuses 1.5. It then has no value, not its old 0, and so
    // Most gets none. Last belongs to the document and keeps 5 when it refuses. Declared as Real,
    // w goes from 0 to 1.5 and 3.5.
    CheckSession(R"~(parameter Items: List
set Items = List(1.5, 3.5)
parameter Most = 5.0
parameter Last = 5.0
rule let w = 0 let i = 1 for i while i <= Items.Size() { if Items.GetItem(i) > w { w = Items.GetItem(i) } } Most = w
  ! Line 1: The rule "Rule.1" failed. A value of type Real can't be assigned to the type Integer. int() cuts off its decimals. Declare the variable with its type: let w (Real)
check Most < 2
print
  Items = List(1.5, 3.5)
  Most = <unset>
  Last = 5
  Check.1 = false
modify Rule.1 = let w (Real) w = 0 let i = 1 for i while i <= Items.Size() { if Items.GetItem(i) > w { w = Items.GetItem(i) } } Most = w
print Most
  Most = 3.5
modify Rule.1 = let w (Real) w = 0 w = Items.GetItem(1) Most = w
set Items = List("wide")
  ! Rule.1: Line 1: The parameter "w" can't take the value wide.
print Most
  Most = <unset>
rule Last = Items.GetItem(1)
  ! Rule.2: Line 1: The parameter "Last" can't take the value wide.
print Last
  Last = 5
)~");
}

TEST(FailureMessages, AListThatCannotBeCalculatedIsToldOnceAndHasNoItems)
{
    // The failure must leave L empty, not at the List(2) assigned just before. run Fill(u, L)
    // empties L through its #Out parameter, so the reaction finds no first item; it leaves M empty
    // for that and still goes on to L = List(c).
    CheckSession(R"~(parameter b: Length
parameter c = 1
parameter L: List
parameter M: List
rule L = List(2) L = List(List(b), 3) set M = List(4) + List(b) c = 2
  ! Line 1: The rule "Rule.1" failed. "b" has no value.
print
  b = <unset>
  c = 2
  L = List()
  M = List()
set b = 5mm
print
  b = 5mm
  c = 2
  L = List(List(b), 3)
  M = List(4, b)
delete Rule.1
action Fill(x : #In Length, y : #Out List) = y = List(6, x) c = 3
parameter u: Length
run Fill(u, L)
  ! Line 1: The evaluation failed. Fill: "u" has no value.
reaction c = M = L.GetItem(1) L = List(c)
set c = 4
  ! Line 1: The evaluation failed. Reaction.1: The list is empty.
print
  b = 5mm
  c = 4
  L = List(c)
  M = List()
  u = <unset>
)~");
}

TEST(FailureMessages, AValueThatIsRefusedIsToldByEachUpdateAndWhenTheDocumentOpens)
{
    // The header line counts as row 1, so configuration 2 is row 3 with 30, above the 20 allowed.
    // Row = 3 is refused and leaves Configuration at 2, so update and reopen tell both refusals
    // until Row = 1 takes 10mm.
    CheckSession(R"~(parameter Width = 5mm
parameter Row = 1
$ printf 'Width (mm)[0;20]\n10\n30\n' >sizes.txt
table sizes.txt
formula Design table.1\Configuration = Row
set Row = 2
  ! Design table.1: Value not taken: The column "Width" sets no value: the parameter can't take "30", its value in row 3; possible are 0mm to 20mm.
set Row = 3
  ! Formula.1: The parameter "Configuration" can't take the value 3; possible are 0 to 2.
update
  ! Formula.1: The parameter "Configuration" can't take the value 3; possible are 0 to 2.
  ! Design table.1: Value not taken: The column "Width" sets no value: the parameter can't take "30", its value in row 3; possible are 0mm to 20mm.
reopen
  qareval: Design table.1: Value not taken: The column "Width" sets no value: the parameter can't take "30", its value in row 3; possible are 0mm to 20mm.
  qareval: Formula.1: The parameter "Configuration" can't take the value 3; possible are 0 to 2.
set Row = 1
update
reopen
print Width
  Width = 10mm
)~");
}

TEST(FailureMessages, ARuleEndsAtAConditionThatFails)
{
    // A condition that fails chooses neither branch, and c = 3 behind it isn't reached. At a =
    // 0.5, 1/a is 2: 2 > 3 is false and gives b = 2, and the loop runs for i = 1 only, since 2 > 2
    // ends it.
    CheckSession(R"~(parameter a = 0.0
parameter b = 7
parameter c = 7
parameter d = 7
rule if 1/a > 3 { b = 1 } else { b = 2 } c = 3
  ! Line 1: The rule "Rule.1" failed. Division by zero.
rule let i = 1 for i while 1/a > i { d = i }
  ! Line 1: The rule "Rule.2" failed. Division by zero.
print
  a = 0
  b = 7
  c = 7
  d = 7
set a = 0.5
print
  a = 0.5
  b = 2
  c = 3
  d = 1
)~");
}

TEST(FailureMessages, ARuleThatFailsRunsOnceForEachChange)
{
    // The append comes before the division, so each run leaves an item though it fails, and the
    // items count the runs: one 2, one 3 for the new text, another for a = 1.
    CheckSession(R"~(parameter a = 0.0
parameter c: Real
parameter L: List
rule L.Append(2) c = 1/a
  ! Line 1: The rule "Rule.1" failed. Division by zero.
print L
  L = List(2)
modify Rule.1 = L.Append(3) c = 1/a
  ! Line 1: The rule "Rule.1" failed. Division by zero.
print L
  L = List(2, 3)
set a = 1
print L
  L = List(2, 3, 3)
)~");
}

TEST(FailureMessages, ARuleThatHasAppendedAndFailedWaitsForAChange)
{
    // The items tell at which a they were added: 2 and 3 at 1, two zeros at 0, 4 and 6 at 2. The
    // failed rules have appended already, so update must hold them back, also after reopen and
    // undo. Where the condition skips the append, update runs the rule again.
    CheckSession(R"~(parameter a = 1.0
parameter c: Real
parameter d: Real
parameter L: List
action Add(x : #In Real) = L.Append(x)
rule L.Append(2*a) c = 1/a
rule Add.Run(3*a) d = 1/a
set a = 0
  ! Line 1: The rule "Rule.1" failed. Division by zero.
  ! Line 1: The rule "Rule.2" failed. Division by zero.
update
  ! "Rule.2" failed after it had changed a list. It runs again once something that it reads has changed.
  ! "Rule.1" failed after it had changed a list. It runs again once something that it reads has changed.
print L
  L = List(2, 3, 0, 0)
reopen
update
  ! "Rule.2" failed after it had changed a list. It runs again once something that it reads has changed.
  ! "Rule.1" failed after it had changed a list. It runs again once something that it reads has changed.
print L
  L = List(2, 3, 0, 0)
set a = 2
undo
update
  ! "Rule.2" failed after it had changed a list. It runs again once something that it reads has changed.
  ! "Rule.1" failed after it had changed a list. It runs again once something that it reads has changed.
redo
update
print
  a = 2
  c = 0.5
  d = 0.5
  L = List(2, 3, 0, 0, 4, 6)
)~");
    // It has left nothing there.
    CheckSession(R"~(parameter a = 1.0
parameter c: Real
parameter L: List
rule if a > 0 { L.Append(a) } c = 1/a
set a = 0
  ! Line 1: The rule "Rule.1" failed. Division by zero.
update
  ! Line 1: The rule "Rule.1" failed. Division by zero.
print L
  L = List(a)
)~");
}

TEST(FailureMessages, AFormulaThatAScriptMadeWithoutAValidTextSaysSo)
{
    // CreateFormula refuses "1 +", yet the formula F stays behind without a text. modify can still
    // give it one by its name.
    CheckSession(R"~(parameter w: Length
script Make(p) = Qaros.CurrentDocument.Relations.CreateFormula "F", "", p, "1 +"
run Make(w)
  ! "CreateFormula" got "F", "", an object, "1 +". Line 1: This text can't be understood. A value is expected here, not the end of the text.
update
  ! The formula "F" failed. It has no text.
modify F = 3mm
print
  w = 3mm
)~");
}

TEST(FailureMessages, OneThatQuotesALongTextLeavesOutItsMiddle)
{
    // The parentheses matter: in braces, the length would be taken as a character of the string.
    const auto name = [](int length) { return std::string(length, 'a'); };
    // The message keeps 2000 characters at each end: 49 up to the opening quote and 1951 letters
    // in front, 1993 letters and the 7 of the closing quote and " here." behind. Other wording
    // shifts these numbers.
    const std::string text = "parameter x: Real\nformula x = 2*" + name(100'000) +
                             "\n  ! Line 1: There is no parameter or variable named \"" + name(1951) + "..." +
                             name(1993) + "\" here.\n";
    CheckSession(text.c_str());
}
