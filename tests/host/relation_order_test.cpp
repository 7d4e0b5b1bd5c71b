/*
 * Sessions written as text hold commands and, indented below them, the answers and complaints they
 * must bring; CheckSession plays them. They build small chains of formulas, rules, constraints and
 * lists, and check which relation is refused or switched off because it would close a loop, and in
 * which order the others run after a change. The order shows in the numbers: a relation that ran
 * too early would leave another value behind. Many sessions go on after an undo or a reopening,
 * which must change neither order nor activity.
 */
#include "Session.h"

#include <gtest/gtest.h>

// What a relation reads and what it writes decide whether it may be active, and when it runs.

TEST(RelationOrder, ALoopIsRefusedWhicheverRelationClosesIt)
{
    // A list counts as reading what is in it, also through a list inside it: L.Size() depends on x
    // once L holds x, though the size doesn't change with its value. In the last session the way
    // back leads through the constraint on y, but the complaint names only the two relations.
    const char* const sessions[] = {
        R"~(parameter a = 1.0
parameter L: List
set L = List(a)
parameter s: Real
formula s = L.Sum()
formula a = s
  ! "Formula.2" can't be active: it depends on "Formula.1", which depends on it.
set a = 2
print s
  s = 2
)~",
        R"~(parameter a = 1.0
parameter L: List
set L = List(a)
parameter s: Real
formula a = s
formula s = L.Sum()
  ! "Formula.2" can't be active: it depends on "Formula.1", which depends on it.
)~",
        R"~(parameter x = 1.0
parameter L: List
formula L = List(2*x)
formula x = L.Sum()
  ! "Formula.2" can't be active: it depends on "Formula.1", which depends on it.
)~",
        R"~(parameter x = 1.0
parameter L: List
set L = List(x)
formula x = L.Size()
  ! "Formula.1" can't be active: it depends on its own result.
)~",
        R"~(parameter a = 1.0
parameter L: List
parameter M: List
set L = List(a)
set M = List(L, 2.0)
formula a = M.Size()
  ! "Formula.1" can't be active: it depends on its own result.
)~",
        R"~(parameter x = 1mm
constraint x < 5mm
formula x = `Optimisation constraint.1\DistanceToS` + 1mm
  ! "Formula.1" can't be active: it depends on "Optimisation constraint.1", which depends on it.
print
  x = 1mm
  Optimisation constraint.1 = true
)~",
        R"~(parameter x = 1mm
parameter y = 1mm
constraint y < 5mm
formula x = `Optimisation constraint.1\DistanceToS`
rule if x > 1mm { y = 1mm } else { y = 2mm }
  ! "Rule.1" can't be active: it depends on "Formula.1", which depends on it.
)~"};
    for (const char* session : sessions) {
        SCOPED_TRACE(session);
        CheckSession(session);
    }
}

TEST(RelationOrder, AnItemThatClosesALoopSwitchesTheReaderOff)
{
    // Here a new item closes the loop, not a new formula, so the list keeps the item and its
    // reader goes off: s stays 1. One undo takes back both, or s wouldn't follow a to 3. The
    // second run of Add tells nothing, as Formula.1 is off already.
    CheckSession(R"~(parameter a = 1.0
parameter L: List
parameter s: Real
parameter Double: Real
set L = List(a)
formula s = L.Sum()
formula Double = 2*s
set L = List(s, 6.0)
  ! "Formula.1" can't be active: it depends on its own result.
print
  a = 1
  L = List(s, 6)
  s = 1
  Double = 2
undo
set a = 3
print
  a = 3
  L = List(a)
  s = 3
  Double = 6
reopen
set L = List(Double)
  ! "Formula.1" can't be active: it depends on "Formula.2", which depends on it.
print Formula.1\Activity
  Formula.1\Activity = false
set L = List(a)
set Formula.1\Activity = true
action Add() = L.Append(s)
run Add()
  ! "Formula.1" can't be active: it depends on its own result.
run Add()
print L
  L = List(a, s, s)
undo
undo
set a = 4
print s
  s = 4
)~");
}

TEST(RelationOrder, ARuleMayReadAndWriteOneList)
{
    // The rule starts from the list it has left: at a = 2, L still holds 5 and a, which makes 7,
    // and at a = 3 it holds 7 and a, which makes 10. What Add appends to M doesn't run the second
    // rule again.
    CheckSession(R"~(parameter a = 1.0
parameter b = 1.0
parameter L: List
parameter M: List
set L = List(5.0)
rule L = List(L.Sum(), a)
  ! In "Rule.1", where no branch sets "L" first, it goes on from its last value.
rule b = 2*a M.Append(b)
action Add() = M.Append(7.0)
set a = 2
run Add()
print
  a = 2
  b = 4
  L = List(7, a)
  M = List(b, b, 7)
reopen
run Add()
set a = 3
print
  a = 3
  b = 6
  L = List(10, a)
  M = List(b, b, 7, 7, b)
)~");
}

// It is no output: others may change the list, too.
TEST(RelationOrder, WhatReadsAListWaitsForTheRuleThatAppendsToIt)
{
    // Setting L to List(a) makes the second rule append once more, and only then is the size
    // taken: Sizes gets 2, with no 1 before it.
    CheckSession(R"~(parameter a = 1.0
parameter L: List
parameter Sizes: List
rule Sizes.Append(L.Size())
rule if a > 0 { L.Append(a) }
set a = 4
print
  a = 4
  L = List(a, a)
  Sizes = List(0, 1, 2)
reopen
set a = 5
set L = List(a)
print
  a = 5
  L = List(a, a)
  Sizes = List(0, 1, 2, 3, 2)
formula a = L.Sum()
  ! "Formula.1" can't be active: it depends on its own result.
set L = List(1.0)
formula a = L.Sum()
  ! "Formula.2" can't be active: it depends on its own result.
)~");
}

TEST(RelationOrder, WhatSwitchesARelationRunsBeforeIt)
{
    // At m = 5, n becomes 6 and switches Formula.1 off before it could give x = 10. At m = 2, n is
    // 3, and the formula is on in time to give 4.
    CheckSession(R"~(parameter m = 1.0
parameter x: Real
parameter n: Real
formula x = 2*m
formula n = m + 1
formula Formula.1\Activity = n < 4
set m = 5
print x
  x = 2
set m = 2
print x
  x = 4
reopen
set m = 6
print x
  x = 4
)~");
}

TEST(RelationOrder, ARelationMayLeadToWhatSwitchesIt)
{
    // The switch needs the result of the formula it switches, so the formula runs first: a = 7
    // gives c = 14 and d = 15, and then it goes off. Once Formula.2 reads a instead of c, the
    // switch goes first: a = 50 gives d = 41, and c stays 14.
    CheckSession(R"~(parameter a = 1.0
parameter b = 1.0
parameter c: Real
parameter d: Real
formula c = 2*a
formula d = c + b
formula Formula.1\Activity = d < 10
set a = 7
print
  a = 7
  b = 1
  c = 14
  d = 15
set b = -9
modify Formula.2 = a + b
set a = 50
print c
  c = 14
undo
undo
set a = 50
print c
  c = 100
)~");
    // That switch still waits for its own one.
    CheckSession(R"~(parameter a = 1.0
parameter x: Real
formula x = 2*a
formula Formula.1\Activity = x < 10
formula Formula.2\Activity = x < 100
set a = 200
set a = 3
set a = 300
print Formula.1\Activity
  Formula.1\Activity = true
)~");
}

TEST(RelationOrder, TwoRelationsMaySwitchEachOther)
{
    // Each formula waits for a switch that reads the other's result, so one has to go first. At a
    // = 4, b becomes 8 and b+d 16, which stops Formula.3 before c could become 12. At a = 60, c+d
    // is 123 with the old c, which stops b as well.
    CheckSession(R"~(parameter a = 1.0
parameter b = 0.0
parameter c = 0.0
parameter d = 0.0
formula d = 2*a
formula b = 2*a
formula c = 3*a
formula Formula.2\Activity = c+d < 40
formula Formula.3\Activity = b+d < 10
set a = 4
print
  a = 4
  b = 8
  c = 3
  d = 8
set a = 60
print
  a = 60
  b = 8
  c = 3
  d = 120
reopen
set a = 1
print
  a = 1
  b = 2
  c = 3
  d = 2
)~");
}

TEST(RelationOrder, FormulasOfListsCloseNoLoopEither)
{
    CheckSession(R"~(parameter a = 1.0
parameter L: List
parameter M: List
set M = List(a, 2)
formula L = M + M
formula M = L + L
  ! "Formula.2" can't be active: it depends on "Formula.1", which depends on it.
rule M.Append(L.Sum())
  ! "Rule.1" can't be active: it depends on "Formula.1", which depends on it.
print
  a = 1
  L = List(a, 2, a, 2)
  M = List(a, 2)
)~");
}

TEST(RelationOrder, WhatReadsAFormulaWaitsForWhatSwitchesItOn)
{
    // At m = 3 the formula comes on first, so 6 + 3 = 9 is appended, and no 2 + 3 before it. At m
    // = 2 it is off and x keeps 8, which gives 10.
    CheckSession(R"~(parameter m = 1.0
parameter x: Real
parameter Sums: List
formula x = 2*m
set Formula.1\Activity = false
rule Sums.Append(x + m)
formula Formula.1\Activity = m > 2
set m = 3
set m = 4
reopen
set m = 2
set m = 5
print Sums
  Sums = List(3, 9, 12, 10, 15)
)~");
}

TEST(RelationOrder, OneFormulaComesOnWhileTheOtherGoesOff)
{
    // Active together, the formulas of the first session would close a loop, so one must be off
    // before the other counts. In the second, the rule reads x right behind its switches and must
    // already get the result of the formula it has just switched on.
    const char* const sessions[] = {
        R"~(parameter Mode = 1.0
parameter a = 1.0
parameter b = 2.0
formula a = 2*b
formula Formula.1\Activity = Mode == 1
set Mode = 2
formula b = 5*a
formula Formula.3\Activity = Mode == 2
set Mode = 1
print
  Mode = 1
  a = 40
  b = 20
reopen
set Mode = 2
print
  Mode = 2
  a = 40
  b = 200
undo
set b = 3
print
  Mode = 1
  a = 6
  b = 3
)~",
        R"~(parameter Mode = 1.0
parameter x: Real
parameter y: Real
formula x = 1
set Formula.1\Activity = false
formula x = 2
rule if Mode == 1 { Formula.1\Activity = true Formula.2\Activity = false y = x } else { Formula.2\Activity = true Formula.1\Activity = false y = x }
print y
  y = 1
set Mode = 2
print y
  y = 2
set Mode = 1
print y
  y = 1
)~"};
    for (const char* session : sessions) {
        SCOPED_TRACE(session);
        CheckSession(session);
    }
}

TEST(RelationOrder, AFailureOfARelationIsNoneOfWhatSwitchesItOn)
{
    CheckSession(R"~(parameter m = 5.0
parameter x: Real
parameter L: List
formula x = L.Sum()
  ! Line 1: The formula "Formula.1" failed. The list is empty.
formula Formula.1\Activity = m < 3
set m = 2
  ! Line 1: The formula "Formula.1" failed. The list is empty.
print Formula.1\Activity
  Formula.1\Activity = true
set L = List(m, 4.0)
print x
  x = 6
)~");
}

// Rules that switch by the attribute have the place that the document gives them, too.
TEST(RelationOrder, NeitherANewTextNorAnUndoMovesARelation)
{
    // Formula.1 stands before the rule, so at 7mm it still computes 21mm before the rule switches
    // it off. If a new text or an undo moved it behind the rule, B would keep its former value.
    CheckSession(R"~(parameter A = 1mm
parameter B: Length
formula B = 2*A
rule if A > 5mm { Formula.1.Activity = false } else { Formula.1.Activity = true }
modify Formula.1 = 3*A
set A = 7mm
print B
  B = 21mm
set A = 2mm
modify Formula.1 = 4*A
undo
set A = 8mm
print B
  B = 24mm
undo
redo
print B
  B = 24mm
set A = 2mm
set Formula.1\Activity = false
set Formula.1\Activity = true
set A = 9mm
print B
  B = 27mm
set A = 2mm
reopen
set A = 8mm
print B
  B = 24mm
)~");
}

TEST(RelationOrder, ProgramsFillAListInTheOrderOfTheDocument)
{
    // Setting L runs the three rules, too: with a = 1 they append 2, 10 and 100, and a = 2 adds 4,
    // 20 and 200.
    CheckSession(R"~(parameter a = 1.0
parameter L: List
rule L.Append(a)
rule L.Append(10*a)
rule L.Append(100*a)
modify Rule.1 = L.Append(2*a)
modify Rule.2 = L.Append(20*a)
undo
set Rule.1\Activity = false
set Rule.1\Activity = true
set L = List(0.0)
set a = 2
print L
  L = List(0, 2, 10, 100, 4, 20, 200)
reopen
set L = List(0.0)
set a = 3
print L
  L = List(0, 4, 20, 200, 6, 30, 300)
)~");
}
