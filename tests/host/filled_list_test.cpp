/*
 * Runs sessions whose rules edit lists or start scripts, and checks how often and in which order
 * they run. The lists serve as the record: a run too many leaves an item too many, and the order
 * of the items shows which rule came first. An item written as 1*a is a number fixed by that run,
 * while a bare a stays in the list as a parameter and is printed by its name.
 */
#include "DirectSession.h"
#include "Session.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>

// A rule that fills a list or starts a script does so once for each change of what its text reads.

TEST(FilledList, KeepsWhatAnActionEdits)
{
    // The rule makes the list 3, 1, 10kg; the actions turn it into 4, 1, 10, then 1, 4, 10 and at
    // last 1, 4, which gives 5kg. Only a new Load may append again, with 2*6kg.
    CheckSession(R"~(parameter Load = 5kg
parameter Masses: List
set Masses = List(3kg, 1kg)
rule Masses.Append(2*Load)
parameter Total: Mass
formula Total = Masses.Sum()
action Replace() = Masses[1] = 4kg
action Move() = Masses.ReorderItem(1, 2)
action Remove() = Masses.RemoveItem(3)
run Replace()
run Move()
print
  Load = 5kg
  Masses = List(1kg, 4kg, 10kg)
  Total = 15kg
run Remove()
update
print Total
  Total = 5kg
undo
redo
reopen
update
print Total
  Total = 5kg
set Load = 6kg
print Masses
  Masses = List(1kg, 4kg, 12kg)
)~");
}

// What an action or a reaction edits there is no longer what the rule computes.
TEST(FilledList, IsFilledAgainFromTheStartWhenItWasEdited)
{
    // Because the rule begins with RemoveAll, it can run again after each edit without piling up
    // items.
    CheckSession(R"~(parameter a = 1
parameter t = 1
parameter L: List
rule L.RemoveAll() L.Append(10*a)
action Replace() = L[1] = 7
reaction t = L.RemoveItem(1)
run Replace()
print L
  L = List(10)
set t = 2
print L
  L = List(10)
action Add() = L.Append(7)
run Add()
print L
  L = List(10)
)~");
}

TEST(FilledList, MayBeBegunByTwoRulesUnderConditions)
{
    // At Load = 2 the first rule puts 4 for Bolts, then the fourth adds 4 and the third 2. Mode
    // stays 1, so the 6 of Welds never gets in.
    CheckSession(R"~(parameter Load = 1
parameter Mode = 1
parameter Bolts = 0
parameter Welds = 0
parameter Notes: List
rule if Mode == 1 { Notes.RemoveAll() Notes.Append(1*Bolts) }
rule if Mode == 2 { Notes.RemoveAll() Notes.Append(1*Welds) }
rule Bolts = 2*Load Notes.Append(1*Load)
rule Welds = 3*Load Notes.Append(2*Load)
set Load = 2
print Notes
  Notes = List(4, 4, 2)
)~");
}

// Also when their texts, or what reads the other lists, stand in another order.
TEST(FilledList, IsEmptiedBeforeOtherRulesAddToIt)
{
    // The second rule empties L, so the 5 of the first has to come behind its x. After M is set to
    // List(0), the first rule adds its 1 again and then 5 for the new a; setting L must not
    // lengthen M.
    CheckSession(R"~(parameter a = 1
parameter x = 1
parameter First = 0
parameter L: List
parameter M: List
formula First = M.Size()
rule L.Append(1*a) M.Append(1*a)
rule L.RemoveAll() L.Append(x)
print M
  M = List(1)
formula x = 10*a
set M = List(0)
set a = 5
print
  a = 5
  x = 50
  First = 3
  L = List(x, 5)
  M = List(0, 1, 5)
set L = List(0, 7)
print M
  M = List(0, 1, 5)
)~");
}

TEST(FilledList, HandsItemsOnToListsThatOtherRulesEmpty)
{
    // B and C have to be emptied before the rule written above adds to them, against the order of
    // the texts: B gets 3*2 = 6 before 2*2 = 4.
    CheckSession(R"~(parameter a = 1
parameter A: List
parameter B: List
parameter C: List
rule A.RemoveAll() A.Append(1*a) B.Append(2*a)
rule B.RemoveAll() B.Append(3*a) C.Append(4*a)
rule C.RemoveAll() C.Append(5*a)
set a = 2
print
  a = 2
  A = List(2)
  B = List(6, 4)
  C = List(10, 8)
)~");
}

// Each fills one of them again when the other one has emptied it, and leaves its own as it is.
TEST(FilledList, MayBelongToTwoRulesThatEmptyEachOthers)
{
    // No order of whole runs suits both lists: L needs the second rule first, M the first. Each
    // list still begins with the item of the rule that empties it.
    CheckSession(R"~(parameter a = 1
parameter L: List
parameter M: List
rule L.Append(1*a) M.RemoveAll() M.Append(2*a)
rule M.Append(3*a) L.RemoveAll() L.Append(4*a)
print
  a = 1
  L = List(4, 1)
  M = List(2, 3)
set a = 2
update
print
  a = 2
  L = List(8, 2)
  M = List(4, 6)
)~");
}

TEST(FilledList, GetsWhatAFailedRuleStillOwesIt)
{
    // M refuses the append while Formula.1 computes it, so the rule owes it 10*5 = 50. That is
    // paid once; neither the undone change of a nor the refill of L may add a second 50.
    CheckSession(R"~(parameter a = 5
parameter b = 1
parameter L: List
parameter M: List
formula M = List(1)
rule L.RemoveAll() L.Append(1*b)
rule M.Append(10*a) L.Append(1*a)
  ! Line 1: The rule "Rule.2" failed. The value of "M" was not changed, since a relation computes it: List(1)
delete Formula.1
set b = 2
print
  a = 5
  b = 2
  L = List(2, 5)
  M = List(1, 50)
set a = 0
undo
set L = List(9)
print
  a = 5
  b = 2
  L = List(2, 5)
  M = List(1, 50)
)~");
}

// A sheet leaves its readers to the next update, whatever happens to their lists before.
TEST(FilledList, GetsWhatTheSheetOfItsRuleHoldsByNow)
{
    const Engine engine;
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("widths.txt");
    // The temporary stream closes at the end of this statement, so the table command finds the
    // lines written.
    std::ofstream(file.CastToCharPtr()) << "Width\n1\n2\n";
    DirectSession session(folder.Path("plate.qar"));
    for (const char* command : {"parameter Width = 1", "parameter t = 1", "parameter A: List", "parameter B: List",
                                "rule if t > 0 { A.RemoveAll() }"})
        session.Run(command);
    session.Run(("table " + file).CastToCharPtr());
    // SetCell counts the header line and CellAsReal doesn't, so rows 3 and 2 mean the same cell,
    // which changes from 2 to 17. t = 2 empties A, which gets 17 again, while B must get its 17
    // just once.
    for (const char* command :
         {"set Design table.1\\Activity = false",
          "rule A.Append(`Design table.1`.Sheet.CellAsReal(2, 1)) "
          "B.Append(`Design table.1`.Sheet.CellAsReal(2, 1))",
          "action Put() = `Design table.1`.Sheet.SetCell(3, 1, 17)", "run Put()", "set t = 2", "update"})
        session.Run(command);
    // C++ leaves open which print runs first, but the answers are joined in this order.
    EXPECT_EQ(session.Run("print A") + session.Run("print B"), "A = List(17)\nB = List(2, 17)\n");
}

TEST(FilledList, IsNotLengthenedByUpdatesWhileItsRulesContradictEachOther)
{
    // Former notes the length before the updates, so Growth counts only the items added since. The
    // new text no longer reads M, which ends the circle, and its run adds one.
    CheckSession(R"~(parameter L: List
parameter M: List
parameter Former = 0
rule L.Append(M.Size())
rule M.Append(L.Size())
  ! Rule.2: The relation depends on itself
  ! Rule.1: The relation depends on itself
action Note() = Former = L.Size()
run Note()
update
  ! "Rule.1" failed after it had changed a list. It runs again once something that it reads has changed.
reopen
update
  ! "Rule.1" failed after it had changed a list. It runs again once something that it reads has changed.
parameter Growth = 0
formula Growth = L.Size() - Former
print Growth
  Growth = 0
modify Rule.1 = L.Append(1*Former)
update
print Growth
  Growth = 1
)~");
}

TEST(FilledList, GetsEachItemOnceFromARuleThatLeadsToThoseWhoEmptyIt)
{
    // The second rule computes N, which the others read, yet its items belong behind theirs: at
    // Load = 2, L gets N = 10 before 10*2 = 20.
    CheckSession(R"~(parameter Load = 1
parameter N = 0
parameter L: List
parameter M: List
rule L.RemoveAll() L.Append(1*N)
rule N = 5*Load M.Append(10*Load) L.Append(10*Load)
rule M.RemoveAll() M.Append(2*N)
print
  Load = 1
  N = 5
  L = List(5, 10)
  M = List(10, 10)
set Load = 2
print
  Load = 2
  N = 10
  L = List(10, 20)
  M = List(20, 20)
)~");
}

TEST(FilledList, CannotBeEmptiedTwice)
{
    CheckSession(R"~(parameter L: List
parameter M: List
action Remove() = L.RemoveItem(1)
action Clear() = L.RemoveAll()
rule L.Append(7) M.Append(7)
run Remove()
run Clear()
print
  L = List()
  M = List(7)
)~");
}

TEST(FilledList, IsEditedByOneRuleBehindTheOthers)
{
    // The second rule overwrites the first item after each append: 21 becomes 14, then the list is
    // 16, 24 and at last 18, 24, 27.
    CheckSession(R"~(parameter W = 7mm
parameter L: List
rule L.Append(3*W)
rule L[1] = 2*W
print L
  L = List(14mm)
set W = 8mm
set W = 9mm
update
print L
  L = List(18mm, 24mm, 27mm)
)~");
}

TEST(FilledList, KeepsTheOrderOfItsRules)
{
    // All four leave W, 2*W. The rule behind them reads nothing that changes, but its 7mm must
    // come back last each time they empty the list.
    const char* const rules[] = {
        "rule L.RemoveAll() let i = 1 for i while i <= 2 { L.Append(i*W) }",
        "rule L.RemoveAll() L.InsertItem(2*W, 1) L.InsertItem(W + 0mm, 1)",
        "rule if W > 1mm { L.RemoveAll() L.Append(2*W) L.Append(1*W) L.ReorderItem(1, 2) }",
        "action Fill() = L.RemoveAll() let i = 1 for i while i <= 2 { L.Append(i*W) }\nrule Fill.Run()",
    };
    for (const std::string rule : rules)
        CheckSession(("parameter W = 10mm\nparameter L: List\n" + rule + R"~(
rule L.Append(7mm)
print L
  L = List(10mm, 20mm, 7mm)
set W = 9mm
set W = 8mm
print L
  L = List(8mm, 16mm, 7mm)
)~")
                         .c_str());
}

// Whoever puts items before or behind all others doesn't read these, by whatever method.
TEST(FilledList, IsOnlyFilledByItemsThatComeFirstOrLast)
{
    struct Case {
        const char *first, *second, *filled, *later;
    };
    // Position 0 means the end for AddItem, as Size() + 1 does for the methods used here. In the
    // second case 10 goes in before 5, and W = 6mm later puts 6 and then 12 in front.
    const Case cases[] = {
        {"AddItem(1*W, 0)", "AddItem(2*W, 0)", "5mm, 10mm", "5mm, 10mm, 7mm, 6mm, 12mm"},
        {"InsertItem(1*W, 1)", "InsertItem(2*W, 1)", "10mm, 5mm", "12mm, 6mm, 10mm, 5mm, 7mm"},
        {"AddItem(1*W, 0)", "InsertItem(2*W, 1)", "10mm, 5mm", "12mm, 10mm, 5mm, 7mm, 6mm"},
        {"AddItem(1*W, L.Size() + 1)", "InsertItem(2*W, 1 + L.Size())", "5mm, 10mm", "5mm, 10mm, 7mm, 6mm, 12mm"},
        {"SetItem(1*W, L.Size() + 1)", "Append(2*W)", "5mm, 10mm", "5mm, 10mm, 7mm, 6mm, 12mm"},
    };
    // N = 5 is two items, the 7 and two more, so Size() within a position must not make a rule run
    // again.
    for (const auto& [first, second, filled, later] : cases)
        CheckSession(
            (std::string("parameter W = 5mm\nparameter L: List\nparameter N = 0\nformula N = L.Size()\nrule L.") +
             first + "\nrule L." + second + "\nupdate\nprint L\n  L = List(" + filled + R"~()
action Add() = L.Append(7mm)
run Add()
update
set W = 6mm
print
  W = 6mm
  L = List()~" +
             later + ")\n  N = 5\n")
                .c_str());
}

TEST(FilledList, GetsNothingNewFromWhatARuleDoesNotReadOfACheck)
{
    // Each rule reads one attribute and adds an item only when that changes. Result is false for 7
    // < 5 and for 7 < 6, so one false is added; the Severity Warning reads as 3.
    CheckSession(R"~(parameter s = 1
parameter L: List
check s < 5
rule if Check.1.Activity { L.Append("active") } else { L.Append("off") }
rule L.Append(Check.1.Severity)
rule L.Append(Check.1.Result)
print L
  L = List("active", 1, true)
set s = 7
modify Check.1 = s < 6
print L
  L = List("active", 1, true, false)
set Check.1\Severity = Warning
set Check.1\Activity = false
print L
  L = List("active", 1, true, false, 3, "off")
)~");
}

TEST(FilledList, HasOneItemOfARuleThatSearchesItsOwnPlace)
{
    // N counts the check and both rules, so it follows the second one. That rule joins what it
    // searches itself, but must still append once.
    CheckSession(R"~(parameter A = 0mm
parameter K: List
parameter N = 0
check A > 0mm
rule N = Relations.Children.Size()
rule K.Append(Relations.Query("OrvelCheck", "x.Result == false").Size())
print
  A = 0mm
  K = List(1)
  N = 3
  Check.1 = false
)~");
}

TEST(FilledList, GetsNothingFromAnUpdateAfterAFailureThatWasUndone)
{
    CheckSession(R"~(parameter A = 2.0
parameter K: List
rule K.Append(1/A)
set A = 0
  ! Line 1: The rule "Rule.1" failed. Division by zero.
update
  ! Line 1: The rule "Rule.1" failed. Division by zero.
undo
update
print K
  K = List(0.5)
)~");
}

// Else another rule would have to fill the list again, which has nothing new to follow.
TEST(FilledList, IsNotEmptiedByAnUpdateAfterAFailure)
{
    CheckSession(R"~(parameter a = 1
parameter z = 1
parameter t: Real = 0
parameter L: List
rule L.RemoveAll() t = 1/z
rule L.Append(2*a)
set z = 0
  ! Line 1: The rule "Rule.1" failed. Division by zero.
update
  ! "Rule.1" failed after it had changed a list. It runs again once something that it reads has changed.
print L
  L = List(2)
set z = 2
print
  a = 1
  z = 2
  t = 0.5
  L = List(2)
)~");
}

// Each run would take out or move another item.
TEST(FilledList, KeepsItsItemsInAnUpdateAfterAFailure)
{
    struct Case {
        const char *edit, *once, *twice, *thrice;
    };
    // once, twice and thrice are the list after so many runs. The run at z = 0 counts though it
    // fails, since its edit stands before the division.
    for (const auto& [edit, once, twice, thrice] :
         {Case{"RemoveItem(1)", "2, 3, 4", "3, 4", "4"},
          Case{"ReorderItem(1, 4)", "2, 3, 4, 1", "3, 4, 1, 2", "4, 1, 2, 3"}})
        CheckSession(
            (std::string(
                 "parameter z = 1\nparameter t: Real = 0\nparameter L: List\nset L = List(1, 2, 3, 4)\nrule L.") +
             edit + " t = 1/z\nprint L\n  L = List(" + once + R"~()
set z = 0
  ! Line 1: The rule "Rule.1" failed. Division by zero.
update
  ! "Rule.1" failed after it had changed a list. It runs again once something that it reads has changed.
print L
  L = List()~" +
             twice + ")\nset z = 2\nprint L\n  L = List(" + thrice + ")\n")
                .c_str());
}

TEST(FilledList, GetsNothingFromAnUpdateAfterATextThatWasUndone)
{
    // The failed text has appended nothing, and undo brings back one whose item is in the list
    // already.
    CheckSession(R"~(parameter z = 0
parameter L: List
check z == 0
rule Check.1\Activity = true L.Append(1)
modify Rule.1 = L.Append(1/z)
  ! Line 1: The rule "Rule.1" failed. Division by zero.
undo
update
print L
  L = List(1)
)~");
}

// The rule reads nothing new then, though what it switches came back meanwhile.
TEST(FilledList, GetsNothingFromAnUpdateAfterADeletionThatWasUndone)
{
    // The rule only writes Activity, so switching the check off by hand gives it no reason to
    // append a again.
    CheckSession(R"~(parameter a = 1
parameter L: List
check a > 0
rule L.Append(a) Check.1.Activity = true
delete Check.1
  ! An object that the relation "Rule.1" uses was deleted. A placeholder takes its place.
update
  ! The rule "Rule.1" failed. An object that it uses was deleted.
undo
set Check.1\Activity = false
update
print L
  L = List(a)
)~");
}

TEST(FilledList, GetsNothingFromAnUpdateForARuleThatSwitchesAReaction)
{
    CheckSession(R"~(parameter e = 1
parameter L: List
reaction e = L.RemoveAll()
rule Reaction.1.Activity = true L.Append(2*e)
update
update
print L
  L = List(2)
)~");
}

TEST(FilledList, GetsOneItemWhenARuleReadsALawAndItsResult)
{
    // The law also sets b, so b is 1 + 1 = 2 and Evaluate(2) gives 3. The refused text leaves b at
    // 2 and gives 2 + 2*1 = 4. The last one changes both the law and b, to 4, yet adds the single
    // item 4 + 3 = 7.
    CheckSession(R"~(parameter a = 1
parameter b = 4
parameter L: List
law a, b = b = a + 1
rule L.Append(Law.1.Evaluate(b))
modify Law.1 = b = a + 2*L.Size()
  ! "Law.1" can't be active: it depends on "Rule.1", which depends on it.
modify Law.1 = b = a + 3
print L
  L = List(3, 4, 7)
)~");
}

TEST(FilledList, IsNotFilledAgainForAScriptThatIsAllowed)
{
    // At Width = 6mm the first rule appends to Log but can't start Take, so allow leaves it
    // waiting and Stock stays at 99. The second has changed nothing yet and runs at once, so
    // Spares falls to 99.
    CheckSession(R"~(parameter Width = 5mm
parameter Stock = 100
parameter Spares = 100
parameter Log: List
script Take(s) = s = s - 1
rule Log.Append(1*Width) Take.Run(Stock)
rule if Width > 5mm { Take.Run(Spares) }
reopen
  qareval: "Rule.1" and 1 more can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
set Width = 6mm
  ! "Rule.1" and 1 more can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
allow
  ! "Rule.1" doesn't run again now, since it has changed a list already. It does once something that it reads has changed.
print
  Width = 6mm
  Stock = 99
  Spares = 99
  Log = List(5mm, 6mm)
set Width = 7mm
print
  Width = 7mm
  Stock = 98
  Spares = 98
  Log = List(5mm, 6mm, 7mm)
)~");
}

TEST(StartedScript, RunsOnceForEachChange)
{
    // Stock counts the starts: 100 - 9 = 91, then 91 - 8 = 83 whatever the updates. A new text of
    // the script is a change too and takes 2*8, which leaves 67.
    CheckSession(R"~(parameter Total = 9kg
parameter Stock = 100kg
parameter Checks = 0
script Take(s, m) = s = s - m
check Total > 0kg
formula Checks = Relations.Query("OrvelCheck", "").Size()
rule if Total > 1kg and Checks > 0 { Take.Run(Stock, Total) }
update
set Total = 8kg
update
update
print Stock
  Stock = 83kg
modify Take = s = s - 2*m
print Stock
  Stock = 67kg
)~");
}
