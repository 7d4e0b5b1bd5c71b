#include "Session.h"

#include <gtest/gtest.h>

// Only its relation writes what a relation computes.

TEST(ComputedValues, AreLeftAloneByActionsAndScripts)
{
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
