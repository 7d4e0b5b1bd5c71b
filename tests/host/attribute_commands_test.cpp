/*
 * Writes attributes of parameters and relations from rules, actions and scripts, and expects what
 * other texts read back. The first test builds its session from a table of attributes; the others
 * give theirs as a fixed text. In these texts, lines indented by two spaces are expected output,
 * and the rest is typed. Several tests count runs through rules that append to a list, so an extra
 * or missing run shows up as a wrong number of items.
 */
#include "Session.h"

#include <gtest/gtest.h>

#include <string>

// Each value is written in one way and read in the other one.
TEST(AttributeCommands, AssignmentsAndMethodsWriteAndReadTheSame)
{
    // The two values of a row differ, so a read that returns the older one is noticed. They are
    // printed without quotes, also for strings. Both row numbers of the design table must exist in
    // sizes.txt, which has two rows.
    const struct {
        std::string object, attribute, type, first, second;
    } rows[] = {
        {"Check.1", "Severity", "Integer", "3", "2"},
        {"Check.1", "Warning", "String", "low", "high"},
        {"Check.1", "Activity", "Boolean", "false", "true"},
        {"Check.1", "UserInfoComment", "String", "checked", "twice"},
        {"Formula.1", "Constant", "Boolean", "true", "false"},
        {"Rule.1", "Hidden", "Boolean", "true", "false"},
        {"`Design table.1`", "ConfigurationRow", "Integer", "2", "1"},
    };
    // The object names in the table rest on this order: the first formula becomes Formula.1, and
    // likewise Rule.1, Check.1 and "Design table.1". The last three parameters are named after the
    // types in the table, as the loop builds their names from them.
    std::string session = R"~(parameter x = 1.0
parameter y: Real
parameter z: Real
formula y = 2*x
rule z = x
check x > 0
$ printf 'x\n1\n2\n' >sizes.txt
table sizes.txt
parameter IntegerValue: Integer
parameter StringValue: String
parameter BooleanValue: Boolean
)~";
    for (const auto& [object, attribute, type, first, second] : rows) {
        const std::string value = type + "Value", quote = type == "String" ? "\"" : "";
        // Adds one round to the session: an action writes the attribute and reads it back into the
        // parameter of the matching type. Deleting Act at the end frees the name for the next
        // round.
        const auto run = [&](const std::string& text, const std::string& expected) {
            session += "action Act() = " + text + "\nrun Act()\nprint " + value + "\n  " + value + " = " + expected +
                       "\ndelete Act\n";
        };
        // For Severity this gives: Check.1.Severity = 3 IntegerValue =
        // Check.1.GetAttributeInteger("Severity"). The second call goes the other way, with
        // SetAttributeInteger writing 2 and the plain attribute read.
        run(object + "." + attribute + " = " + quote + first + quote + " " + value + " = " + object + ".GetAttribute" +
                type + "(\"" + attribute + "\")",
            first);
        run(object + ".SetAttribute" + type + "(\"" + attribute + "\", " + quote + second + quote + ") " + value +
                " = " + object + "." + attribute,
            second);
    }
    CheckSession(session.c_str());
}

// The value ends inside the bounds, whichever text or relation sets them first, and nobody hears of states in between.
TEST(AttributeCommands, BoundsMayCrossUntilAllAreSet)
{
    // For x = 2 the lower bound 20 passes the old upper bound 15.5 before the new one, 25.5, is
    // set; only the end result counts. For x = 0 the upper bound is 5.5, and n, an Integer, moves
    // to 5. L gets its bounds from two rules, and at x = 4 only the second reports the move. Cross
    // leaves 50mm above 40mm for good, so it is refused and L stays.
    CheckSession(R"~(parameter n = 3
parameter x: Real = 1
rule n.InferiorRange = 10*x n.SuperiorRange = 10*x + 5.5
  ! Rule.1: Value outside its range: The value of "n" lay outside its range and was moved to 10.
set x = 2
  ! Rule.1: Value outside its range: The value of "n" lay outside its range and was moved to 20.
set x = 0
  ! Rule.1: Value outside its range: The value of "n" lay outside its range and was moved to 5.
undo
print n
  n = 20
set n = 26
  ! The parameter "n" can't take the value 26; possible are 20 to 25.
parameter L = 20mm
rule L.InferiorRange = x*10mm
rule L.SuperiorRange = x*10mm + 5mm
set x = 4
  ! Rule.1: Value outside its range: The value of "n" lay outside its range and was moved to 40.
  ! Rule.3: Value outside its range: The value of "L" lay outside its range and was moved to 40mm.
reopen
action Cross() = L.InferiorRange = 50mm L.SuperiorRange = 40mm
run Cross()
  ! Cross: Range without values: "L" can't be set; its bounds 50mm and 40mm exclude all values.
print L
  L = 40mm
)~");
}

// The default that a rule begins with is no bound of its own.
TEST(AttributeCommands, ABoundThatTheTextReplacesMovesNothing)
{
    // With Load = 2kg the rule first sets 50mm, then 100mm. Width = 80mm would be cut if the first
    // bound acted at once. At 1kg the condition fails, 50mm remains, and Width is moved.
    CheckSession(R"~(parameter Width = 80mm
parameter Load = 2kg
rule Width.SuperiorRange = 50mm if Load > 1kg { Width.SuperiorRange = 100mm }
set Load = 3kg
print Width
  Width = 80mm
set Load = 1kg
  ! Rule.1: Value outside its range: The value of "Width" lay outside its range and was moved to 50mm.
)~");
}

// The units of a text may be checked after its first run.
TEST(AttributeCommands, UnitsCountFromTheFirstRunOn)
{
    // The unit of an item taken from a list, or of a value set through p, shows only when the text
    // runs. The failed rules leave L untouched, while the failed formula leaves W unset instead of
    // at its old 5mm.
    CheckSession(R"~(parameter L = 20mm
parameter W = 5mm
rule L.SuperiorRange = List(3kg).GetItem(1)
  ! Line 1: The rule "Rule.1" failed. The units don't fit: Mass and Length.
rule let p (ValuePointer) set p = L p.SetValue(2*3kg)
  ! Line 1: The rule "Rule.2" failed. The units don't fit: Mass and Length.
rule Rule.1.SetAttributeDimension("Wide", 3kg, "Length")
  ! Line 1: The rule "Rule.3" failed. The units don't fit: Mass and Length.
formula W = L*L + List(3mm).GetItem(1)
  ! Line 1: The formula "Formula.1" failed. The units can't be combined: Area + Length.
print
  L = 20mm
  W = <unset>
)~");
}

TEST(AttributeCommands, PossibleValuesThatDontFitAreLeftOut)
{
    // 3kg is dropped and 20mm stays as the only possible value. In Replace neither value fits, so
    // the former list stays in force and 8mm is still refused.
    CheckSession(R"~(parameter L = 20mm
rule L.AuthorizedValues = List(20mm, 3kg)
  ! Rule.1: Line 1: The parameter "L" can't take the value 3kg; possible are 20mm.
set L = 30mm
  ! The parameter "L" can't take the value 30mm; possible are 20mm.
action Replace() = L.AuthorizedValues = List(8kg, 8m2)
run Replace()
  ! Replace: Line 1: The parameter "L" can't take the value 8kg, 8m2; possible are 20mm.
set L = 8mm
  ! The parameter "L" can't take the value 8mm; possible are 20mm.
)~");
}

// Each rule appends when it runs.
TEST(AttributeCommands, AChangeConcernsOnlyTextsThatReadTheAttribute)
{
    // The conditions are written to hold on each run, so the length of a list is the number of
    // runs. Comment and UserInfoComment concern the same attribute, as do Hidden and Show, which
    // is why Comments and Shown reach two. Setting the range or Constant of p, or the name of the
    // check, starts none of these rules.
    CheckSession(R"~(parameter p = 1
parameter Any: List
parameter Comments: List
parameter Shown: List
parameter Found: List
parameter Active: List
check p > 0
rule Any.Append(p)
rule if p.UserInfoComment <> "x" { Comments.Append(1) }
rule if p.Show or p.Show == false { Shown.Append(1) }
rule if Any.Size() > 0 and List(p).GetItem(1) <> NULL { Found.Append(1) }
rule if Check.1.Activity { Active.Append(1) }
script Explain(x) = x.Comment = "why"
script Hide(x) = x.Hidden = true
action Limit() = p.SuperiorRange = 50 p.Constant = true
action Name() = Check.1.Name = "Positive" Check.1.Hidden = true
run Name()
run Explain(p)
print Comments
  Comments = List(1, 1)
run Hide(p)
run Limit()
print
  p = 1
  Any = List(p)
  Comments = List(1, 1)
  Shown = List(1, 1)
  Found = List(1)
  Active = List(1)
  Positive = true
)~");
}

// A text may give an object attributes that its type hasn't got.
TEST(AttributeCommands, AnAttributeOfOneObjectIsPartOfTheDocument)
{
    // Reviews shows when Rule.1 ran: undo takes back "Bob", and reopening adds nothing. Undoing
    // the delete of Check.1 also reconnects the relations, so Give reaches Reviewer again. After
    // Formula.1 is deleted, Wall is still above 0mm, so HasSource can only be false because the
    // attribute "Source" now gives NULL.
    CheckSession(R"~(parameter Wall = 5mm
parameter Width = 1mm
parameter Reviewer: String
parameter HasSource: Boolean
parameter Names: List
parameter Reviews: List
check Wall > 1mm
formula Width = 2*Wall
formula Names = Check.1.ListAttributeNames("", true)
action Give(name : #In String) = Check.1.SetAttributeString("Reviewer", name)
run Give("Ada")
action Link() = Check.1.SetAttributeObject("Source", Formula.1)
run Link()
formula Reviewer = Check.1.GetAttributeString("Reviewer")
rule Reviews.Append(Check.1.GetAttributeString("Reviewer"))
run Give("Bob")
print Reviewer
  Reviewer = Bob
undo
print Reviewer
  Reviewer = Ada
run Give("Eve")
formula HasSource = Wall > 0mm and Check.1.GetAttributeObject("Source") <> NULL
reopen
print
  Wall = 5mm
  Width = 10mm
  Reviewer = Eve
  HasSource = true
  Names = List("Reviewer", "Source")
  Reviews = List("Ada", "Eve")
  Check.1 = true
run Give("Kim")
print Reviews
  Reviews = List("Ada", "Eve", "Kim")
delete Check.1
  ! An object that the relation "Formula.2" uses was deleted. A placeholder takes its place.
  ! An object that the relation "Give" uses was deleted. A placeholder takes its place.
  ! An object that the relation "Link" uses was deleted. A placeholder takes its place.
  ! An object that the relation "Formula.3" uses was deleted. A placeholder takes its place.
  ! An object that the relation "Rule.1" uses was deleted. A placeholder takes its place.
  ! An object that the relation "Formula.4" uses was deleted. A placeholder takes its place.
undo
run Give("Leo")
print Reviewer
  Reviewer = Leo
delete Formula.1
  ! An object that the relation "Link" uses was deleted. A placeholder takes its place.
set Wall = 6mm
print HasSource
  HasSource = false
)~");
}
