/*
 * Plays sessions in which something tries to write a value that a relation computes, and checks
 * that the value stays and that the message names the relation or its text. The attempts come from
 * actions, scripts, reactions, loops, tables and laws. The protection lasts as long as the
 * relation is active: switching it off or deleting it frees the value, and undo brings the
 * protection back. A relation may still write its own output, also through an action that it runs.
 */
#include "Session.h"

#include <gtest/gtest.h>

// Only its relation writes what a relation computes.

TEST(ComputedValues, AreLeftAloneByActionsAndScripts)
{
    // A refused assignment doesn't end the action: Both leaves "b" alone but still sets c = 7.
    // Passing the value as an output argument is no way round, as Set and Write show. The two
    // undos take back the value 7 and the switch, so after reopen Set(b) is refused again.
    CheckSession(R"~(parameter a = 1.0
parameter b: Real
parameter c = 1.0
formula b = 2*a
check a > 3
constraint a > 3
action Both() = b = 7 c = 7
action Set(p : #Out Real) = p = 7
action Hold(p : #Out Boolean) = p = true
script Write(p) = p = 7
script Pass(p) = p = True
run Both()
  ! Line 1: The evaluation failed. Both: The value of "b" was not changed, since a relation computes it: 2*a
run Set(b)
  ! Line 1: The evaluation failed. Set: The value of "b" was not changed, since a relation computes it: 2*a
run Hold(Check.1\Result)
  ! Line 1: The evaluation failed. Hold: The value of "Result" was not changed, since a relation computes it: Check.1
run Write(b)
  ! Error in the script Write: Line 1: The value of "b" was not changed, since a relation computes it: 2*a
run Pass(Check.1\Result)
  ! Error in the script Pass: Line 1: The value of "Result" was not changed, since a relation computes it: Check.1
run Pass(Optimisation constraint.1\Satisfaction)
  ! Error in the script Pass: Line 1: The value of "Satisfaction" was not changed, since a relation computes it: Optimisation constraint.1
print
  a = 1
  b = 2
  c = 7
  Check.1 = false
  Optimisation constraint.1 = false
set Formula.1\Activity = false
run Set(b)
print b
  b = 7
undo
undo
reopen
run Set(b)
  ! Line 1: The evaluation failed. Set: The value of "b" was not changed, since a relation computes it: 2*a
delete Formula.1
run Set(b)
print b
  b = 7
)~");
}

TEST(ComputedValues, AreSetByWhatTheirRelationRunsAndCorrectedByReactions)
{
    // Who runs Double decides: from within Rule.1 it may set "y", run by hand it may not.
    // Reaction.1 may correct "z", the value it reacts to, so x = 4 gives z = 3 instead of 4.
    // Reaction.2 reacts to "x" and reaches for "y", so it is refused and y = 2*2 stands.
    CheckSession(R"~(parameter x = 1.0
parameter y: Real
parameter z: Real
action Double() = y = 2*x
rule if x > 5 { y = 5 } else { Double.Run() }
formula z = x
reaction z = if z > 3 { z = 3 }
reaction x = y = 0
set x = 2.0
  ! Line 1: The evaluation failed. Reaction.2: The value of "y" was not changed, since a relation computes it: Rule.1
print
  x = 2
  y = 4
  z = 2
delete Reaction.2
set x = 4.0
print
  x = 4
  y = 8
  z = 3
run Double()
  ! Line 1: The evaluation failed. Double: The value of "y" was not changed, since a relation computes it: Rule.1
)~");
}

TEST(ComputedValues, AreOutOfReachByPointersAttributesLoopsAndMethods)
{
    // Less direct ways to write: a pointer, loop variables, the output of Compute, a list's own
    // methods, and the attributes of a relation. Edit shows that each target is judged by itself:
    // M loses its second item while L keeps all three. With isOn false the formula rests, so "b"
    // stays 2 despite the new text and a = 2, and then becomes 3*2 = 6 once isOn is true.
    CheckSession(R"~(parameter a = 1.0
parameter b: Real
parameter c = 3
parameter L: List
parameter M: List
parameter isOn = true
parameter text = Too small
formula b = 2*a
rule L = List(a, 2.0) L.Append(b)
set M = List(b, 3.0)
check a > 3
set Check.1\warning = Small
formula Formula.1\Activity = isOn
formula Check.1\warning = text
formula c = 4
action Point() = let p (ValuePointer) set p = b p.SetValue(7)
action Loop() = for b inside M { a = 1 }
action Count() = for c while c < 9 { a = 1 }
action Add() = M.Compute("+", "Real", "x", b)
action Edit() = M.RemoveItem(2) L.RemoveItem(2)
action Switch() = Formula.1.Activity = false
action Mute() = Check.1.Warning = "Fine"
script Stop() = Qaros.CurrentDocument.Relations.Item("Formula.1").Deactivate
run Point()
  ! Line 1: The evaluation failed. Point: The value of "b" was not changed, since a relation computes it: 2*a
run Loop()
  ! Line 1: The evaluation failed. Loop: The value of "b" was not changed, since a relation computes it: 2*a
run Count()
  ! Line 1: The evaluation failed. Count: The value of "c" was not changed, since a relation computes it: 4
run Add()
  ! Line 1: The evaluation failed. Add: The value of "b" was not changed, since a relation computes it: 2*a
run Edit()
  ! Line 1: The evaluation failed. Edit: The value of "L" was not changed, since a relation computes it: Rule.1
run Switch()
  ! Line 1: The evaluation failed. Switch: The value of "Activity" was not changed, since a relation computes it: isOn
run Mute()
  ! Line 1: The evaluation failed. Mute: The value of "warning" was not changed, since a relation computes it: text
run Stop()
  ! Error in the script Stop: Line 1: The value of "Activity" was not changed, since a relation computes it: isOn
set isOn = false
modify Formula.1 = 3*a
set a = 2.0
print
  a = 2
  b = 2
  c = 4
  L = List(a, 2, b)
  M = List(b)
  isOn = false
  text = Too small
  Check.1 = false: Too small
set isOn = true
print b
  b = 6
)~");
}

TEST(ComputedValues, OfAChecksResultAreNotForFormulasAndTables)
{
    // Only the column for the result is left out; the rest of the row applies. So "a" becomes 2,
    // and the check gives false because 2 > 3 fails, whatever the table says.
    CheckSession(R"~(parameter a = 1.0
check a > 3
formula Check.1\Result = true
  ! "Formula.1" can't be active: "Check.1" computes its result already.
$ printf 'Check.1\\Result\ta\nTRUE\t2\n' >sizes.txt
table sizes.txt
  ! the column "Check.1\Result" isn't used: "Check.1" computes the parameter
set Design table.1\Configuration = 1
print
  a = 2
  Check.1 = false
)~");
}

TEST(ComputedValues, KeepALawFromBeingCalledThatWouldSetThem)
{
    // The law's text also sets C, which isn't among its formal parameters and belongs to
    // Formula.1. Evaluate therefore fails as a whole, and "t" stays unset instead of taking a
    // result while C changes. Once the text sets only "r", the law can be called even when
    // inactive: t = 2*3 = 6, while "r" keeps the 1*2 = 2 from before it was switched off.
    CheckSession(R"~(parameter x = 1.0
parameter r: Real
parameter D = 2.0
parameter C: Real
parameter t: Real
formula C = 2*D
$ printf 'Sub main\nSet Law = Qaros.CurrentDocument.Relations.CreateLaw("", "", "r = x*D C = 77")\nLaw.CreateFormalParameter "x", "Real"\nLaw.CreateFormalParameter "r", "Real"\nEnd Sub\n' >law.vbs
run law.vbs
  ! "Law.1" can't be active: "Formula.1" computes its result already.
formula t = Law.1.Evaluate(2)
  ! The evaluation failed. Law.1: "Law.1" can't be active: "Formula.1" computes its result already.
print
  x = 1
  r = <unset>
  D = 2
  C = 4
  t = <unset>
reopen
  qareval: The evaluation failed. Law.1: "Law.1" can't be active: "Formula.1" computes its result already.
update
  ! The evaluation failed. Law.1: "Law.1" can't be active: "Formula.1" computes its result already.
print C
  C = 4
modify Law.1 = r = x*D
set Law.1\Activity = false
update
set D = 3.0
update
print
  x = 1
  r = 2
  D = 3
  C = 6
  t = 6
)~");
}
