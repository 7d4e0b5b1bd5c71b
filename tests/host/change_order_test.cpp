/*
 * Plays typed sessions that check when relations run again after a change, and how often.
 * CheckSession gets each session as one text: commands, with the expected output indented by two
 * spaces under the command that gives it, where "!" marks a message. Many sessions keep a trace
 * that nothing takes back, such as a flag that is only set to true or a list that a rule appends
 * to, so a run too many or too early still shows at the end. Undo, redo and reopen are mixed in
 * because they must not count as changes of their own.
 */
#include "Session.h"

#include <gtest/gtest.h>

#include <string>

// What follows a change sees it whole: never a state between two listeners of the same event.

TEST(ChangeOrder, ARuleNeverMeetsAChangeThatSomeHaveNotHeardOf)
{
    // Setting "a" changes both L.Sum() and "b". A rule that ran between the two would compare 10
    // with 1, and "differed" would stay true, since nothing sets it back.
    CheckSession(R"~(parameter a: Real = 1
parameter L: List
set L = List(a)
parameter b: Real
formula b = a
parameter differed = false
rule if L.Sum() <> b { differed = true }
set a = 10
print b
  b = 10
print differed
  differed = false
reopen
set a = 20
undo
redo
print b
  b = 20
print differed
  differed = false
)~");
}

TEST(ChangeOrder, ADeletedItemHasLeftAllListsBeforeAnythingFollows)
{
    // Both lists lose "a" in one deletion. Were the rule to run after the first, it would see
    // sizes 0 and 1 and set "differed" for good.
    CheckSession(R"~(parameter a: Real = 1
parameter L: List
parameter M: List
set L = List(a)
set M = List(a)
parameter differed = false
rule if L.Size() <> M.Size() { differed = true }
delete a
  ! "L" loses an item: "a" is gone
  ! "M" loses an item: "a" is gone
print
  L = List()
  M = List()
  differed = false
undo
print
  a = 1
  L = List(a)
  M = List(a)
  differed = false
)~");
}

TEST(ChangeOrder, WhatComputesAListWithADeletedItemRunsAgainAtOnce)
{
    // The copy keeps the value 1, so Total stays 1 + 2 = 3. The last step shows that undo ties the
    // formula to "a" itself again: 5 + 2 = 7.
    CheckSession(R"~(parameter a: Real = 1
parameter b: Real = 2
parameter L: List
formula L = List(a, b)
parameter Total: Real
formula Total = L.Sum()
delete a
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
print
  b = 2
  L = List(DeletedInput_a, b)
  Total = 3
undo
print
  a = 1
  b = 2
  L = List(a, b)
  Total = 3
set a = 5
print Total
  Total = 7
)~");
}

TEST(ChangeOrder, ARuleRunsOnceForEachChangeOfItsInputs)
{
    // M counts the runs: each new "b" adds one item, while update and reopen add none. Undo takes
    // back the item together with the value of "b" that caused it.
    CheckSession(R"~(parameter b: Real = 1
parameter M: List
rule M.Append(2*b)
print M
  M = List(2)
update
set b = 2
update
print M
  M = List(2, 4)
undo
update
print M
  M = List(2)
redo
reopen
update
print M
  M = List(2, 4)
set b = 3
print M
  M = List(2, 4, 6)
)~");
}

TEST(ChangeOrder, RulesThatFillOneListDoNotFollowEachOther)
{
    // Setting "a" makes Rule.1 append once more, but Rule.2 must not answer to that, or a second 4
    // would appear. Only the rule that reads L.Size() follows, giving 3 and then 4 for the
    // action's item. After the deletion Rule.1 doesn't append the copy, so just the 4 is left.
    CheckSession(R"~(parameter a: Real = 1
parameter b: Real = 2
parameter L: List
parameter Sizes: List
rule L.Append(a)
rule L.Append(2*b)
rule Sizes.Append(L.Size())
print
  a = 1
  b = 2
  L = List(a, 4)
  Sizes = List(2)
set a = 3
action Add() = L.Append(5)
run Add()
update
print
  a = 3
  b = 2
  L = List(a, 4, a, 5)
  Sizes = List(2, 3, 4)
undo
undo
undo
redo
update
reopen
update
print L
  L = List(a, 4, a)
delete a
  ! "L" loses an item: "a" is gone
  ! Deleted parameter: A parameter that the relation "Rule.1" uses was deleted. A copy takes its place.
print L
  L = List(4)
)~");
}

TEST(ChangeOrder, RulesFillAListAgainThatWasSetOrEmptied)
{
    // When Rule.1 empties the list, what Rule.2 had put there is lost, so Rule.2 has to append "b"
    // again. A new "b" alone doesn't run Rule.1, hence List(20, b, b). Setting the list to 7 runs
    // both, and the 7 goes with RemoveAll.
    CheckSession(R"~(parameter a: Real = 1
parameter b: Real = 2
parameter L: List
rule L.RemoveAll() L.Append(10*a)
rule L.Append(b)
set a = 2
print L
  L = List(20, b)
set b = 3
update
print L
  L = List(20, b, b)
set L = List(7)
print L
  L = List(20, b)
modify Rule.1 = L.RemoveAll() L.Append(a)
delete a
  ! "L" loses an item: "a" is gone
  ! Deleted parameter: A parameter that the relation "Rule.1" uses was deleted. A copy takes its place.
print L
  L = List(DeletedInput_a, b)
)~");
    // Without RemoveAll in the rule, the 7 that was set stays in front of what the rule appends.
    CheckSession(R"~(parameter a: Real = 1
parameter L: List
rule L.Append(a)
set L = List(7)
print L
  L = List(7, a)
action Clear() = L.RemoveAll()
run Clear()
print L
  L = List(a)
)~");
}

// Those that only fill it don't hear what others append.
TEST(ChangeOrder, OneOfManyRulesThatFillAListFollowsItOnceItReadsIt)
{
    // Rule.7 leaves its first item behind when it turns into a reader, so n starts at 40. Clear
    // then lets the 39 other rules and the one for "b" fill the list: 40. At the end Rule.7
    // appends again and nothing computes n, which stays 41 until the last rule counts 1 set item +
    // 39 + 1 + 2 = 43.
    std::string session = "parameter a: Real = 1\nparameter b: Real = 2\nparameter n = 0\nparameter L: List\n";
    for (int i = 0; i < 40; ++i) session += "rule L.Append(a)\n";
    session += R"~(modify Rule.7 = n = L.Size()
print n
  n = 40
rule L.Append(b)
print n
  n = 41
action Clear() = L.RemoveAll()
run Clear()
print n
  n = 40
undo
print n
  n = 41
reopen
run Clear()
rule L.Append(b)
print n
  n = 41
modify Rule.7 = L.Append(b)
set L = List(b)
print n
  n = 41
rule n = L.Size()
print n
  n = 43
)~";
    CheckSession(session.c_str());
}

// What it appends to may hold what it computes, or what depends on that.
TEST(ChangeOrder, ARuleThatOnlyFillsAListDependsOnNoItem)
{
    // The rule sets "c", which changes "a", which L holds. If appending counted as reading the
    // items, the rule would depend on its own result; instead 7 is appended once and a = 2*4 = 8.
    CheckSession(R"~(parameter a: Real = 1
parameter c: Real = 1
parameter L: List
formula a = 2*c
set L = List(a)
rule L.Append(7) c = 4
print
  a = 8
  c = 4
  L = List(a, 7)
)~");
}

// It isn't news that a relation was evaluated: it may read the list itself.
TEST(ChangeOrder, WhoReadsAListFollowsWhatItsRelationsTell)
{
    // The lists are set after the rules that read them, and Rules holds those very rules, Rule.3
    // among them. The later changes reach no list directly, only its members: a = 5 fails the
    // check and gives Sum = 10 + 5, and turning Rule.2 off raises Off to 1 while Twice keeps its
    // 6.
    CheckSession(R"~(parameter a: Real = 1
parameter x: Real = 1
parameter y: Real
parameter Rules: List
parameter Checks: List
parameter Laws: List
parameter Size = 0
parameter Twice = 0
parameter Off = 0
parameter Failed = 0
parameter Severity = 0
parameter Sum: Real
check a < 3
law x, y = y = x + a
rule Size = Rules.Size()
rule Twice = 2*Rules.Size()
rule Off = 0 let r (OrvelRule) for r inside Rules { if r.Activity == false { Off = Off + 1 } }
rule Failed = 0 let c (OrvelCheck) for c inside Checks { Severity = c.Severity if c.Result == false { Failed = Failed + 1 } }
rule let l (OrvelLaw) for l inside Laws { Sum = l.Evaluate(10) }
set Rules = List(Rule.1, Rule.2, Rule.3)
set Checks = List(Check.1)
set Laws = List(Law.1)
set a = 5
set Check.1\Severity = Warning
set Rule.2\Activity = false
print
  a = 5
  x = 1
  y = 6
  Rules = List(Rule.1, Rule.2, Rule.3)
  Checks = List(Check.1)
  Laws = List(Law.1)
  Size = 3
  Twice = 6
  Off = 1
  Failed = 1
  Severity = 3
  Sum = 15
  Check.1 = false
)~");
}

// Only what a text finds by itself waits for an update. Rules that read no names don't run.
TEST(ChangeOrder, WhoReadsANameFollowsItHoweverItGetsTheObject)
{
    // Named and Sizes show which rules must stay quiet. The one reads only the name of Check.2 and
    // the other only a size, so renaming Check.1 may not add a second item to either. "found"
    // reaches the check through Relations and not through an input, so it keeps the old name until
    // the update.
    CheckSession(R"~(parameter a: Real = 1
check a < 3
check a < 5
action Change() = Check.1.UserInfoComment = "of a" Check.1.Hidden = true
parameter Checks: List
parameter Groups: List
set Checks = List(Check.1, Check.2)
set Groups = List(Checks)
parameter own: String
parameter item: String
parameter shown: String
parameter names: String
parameter Comments: List
parameter Hidden = 0
parameter Failed = 0
parameter slow = 0
parameter found: String
formula own = Check.1.Name()
formula item = Checks.GetItem(1).Name()
formula shown = BuildMessageNLS("QarRixDTEvaluators", "ColumnName", Checks.GetItem(1))
rule names = "" let c (OrvelCheck) for c inside Checks { names = names + c.Name + "," }
rule Comments.RemoveAll() let l (List) for l inside Groups { let c (OrvelCheck) for c inside l { Comments.Append(c.UserInfoComment) } }
rule Hidden = 0 let c (OrvelCheck) for c inside Checks { if c.Hidden { Hidden = Hidden + 1 } }
rule Failed = 0 let c (OrvelCheck) for c inside Checks { if c.Result == false { Failed = Failed + 1 } }
formula slow = List(Check.1).Filter("OrvelCheck", "x.Name == \"Slow\"").Size()
formula found = Relations.Children.GetItem(1).Name()
parameter Named: List
parameter Sizes: List
rule let c (OrvelCheck) set c = Check.2 if c.Name <> "" { Named.Append(c) }
rule Sizes.Append(Checks.Size())
set Named = List(Check.1)
rename Check.1 = Slow
  ! "found" is out of date; to compute it, write 'update'
run Change()
print
  a = 1
  Checks = List(Slow, Check.2)
  Groups = List(Checks)
  own = Slow
  item = Slow
  shown = The sheet has no column "Slow".
  names = Slow,Check.2,
  Comments = List("of a", "")
  Hidden = 1
  Failed = 0
  slow = 1
  found = Check.1
  Named = List(Slow, Check.2)
  Sizes = List(2)
  Slow = true
  Check.2 = true
update
print found
  found = Slow
reopen
rename Slow = Fast
  ! "found" is out of date; to compute it, write 'update'
print item
  item = Fast
print names
  names = Fast,Check.2,
)~");
}

TEST(ChangeOrder, AFailedFormulaIsNotTriedAgainForANameThatItDoesNotRead)
{
    // The formula reads the size of the list, not the names in it. A second try at the rename
    // would give the message again, and the session expects none there.
    CheckSession(R"~(parameter a: Real = 1
check a < 3
parameter Checks: List
set Checks = List(Check.1)
parameter Sum: Real
formula Sum = Checks.Size() + "x".ToReal()
  ! Line 1: The formula "Formula.1" failed. The text "x" can't be read as the number or quantity that is needed here
rename Check.1 = Slow
)~");
}

TEST(ChangeOrder, AnUpdateDoesNotRepeatWhatARuleDidWithObjects)
{
    // The rule works through an action, a check and a law, and each run leaves a count in n and
    // two items in M, such as "b" and 7*2 = 14. The updates around undo and redo would push n past
    // 3 if they repeated it.
    CheckSession(R"~(parameter b: Real = 1
parameter n = 0
parameter M: List
parameter x: Real = 1
parameter y: Real
law x, y = y = x*b
check b > 2
action Count() = n = n + 1 M.Append(b)
rule Count.Run() if Check.1.Severity == 1 { M.Append(Law.1.Evaluate(7)) }
update
print M
  M = List(b, 7)
set b = 2
update
print M
  M = List(b, 7, b, 14)
print n
  n = 2
reopen
set b = 3
update
undo
update
redo
print n
  n = 3
)~");
}

// A relation that can't be active leaves its output as it is, and so gives no update anything to follow.
TEST(ChangeOrder, ARefusedRelationGivesARuleNothingToFollow)
{
    // Since "a" keeps its 2, the law still gives 2 + 8 = 10. A second 10 would mean that the
    // update took the refused formula for a change.
    CheckSession(R"~(parameter a: Real = 2
parameter x: Real = 7
parameter y: Real
law x, y = y = x + 8
parameter L: List
rule L.Append(Law.1.Evaluate(a))
formula a = 2*a
  ! "Formula.1" can't be active: it depends on its own result.
update
print L
  L = List(10)
)~");
}

TEST(ChangeOrder, WhoCallsALawFollowsItsTextAndConstantsNotItsVariable)
{
    // Evaluate(2) brings its own value for x, so x = 3 can't alter its result. The constant k can:
    // 2 + 5 = 7 is appended once, even with two updates.
    CheckSession(R"~(parameter x: Real = 1
parameter y: Real
parameter k: Real = 4
parameter L: List
law x, y = y = x + k
rule L.Append(Law.1.Evaluate(2))
set x = 3
update
print L
  L = List(6)
set k = 5
update
update
print L
  L = List(6, 7)
)~");
}

TEST(ChangeOrder, ARuleDoesNotRunInsideItself)
{
    // Bump reads and writes "y", which the rule has just written. Following that change would
    // start the rule again from within; one run gives 5 + 1 = 6.
    CheckSession(R"~(parameter x = 1
parameter y = 0
action Bump() = y = y + 1
rule y = x Bump.Run()
print y
  y = 2
set x = 5
print y
  y = 6
)~");
}

TEST(ChangeOrder, AConstraintFollowsTheLimitsThatItReads)
{
    // W stays at 20mm throughout. Only its upper limit moves from 50mm to 70mm, past the 60mm that
    // the constraint allows.
    CheckSession(R"~(parameter W = 20mm
rule W.SuperiorRange = 50mm
constraint W.SuperiorRange < 60mm
print Optimisation constraint.1
  Optimisation constraint.1 = true
modify Rule.1 = W.SuperiorRange = 70mm
update
print Optimisation constraint.1
  Optimisation constraint.1 = false
)~");
}

TEST(ChangeOrder, AProgramThatReadsAResultAgainGetsWhatFollowsFromAllItsChanges)
{
    // The factor 1* puts a number into Seen; without it the list would hold the parameter and show
    // its latest value. After L.Append(b) Total is (1 + 5) + 2*(3 + 5) = 22, and b = 6 counts in
    // both parts: (1 + 6) + 2*(3 + 6) = 25.
    CheckSession(R"~(parameter a = 1.0
parameter b = 1.0
parameter c = 1.0
parameter L: List
set L = List(c)
parameter Sum: Real
parameter Twice: Real
parameter Total: Real
formula Twice = 2*Sum
formula Sum = a + b
formula Total = L.Sum() + Twice
parameter Seen: List
action Try() = a = 2 Seen.Append(1*Twice) b = 5 Seen.Append(1*Total) a = 3 Seen.Append(1*Sum) Seen.Append(1*Twice) L.Append(b) Seen.Append(1*Total) b = 6 Seen.Append(1*Total)
run Try()
print Seen
  Seen = List(6, 15, 8, 16, 22, 25)
)~");
}
