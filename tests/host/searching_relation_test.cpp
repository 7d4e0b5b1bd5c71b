/*
 * Replays written sessions in which formulas, rules and checks query for other objects, and so may
 * read results that depend on their own. In each text the lines at the margin are commands and the
 * indented ones the expected answers, with "!" before a complaint. Such relations often wait for
 * 'update', which has to settle the circle: a check counts as failed only for a reason outside
 * itself, and a circle that can't settle is reported.
 */
#include "Session.h"

#include <gtest/gtest.h>

// Relations that find what depends on their own result.

TEST(SearchingRelation, CountsTheChecksThatFailAlsoThoseOfItsResult)
{
    // With one fault, the check of the result fails, too.
    CheckSession(R"~(parameter a = 1mm
parameter b = 1mm
check a < 5mm
check b < 5mm
parameter Failed = 0
formula Failed = Relations.Query("OrvelCheck", "x.Result == false").Size()
check Failed == 0
parameter State = "?"
rule if Relations.Query("OrvelCheck", "x.Result == false").Size() > 0 { State = "bad" } else { State = "good" }
check State == "good"
parameter Changes = 0
reaction Check.3\Result = Changes = Changes + 1
update
set b = 10mm
  ! "Failed" and 4 more are out of date; to compute them, write 'update'
update
print
  a = 1mm
  b = 10mm
  Failed = 3
  State = bad
  Changes = 1
  Check.1 = true
  Check.2 = false
  Check.3 = false
  Check.4 = false
update
print Changes
  Changes = 1
set b = 2mm
  ! "Failed" and 4 more are out of date; to compute them, write 'update'
update
reopen
print
  a = 1mm
  b = 2mm
  Failed = 0
  State = good
  Changes = 2
  Check.1 = true
  Check.2 = true
  Check.3 = true
  Check.4 = true
)~");
}

// It follows "a" at once, while the last check still tells of the former result.
TEST(SearchingRelation, ThatHasFollowedAnInputMayNeedAnUpdate)
{
    // The term 0*a/1mm adds nothing to the count, but makes the formula name "a". At b = 10mm both
    // checks fail. After b = 1mm, setting "a" recomputes Failed while Check.2 is still false,
    // which gives 1, and only the update brings it to 0.
    CheckSession(R"~(parameter a = 1mm
parameter b = 10mm
check b < 5mm
parameter Failed = 0.0
formula Failed = Relations.Query("OrvelCheck", "x.Result == false").Size() + 0*a/1mm
check Failed == 0
  ! "Failed" and "Check.2" are out of date; to compute them, write 'update'
update
set b = 1mm
  ! "Failed" and "Check.2" are out of date; to compute them, write 'update'
set a = 2mm
update
print Failed
  Failed = 0
)~");
}

// Else each of these checks would be the reason of its own failure.
TEST(SearchingRelation, LetsNoCheckFailForGood)
{
    // At Wall = 30mm the first check fails, both counters become 1, the last check fails too, and
    // they end at 2. Back at 10mm, a plain recount would still find the last check false, so that
    // 1 + 1 keeps it false. Two counters make this harder: putting just one of them right leaves a
    // sum of 1, which is not below 1 either. Spare starts the same circle from the last check
    // itself.
    CheckSession(R"~(parameter Wall = 10mm
parameter Spare = 0
check Wall < 20mm
parameter Failed = 0
formula Failed = Relations.Query("OrvelCheck", "x.Result == false").Size()
parameter Again = 0
formula Again = Relations.Query("OrvelCheck", "x.Result == false").Size()
check Failed + Again + Spare < 1
set Wall = 30mm
  ! "Failed" and 2 more are out of date; to compute them, write 'update'
update
print Failed
  Failed = 2
set Wall = 10mm
  ! "Failed" and 2 more are out of date; to compute them, write 'update'
update
print Again
  Again = 0
set Spare = 1
  ! "Failed" and 2 more are out of date; to compute them, write 'update'
update
print Again
  Again = 1
set Spare = 0
  ! "Failed" and 2 more are out of date; to compute them, write 'update'
update
print
  Wall = 10mm
  Spare = 0
  Failed = 0
  Again = 0
  Check.1 = true
  Check.2 = true
)~");
}

// A rule that names it keeps a placeholder.
TEST(SearchingRelation, DoesNotFindWhatWasDeleted)
{
    // The rule is switched off before the deletion, so Note keeps "good". Its placeholder must not
    // be counted as a check: Checks is 1, not 2, also after reopening.
    CheckSession(R"~(parameter Wall = 10mm
check Wall < 20mm
check Wall < 30mm
parameter Note = "?"
rule if Check.1.Result { Note = "good" } else { Note = "bad" }
set Rule.1\Activity = false
delete Check.1
  ! An object that the relation "Rule.1" uses was deleted. A placeholder takes its place.
parameter Checks = 0
formula Checks = Relations.Query("OrvelCheck", "").Size()
parameter Fulfilled = 0
formula Fulfilled = Relations.Query("OrvelCheck", "x.Result == true").Size()
reopen
print
  Wall = 10mm
  Note = good
  Checks = 1
  Fulfilled = 1
  Check.2 = true
)~");
}

TEST(SearchingRelation, DoesNotFindItsOwnResult)
{
    // At a = 10mm the query finds Check.1 alone. If Check.2 also found itself, its own old failure
    // would keep the count at 1 after a = 1mm, and it could never become true again.
    CheckSession(R"~(parameter a = 10mm
check a < 5mm
check Relations.Query("OrvelCheck", "x.Result == false").Size() == 0
print Check.2
  Check.2 = false
set a = 1mm
  ! "Check.2" is out of date; to compute it, write 'update'
update
print Check.2
  Check.2 = true
)~");
    // A sum that included its own Total would grow with every update, from 4kg to 8kg and on,
    // which is why 'update' comes twice. The rule has two results: Box is counted and Total is
    // not, so 4kg + 2kg gives 6kg, and later 5kg + 2kg gives 7kg.
    CheckSession(R"~(parameter Load = 3kg
check Load < 9kg
parameter Total = 0kg
formula Total = Relations.Owner.Query("Mass", "").Sum()
print Total
  Total = 3kg
set Load = 4kg
  ! "Total" is out of date; to compute it, write 'update'
update
update
print Total
  Total = 4kg
delete Formula.1
set Total = 0kg
parameter Box = 0kg
rule Box = 2kg Total = Relations.Owner.Query("Mass", "").Sum()
print Total
  Total = 6kg
set Load = 5kg
  ! "Box" and "Total" are out of date; to compute them, write 'update'
update
update
print Total
  Total = 7kg
)~");
}

TEST(SearchingRelation, ThatContradictsItselfIsTold)
{
    // The rule sets 2mm when the check holds and 5mm when it fails, so each pass reverses the
    // last. In the second part Check.2 demands a failure: with none, it fails itself, is counted,
    // holds again, and the count drops back to 0. Wall = 1mm ends this, because Check.1 then fails
    // for good and Failed rests at 1.
    CheckSession(R"~(parameter Wall = 5mm
check Wall > 3mm
rule if Check.1.Result { Wall = 2mm } else { Wall = 5mm }
  ! "Wall" and "Check.1" are out of date; to compute them, write 'update'
update
  ! Rule.1 can't be brought up to date: relations change again and again what the others read. Switch one off, or change its text.
set Rule.1\Activity = false
update
delete Rule.1
parameter Failed = 0
formula Failed = Relations.Query("OrvelCheck", "x.Result == false").Size()
set Wall = 5mm
check Failed > 0
  ! "Failed" and "Check.2" are out of date; to compute them, write 'update'
update
  ! Formula.1 can't be brought up to date: relations change again and again what the others read. Switch one off, or change its text.
set Wall = 1mm
  ! "Failed" and "Check.2" are out of date; to compute them, write 'update'
update
print Failed
  Failed = 1
)~");
}

// Only who searches takes the check for fulfilled, until it has had its turn.
TEST(SearchingRelation, LeavesAResultToThoseWhoNameTheCheck)
{
    // The rule names Check.2 instead of searching for it, so it must see the real result. At a =
    // 10mm F is above 0, Check.2 fails and State has to be "bad", even though F was computed as if
    // that check held.
    CheckSession(R"~(parameter a = 1mm
check a < 5mm
parameter F = 0
formula F = Relations.Query("OrvelCheck", "x.Result == false").Size()
check F == 0
parameter State = "?"
rule if Check.2.Result { State = "good" } else { State = "bad" }
set a = 10mm
  ! "F" and 2 more are out of date; to compute them, write 'update'
update
print State
  State = bad
set a = 1mm
  ! "F" and 2 more are out of date; to compute them, write 'update'
update
print State
  State = good
)~");
}

TEST(SearchingRelation, CountsWhatItHasFoundThroughAList)
{
    // F doesn't query the document itself but filters the list that the rule fills, so its circle
    // with Check.2 runs through L. It must still be resolved: F goes to 2 and back to 0, where a
    // count of the old failure would leave it at 1.
    CheckSession(R"~(parameter a = 1mm
check a < 5mm
parameter F = 0
parameter L: List
rule L = Relations.Query("OrvelCheck", "")
formula F = L.Filter("OrvelCheck", "x.Result == false").Size()
check F == 0
set a = 10mm
  ! "L" and 2 more are out of date; to compute them, write 'update'
update
print F
  F = 2
set a = 1mm
  ! "L" and 2 more are out of date; to compute them, write 'update'
update
print F
  F = 0
)~");
}
