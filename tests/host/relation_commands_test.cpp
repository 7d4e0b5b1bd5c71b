/*
 * Runs sessions of qareval commands on relations (formulas, rules, checks, constraints, laws,
 * symmetric relations) and compares what they print with what is written here. In a session, the
 * lines indented by two spaces are the expected output of the command above them, and an
 * exclamation mark after the indent starts a message. The commands of one session share one
 * document and one undo history, so their order matters, and numbered names such as Formula.1
 * follow from the order of creation. The command "changes" lists what differs since the previous
 * "changes", and "reopen" continues with the saved document. Where output, errors and exit status
 * matter separately, RunCommand takes the place of CheckSession.
 */
#include "Session.h"
#include "Shell.h"

#include <gtest/gtest.h>

// Covers six kinds of relation in one document, so that a single change of Width reaches a
// formula, a rule, a check, a constraint and a symmetric relation together, while x drives the
// law.
TEST(RelationCommands, EachKindFollowsItsInputsAlsoAfterUndoAndInTheSavedDocument)
{
    // With Width = 40mm the rule sets Height to 20mm, so Area is 800mm2, shown as 0.0008m2, and
    // the check against 500mm2 turns false; Depth is 2*40 - 10 = 70mm. Two undos match the two
    // sets, although a reopen lies before them. The last step puts Width exactly on 30mm: the rule
    // compares with a strict "greater than", so Height falls back to 10mm.
    CheckSession(R"~(parameter Width = 20mm
parameter Height = 10mm
parameter Area: Area
parameter Depth: Length
parameter x: Real = 0.5
parameter y: Real
formula Area = Width * Height
rule if Width > 30mm { Height = 20mm } else { Height = 10mm }
check Area < 500mm2
constraint Width <= 35mm
law x, y = y = 2*x
symmetric Depth = 2*Width - 1cm
relations
  Formula.1: Area = Width * Height
  Rule.1: if Width > 30mm { Height = 20mm } else { Height = 10mm }
  Check.1: Area < 500mm2
  Optimisation constraint.1: Width <= 35mm
  Law.1: y = 2*x
  Symmetric relation.1: Depth = 2*Width+-10mm
changes
  Width = 20mm
  Height = 10mm
  Area = 0.0002m2
  Depth = 30mm
  x = 0.5
  y = 1
  Check.1 = true
  Optimisation constraint.1 = true
reopen
set Width = 40mm
set x = 2
changes
  Width = 40mm
  Height = 20mm
  Area = 0.0008m2
  Depth = 70mm
  x = 2
  y = 4
  Check.1 = false
  Optimisation constraint.1 = false
undo
undo
changes
  Width = 20mm
  Height = 10mm
  Area = 0.0002m2
  Depth = 30mm
  x = 0.5
  y = 1
  Check.1 = true
  Optimisation constraint.1 = true
redo
print Depth
  Depth = 70mm
reopen
print Height
  Height = 20mm
set Width = 30mm
print Height
  Height = 10mm
)~");
}

TEST(RelationCommands, ComeAndGoWithUndo)
{
    // Undo runs backwards through set, delete, rename, modify and formula, and the value has to
    // come back with the relation: 3mm for 3*a, 2mm for 2*a, and then 5mm, the value b had before
    // a formula computed it. The new "set b = 6mm" after these undos drops the steps that could be
    // redone, so the second redo finds nothing.
    CheckSession(R"~(parameter a = 1mm
parameter b = 5mm
formula b = 2*a
modify Formula.1 = 3*a
rename Formula.1 = triple
delete triple
relations
set b = 4mm
undo
undo
relations
  triple: b = 3*a
print b
  b = 3mm
undo
undo
relations
  Formula.1: b = 2*a
print b
  b = 2mm
undo
relations
print b
  b = 5mm
set b = 6mm
undo
redo
redo
  ! there is nothing to redo
)~");
}

// Gives broken texts to the relation kinds and to modify. A refused command must leave no
// relation, no changed value and no undo step.
TEST(RelationCommands, ATextThatCannotBeReadMakesAndChangesNothing)
{
    // The undo steps prove the last point: three parameters, one formula and "set a = 2mm" are
    // five accepted commands, so the sixth undo must find nothing. The modify that fails leaves
    // 2*a in force, which is why b is 4mm after a becomes 2mm.
    CheckSession(R"~(parameter a = 1mm
parameter b = 2mm
parameter n = 3
formula b = 3*
  ! Line 1: This text can't be understood. A value is expected here, not the end of the text.
formula b = 3*c
  ! Line 1: There is no parameter or variable named "c" here.
rule if a > { b = a }
  ! Line 1: This text can't be understood. A value is expected here, not "{".
check a +
  ! Line 1: This text can't be understood. A value is expected here, not the end of the text.
constraint a <= b
  ! Line 1: This text can't be understood. A number such as 5mm is expected here, not "b".
law a, b = b = (a
  ! Line 1: This text can't be understood. ")" is expected here, not the end of the text.
symmetric b = a*3
  ! b = a*3: write A*INPUT + B, where A and B are numbers
symmetric b = 2*n
  ! Integer and Length can't be tied
formula c = a
  ! there is no parameter "c"; write 'parameter c: Length', then 'formula c = a'
relations
print
  a = 1mm
  b = 2mm
  n = 3
formula b = 2*a
modify Formula.1 = 2*a +
  ! Line 1: This text can't be understood. A value is expected here, not the end of the text.
modify Formula.2 = a
  ! there is no relation or script "Formula.2"
relations
  Formula.1: b = 2*a
set a = 2mm
print b
  b = 4mm
undo
undo
undo
undo
undo
undo
  ! there is nothing to undo
)~");
}

// A misfit of units doesn't stop the relation from being made or changed; it is reported and
// marked in the list of relations.
TEST(RelationCommands, UnitsThatDoNotFitAreAWarning)
{
    // The commands go in as separate arguments, so that the numbers in front of the errors can be
    // checked: the formula is the third command and the modify the fourth.
    const Outcome outcome = RunCommand("qareval --document box.qar 'parameter a = 1mm' 'parameter b: Length'"
                                       " 'formula b = a + 1N' 'modify Formula.1 = a + 2N' relations");
    EXPECT_EQ(outcome.output, "Formula.1 (units don't fit): b = a + 2N\n");
    // One string serves both commands, because the message names the kinds of unit and a fixed
    // example, not the 1N or 2N of the text.
    const std::string warning = "Formula.1: Line 1: The units can't be combined: Length + Force. The text is used all "
                                "the same, as if 5N were 5m.\n";
    EXPECT_EQ(outcome.error, "3: " + warning + "4: " + warning);
    // A warning keeps the exit status at 0, unlike a relation that fails, which gives 1 further
    // down.
    EXPECT_EQ(outcome.status, 0);
}

TEST(RelationCommands, AFormulaForAPlainNumberTellsThatItsValueLosesAUnit)
{
    // Lengths count in metres when the unit is lost, so 20mm becomes 0.02. The warning comes again
    // on reopen, since it belongs to the text and not to the moment of typing. Dividing by 1mm, as
    // the message proposes, gives 20 and makes the next reopen silent.
    CheckSession(R"~(parameter Width = 20mm
parameter Steps: Real
formula Steps = Width
  ! Formula.1: Line 1: The units don't fit: Length and plain number. The text is used all the same, as if 5m were 5. Write: Width/1mm
reopen
  qareval: Formula.1: Line 1: The units don't fit: Length and plain number. The text is used all the same, as if 5m were 5. Write: Width/1mm
print Steps
  Steps = 0.02
modify Formula.1 = Width/1mm
reopen
print Steps
  Steps = 20
)~");
}

TEST(RelationCommands, AFormulaTellsThatAnItemOfAListLosesItsUnit)
{
    // Parts is declared as a plain list, so that its first item is a mass can be seen from its
    // content, not from the declaration. The proposed text divides the item by 1kg and gives
    // 2kg/1kg = 2.
    CheckSession(R"~(parameter Parts: List
set Parts = List(2kg)
parameter Scale: Real
formula Scale = Parts[1]
  ! Formula.1: Line 1: The units don't fit: Mass and plain number. The text is used all the same, as if 5kg were 5. Write: Parts.GetItem(1)/1kg
modify Formula.1 = Parts.GetItem(1)/1kg
print Scale
  Scale = 2
)~");
}

// A relation that would compute a parameter twice or close a circle is kept, but inactive, so that
// it can be switched on once the obstacle is gone.
TEST(RelationCommands, ARelationThatCannotBeActiveNamesTheOtherAndStays)
{
    // Formula.2 is refused while Formula.1 computes b, also when its Activity is set by hand.
    // After Formula.1 is deleted it can be switched on, and b = 3*1mm passes through Formula.3 to
    // c. Formula.4 and Formula.5 stay inactive, so a keeps 1mm and d is unset until the second
    // symmetric relation computes it: -3mm + 10mm = 7mm.
    CheckSession(R"~(parameter a = 1mm
parameter b: Length
parameter c: Length
parameter d: Length
formula b = 2*a
formula b = 3*a
  ! "Formula.2" can't be active: "Formula.1" computes its result already.
  ! to change "Formula.1", write 'modify Formula.1 = 3*a'
symmetric b = 4*a
  ! "Symmetric relation.1" can't be active: "Formula.1" computes its result already.
formula c = b
formula a = c
  ! "Formula.4" can't be active: it depends on "Formula.3", which depends on it.
formula d = d + 1mm
  ! "Formula.5" can't be active: it depends on its own result.
set Formula.2\Activity = true
  ! "Formula.2" can't be active: "Formula.1" computes its result already.
print Formula.2\Activity
  Formula.2\Activity = false
delete Formula.1
set Formula.2\Activity = true
print
  a = 1mm
  b = 3mm
  c = 3mm
  d = <unset>
symmetric d = -b + 10mm
print d
  d = 7mm
)~");
}

TEST(RelationCommands, AComputedParameterIsSetByHandWhileItsRelationIsInactive)
{
    // While Formula.1 is inactive, b keeps 5mm even though a changes; switching it on computes
    // 2*2mm = 4mm at once. Then Formula.2 takes over the switch: at a = 2mm the condition a > 2mm
    // is false and b can be set, while a = 3mm makes the relation active again and overwrites the
    // 5mm with 6mm.
    CheckSession(R"~(parameter a = 1mm
parameter b: Length
formula b = 2*a
set b = 5mm
  ! "b" is read-only: "Formula.1" computes it, until 'set Formula.1\Activity = false'
set Formula.1\Activity = false
set b = 5mm
set a = 2mm
print b
  b = 5mm
set Formula.1\Activity = true
print b
  b = 4mm
formula Formula.1\Activity = a > 2mm
relations
  Formula.1 (inactive): b = 2*a
  Formula.2: Formula.1\Activity = a > 2mm
set b = 5mm
set a = 3mm
print b
  b = 6mm
parameter c = 1mm
symmetric c = 2*a
set c = 5mm
  ! "c" is read-only: "Symmetric relation.1" computes it, until 'set Symmetric relation.1\Activity = false'
set Symmetric relation.1\Activity = false
set c = 5mm
)~");
}

// Names with blanks or operators are shown in backquotes, and the printed text must be accepted as
// input in the same form.
TEST(RelationCommands, TextsFollowNamesAndCanBeTypedAgainAsShown)
{
    // The name "a = b" would read as an assignment without its quotes. The formula is deleted and
    // typed again from the printed text to prove that it can be read. Four undos take back the new
    // formula, the deletion and both renames, and the text shows the old names again.
    CheckSession(R"~(parameter Width = 1mm
parameter b: Length
formula b = 2*Width
rename Width = My width
rename b = `a = b`
relations
  Formula.1: `a = b` = 2*`My width`
delete Formula.1
formula `a = b` = 2*`My width`
undo
undo
undo
undo
relations
  Formula.1: b = 2*Width
)~");
}

// A question mark in front of a name means the parameter where the same text also uses that name
// for a local variable or a constant.
TEST(RelationCommands, AParameterCalledLikeSomethingElseInATextIsTypedAgainAsShown)
{
    // After n is renamed to i, the rules with a local i show ?i, while Formula.1 has no such
    // variable and shows a bare i. With PI it is the other way round: Formula.1 uses the constant
    // as well and needs ?PI. The values tell the two apart: Total = 5*(1+2+3+4) = 50, Round =
    // 2*3.14159265*5 + 1 = 32.4159265 and Long = 2*5mm + 5*1mm = 15mm.
    CheckSession(R"~(parameter n = 5.0
parameter Total = 0.0
parameter Round = 0.0
parameter Long = 1mm
rule Total = 0 let i = 1 for i while i <= 3 { Total = Total + i*n }
formula Round = 2*PI*n
rule let i = 2 Long = i*5mm + n*1mm
rename n = i
relations
  Rule.1: Total = 0 let i = 1 for i while i <= 3 { Total = Total + i*?i }
  Formula.1: Round = 2*PI*i
  Rule.2: let i = 2 Long = i*5mm + ?i*1mm
modify Rule.1 = Total = 0 let i = 1 for i while i <= 3 { Total = Total + i*?i }
modify Rule.1 = Total = 0 let i = 1 for i while i <= 4 { Total = Total + i*?i }
modify Rule.1 = Total = 0 let i = 1 for i while i <= 4 { Total = Total + i*i }
  ! Line 1: There is a "i" already. Give the variable another name.
modify Rule.2 = let i = 2 Long = i*5mm + ?i
  ! Rule.2: Line 1: The units can't be combined: Length + plain number. The text is used all the same, as if 5 were 5m. Write: ?i*1mm
modify Rule.2 = let i = 2 Long = i*5mm + ?i*1mm
action Widen(i : #In Real) = Long = i*5mm + ?i
  ! Write: (i*5mm + ?i)*1mm
rename i = PI
relations
  Rule.1: Total = 0 let i = 1 for i while i <= 4 { Total = Total + i*PI }
  Formula.1: Round = 2*PI*?PI
  Rule.2: let i = 2 Long = i*5mm + PI*1mm
  Widen(i : #In Real): Long = i*5mm + PI
modify Formula.1 = 2*PI*?PI + 1
print
  PI = 5
  Total = 50
  Round = 32.4159265
  Long = 15mm
parameter Steps = 0
rule let Steps = 1 ?Steps = ?Steps + Steps
  ! "Rule.3" can't be active: it depends on its own result. A rule can read what it has set before, as in: ?Steps = 0
modify Rule.3 = ?Steps = 0 let Steps = 1 ?Steps = ?Steps + Steps
print Steps
  Steps = 1
)~");
}

// A parameter that gets the name of a constant must not silently change texts that were written
// with the constant.
TEST(RelationCommands, AConstantStaysOneUntilTheTextIsTypedAgain)
{
    // With E = 10 the old texts still use 2.71828: Twice is 5.43656Pa and Check.1 is true,
    // although 10 < 5 is false. Typing the same words again binds them to the parameter, and Twice
    // becomes 20Pa. Near the end, modify with an unchanged meaning leaves no undo step: the undo
    // takes back "set Stress = 210MPa", and with it the 30Pa that the reaction wrote to Least.
    CheckSession(R"~(parameter Stress = 210MPa
parameter Strain: Real
parameter Twice: Pressure
parameter Half: Pressure
parameter Least: Pressure
formula Strain = Stress/E/1Pa
rule Twice = 2*E*1Pa
check E < 5
law Stress, Half = Half = Stress/E
action Weaken() = Least = E*1Pa
reaction Stress = Least = 3*E*1Pa
parameter Modulus = 2.0
rename Modulus = E
  ! "Formula.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Formula.1 = Stress/E/1Pa'
  ! "Rule.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Rule.1 = Twice = 2*E*1Pa'
  ! "Check.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Check.1 = E < 5'
  ! "Law.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Law.1 = Half = Stress/E'
  ! "Weaken" goes on with the constant E = 2.71828; to use the parameter, write 'modify Weaken = Least = E*1Pa'
  ! "Reaction.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Reaction.1 = Least = 3*E*1Pa'
reopen
set E = 10.0
set Stress = 420MPa
run Weaken()
print
  Stress = 420000000Pa
  Strain = 154509469
  Twice = 5.43656Pa
  Half = 154509469Pa
  Least = 2.71828Pa
  E = 10
  Check.1 = true
modify Formula.1 = Stress/E/1Pa
modify Rule.1 = Twice = 2*E*1Pa
modify Check.1 = E < 5
modify Law.1 = Half = Stress/E
modify Weaken = Least = E*1Pa
modify Reaction.1 = Least = 3*E*1Pa
run Weaken()
print
  Stress = 420000000Pa
  Strain = 42000000
  Twice = 20Pa
  Half = 42000000Pa
  Least = 10Pa
  E = 10
  Check.1 = false
set Stress = 210MPa
print Least
  Least = 30Pa
modify Formula.1 = Stress/E/1Pa
undo
print Least
  Least = 10Pa
rename E = Modulus
relations
  Formula.1: Strain = Stress/Modulus/1Pa
  Rule.1: Twice = 2*Modulus*1Pa
  Check.1: Modulus < 5
  Law.1: Half = Stress/Modulus
  Weaken(): Least = Modulus*1Pa
  Reaction.1: Stress = Least = 3*Modulus*1Pa
)~");
}

// A relation may read its own Activity without counting as a circle, and replacing its text must
// also replace what it reads and writes.
TEST(RelationCommands, ARelationThatReadsWhetherItIsActiveStaysSoAndFollowsItsNextText)
{
    // Once Rule.1 is just c = b, it no longer computes b, so "set b = 7.0" is accepted and c
    // follows. Five undos lead back to the text that reads its own Activity, which gives b = 3*3 =
    // 9, while Check.1 is false because 3 < 3 is. At the end L counts the runs of Rule.2: one when
    // it is made, one for its new text and one when it is switched on again; switching off adds
    // nothing.
    CheckSession(R"~(parameter a = 1.0
parameter b: Real
parameter c: Real
rule b = 2*a
check a < 3
modify Rule.1 = if Rule.1\Activity { b = 3*a }
modify Check.1 = Check.1\Activity and a < 3
set Rule.1\Activity = false
set a = 2.0
print b
  b = 3
set Rule.1\Activity = true
print b
  b = 6
modify Rule.1 = b = 4*a  c = b
modify Rule.1 = c = b
modify Check.1 = a < 4
set a = 5.0
set b = 7.0
print
  a = 5
  b = 7
  c = 7
  Check.1 = false
undo
undo
undo
undo
undo
set a = 3.0
print
  a = 3
  b = 9
  c = <unset>
  Check.1 = false
reopen
modify Rule.1 = b = 4*a
set a = 2.0
print
  a = 2
  b = 8
  c = <unset>
  Check.1 = true
parameter L: List
rule if Rule.1\Activity { L.Append(a) }
modify Rule.2 = if Rule.2\Activity { L.Append(a) }
set Rule.2\Activity = false
set Rule.2\Activity = true
print L
  L = List(a, a, a)
)~");
}

// Deleting an input must not break its reader, whereas deleting a computed parameter removes the
// formula that computes it.
TEST(RelationCommands, ADeletedParameterLeavesItsValueToWhatReadsItAndTakesItsFormulaAlong)
{
    // The copy holds the last value of a, so b = 2*1mm + 5mm = 7mm, and its name can be used in a
    // new text as long as the relation still has it. The text 3*c drops the copy, so the next text
    // that names it is refused. The undos restore the link to the real a: with a = 2mm, b is 2*2mm
    // + 2mm = 6mm again.
    CheckSession(R"~(parameter a = 1mm
parameter b: Length
parameter c = 2mm
formula b = 2*a + c
delete a
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
relations
  Formula.1: b = 2*DeletedInput_a + c
set c = 5mm
print b
  b = 7mm
modify Formula.1 = DeletedInput_a + c
print b
  b = 6mm
modify Formula.1 = 3*c
modify Formula.1 = DeletedInput_a
  ! Line 1: There is no parameter or variable named "DeletedInput_a" here.
delete b
relations
undo
undo
undo
undo
undo
relations
  Formula.1: b = 2*a + c
set a = 2mm
print
  a = 2mm
  b = 6mm
  c = 2mm
)~");
}

TEST(RelationCommands, AFailureTellsNameLineAndCause)
{
    // Both branches of the rule divide by a, so a = 0 fails whichever one is taken. The formula
    // that fails leaves its result unset instead of keeping an old value.
    CheckSession(R"~(parameter a: Real = 1
parameter b: Real
rule if a > 0 { b = 1/a } else { b = 1/a }
set a = 0
  ! Line 1: The rule "Rule.1" failed. Division by zero.
delete Rule.1
formula b = 1/a
  ! Line 1: The formula "Formula.1" failed. Division by zero.
print b
  b = <unset>
)~");
    const Outcome outcome = RunCommand("qareval --document box.qar 'parameter a: Real = 0' 'parameter b: Real = 3'"
                                       " \"$(printf 'rule b = 1\\nb = 1/a')\" update");
    // The number in front is that of the command: the third makes the rule, and the fourth,
    // update, runs it again because it has not succeeded yet.
    EXPECT_EQ(outcome.error, "3: Line 2: The rule \"Rule.1\" failed. Division by zero.\n"
                             "4: Line 2: The rule \"Rule.1\" failed. Division by zero.\n");
    EXPECT_EQ(outcome.status, 1);
}

// The message of a check belongs to its result: it is shown while the check is false, and counts
// as a change at that time alone.
TEST(RelationCommands, AFailedCheckShowsItsMessage)
{
    // Setting the message while the check is true makes "changes" print nothing. Changing it while
    // the check is false makes the check appear, although its result is the same. The result
    // itself comes from the text and can't be set.
    CheckSession(R"~(parameter Thickness = 3mm
check Thickness > 2mm
changes
  Thickness = 3mm
  Check.1 = true
set Check.1\warning = Too thin
changes
set Thickness = 1mm
changes
  Thickness = 1mm
  Check.1 = false: Too thin
print Check.1
  Check.1 = false: Too thin
print Check.1\warning
  Check.1\warning = Too thin
set Check.1\warning = Far too thin
changes
  Check.1 = false: Far too thin
undo
print
  Thickness = 1mm
  Check.1 = false: Too thin
modify Check.1 = Thickness > 0mm
changes
  Check.1 = true
set Check.1\Result = false
  ! "Check.1\Result" is read-only
)~");
}

// Relations, parameters and sets share one space of names, because a text refers to them in the
// same way.
TEST(RelationCommands, NamesOfRelationsAndParametersAreDifferent)
{
    // A parameter already has the name Formula.1, so the new formula moves on to Formula.2. From
    // then on the conflict is refused from both sides: for a new parameter, and for renaming a
    // parameter or a relation.
    CheckSession(R"~(parameter Formula.1 = 1mm
parameter b: Length
formula b = 2*Formula.1
relations
  Formula.2: b = 2*Formula.1
parameter Formula.2 = 3
  ! there is a relation "Formula.2" already
rename b = Formula.2
  ! there is a relation "Formula.2" already
rename Formula.2 = b
  ! there is a parameter "b" already
rename Formula.2 = Relations
  ! there is a set "Relations" already
)~");
}

// A high number that a user types must not push the automatic numbers up, where the next one might
// no longer fit.
TEST(RelationCommands, AutomaticNamesGoOnWhateverNameAUserGives)
{
    // The rename frees Formula.1, so the next formula takes that name, and the one after it
    // Formula.2.
    CheckSession(R"~(parameter a = 1mm
parameter b: Length
parameter c: Length
parameter d: Length
formula b = a
rename Formula.1 = Formula.999999999
formula c = b
formula d = c
check d > 2mm
relations
  Formula.999999999: b = a
  Formula.1: c = b
  Formula.2: d = c
  Check.1: d > 2mm
)~");
}

// A list can hold a parameter itself and not just its value, so whatever reads the list has to
// follow that parameter too.
TEST(RelationCommands, ListsFollowTheirItems)
{
    // When Load becomes 4kg, Total is listed as changed but Masses is not, since its items are the
    // same: Load and 5kg. Later the renamed parameter lies in the list twice, giving 4 + 4 + 2 =
    // 10kg. Deleting it removes both places and leaves 2kg, also after reopen.
    CheckSession(R"~(parameter Load = 3kg
parameter Masses: List
parameter Total: Mass
rule Masses = List(Load, 5kg)
formula Total = Masses.Sum()
changes
  Load = 3kg
  Masses = List(Load, 5kg)
  Total = 8kg
reopen
set Load = 4kg
changes
  Load = 4kg
  Total = 9kg
set Masses = List(1kg)
  ! "Masses" is read-only: "Rule.1" computes it, until 'set Rule.1\Activity = false'
delete Rule.1
rename Load = my load
set Masses = List(`my load`, `my load`, 2kg)
changes
  Masses = List(`my load`, `my load`, 2kg)
  Total = 10kg
delete my load
  ! "Masses" loses an item: "my load" is gone
reopen
print
  Masses = List(2kg)
  Total = 2kg
)~");
}

// IndexOf gives the place counted from 1, or 0 when nothing fits, and its result depends on the
// parameter searched for as well as on the list.
TEST(RelationCommands, ASearchForAValueFollowsParameterAndList)
{
    // Plain texts in the list are found by value: steel is 1, alu is 2, and brass is 0 until it is
    // added as the third. The action Allow therefore appends brass but not alu. At the end
    // Material and Other are both alu, yet Place is 0: an item that is another parameter is not a
    // match, even with an equal value.
    CheckSession(R"~(parameter Material = steel
parameter Allowed: List
set Allowed = List("steel", "alu")
check Allowed.IndexOf(Material, 1) > 0
parameter Place = 0
formula Place = Allowed.IndexOf(Material, 1)
print Place
  Place = 1
set Material = alu
print Place
  Place = 2
set Material = brass
print
  Material = brass
  Allowed = List("steel", "alu")
  Place = 0
  Check.1 = false
set Allowed = List("steel", "alu", "brass")
print Place
  Place = 3
undo
print Place
  Place = 0
undo
reopen
print Place
  Place = 2
action Allow(what: #In String) = if Allowed.IndexOf(what, 1) == 0 { Allowed.Append(what) }
run Allow("alu")
run Allow("brass")
print Allowed
  Allowed = List("steel", "alu", "brass")
parameter Other = alu
set Allowed = List(Other)
print Place
  Place = 0
)~");
}

// A text that adds a parameter to a list, or removes items, means the parameter itself.
TEST(RelationCommands, ATextThatEditsAListSearchesItForTheParameterItself)
{
    // The list starts with a plain 3kg, equal to Lid. Add, Join and Put must still add Lid once,
    // and Remove must take out Lid and leave the 3kg; with a search by value, Add would add
    // nothing. See differs on purpose: it appends 1*Lid, a computed value, so it has to search by
    // value. Otherwise its second run would add another 3kg.
    CheckSession(R"~(parameter Lid = 3kg
parameter Masses: List
parameter Seen: List
parameter Place = 0
action Add() = if Masses.IndexOf(Lid, 1) == 0 { Masses.Append(Lid) }
action Join() = if Masses.IndexOf(Lid, 1) == 0 { Masses = Masses + List(Lid) }
action Put(l: #In List, p: #In Mass) = if l.IndexOf(p, 1) == 0 { l[l.Size() + 1] = p }
action Remove() = Place = Masses.IndexOf(Lid, 1) if Place > 0 { Masses.RemoveItem(Place) }
action See() = if Seen.IndexOf(Lid, 1) == 0 { Seen.Append(1*Lid) }
set Masses = List(3kg)
run Add()
run Add()
print Masses
  Masses = List(3kg, Lid)
run Remove()
run Remove()
run Join()
run Join()
print Masses
  Masses = List(3kg, Lid)
run Remove()
run Put(Masses, Lid)
run Put(Masses, Lid)
print Masses
  Masses = List(3kg, Lid)
run See()
run See()
set Lid = 4kg
run See()
print Seen
  Seen = List(3kg, 4kg)
)~");
}

// What counts as the same list is decided by its items, not by how the text was written. Sizes
// grows by one entry for each run of the rule and so serves as a counter.
TEST(RelationCommands, AListThatGetsTheSameItemsAgainHasNotChanged)
{
    // Setting the same list again runs nothing, but a new value of Load does, because Load is an
    // item. The undo takes back that value together with the entry it caused. A text with 1kg +
    // 1kg gives the same 2kg and is no change. Replacing Load by a plain 1kg is one, although the
    // values are equal, since the list no longer follows the parameter.
    CheckSession(R"~(parameter Load = 1kg
parameter Masses: List
parameter Sizes: List
parameter Copy: List
set Masses = List(Load, 2kg)
rule Sizes.Append(Masses.Size())
formula Copy = List(Load, 3kg)
set Masses = List(Load, 2kg)
reopen
set Load = 4kg
update
print Sizes
  Sizes = List(2, 2)
undo
print Load
  Load = 1kg
set Masses = List(Load, 1kg + 1kg)
print Sizes
  Sizes = List(2)
set Masses = List(1kg, 2kg)
print Sizes
  Sizes = List(2, 2)
)~");
}

// Two relations that used the same deleted parameter get separate copies, which need different
// names so that a text typed again finds the right one.
TEST(RelationCommands, EachCopyOfADeletedInputHasANameOfItsOwn)
{
    // The second parameter called a is deleted too, and its copy gets the number 3, because the
    // first two names are in use. The results show which copy is meant: 2*10 = 20 for the copy
    // with number 3, and 4*1 = 4 for the one with number 2.
    CheckSession(R"~(parameter a = 1.0
parameter b: Real
parameter c: Real
formula b = 2*a
formula c = 3*a
delete a
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
  ! Deleted parameter: A parameter that the relation "Formula.2" uses was deleted. A copy takes its place.
relations
  Formula.1: b = 2*DeletedInput_a
  Formula.2: c = 3*DeletedInput_a.2
parameter a = 10.0
modify Formula.1 = DeletedInput_a + a
delete a
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
reopen
relations
  Formula.1: b = DeletedInput_a + DeletedInput_a.3
  Formula.2: c = 3*DeletedInput_a.2
modify Formula.1 = 2*DeletedInput_a.3
modify Formula.2 = 4*DeletedInput_a.2
print
  b = 20
  c = 4
)~");
}

// A copied list is separate for each relation, but the parameters inside it stay the real ones.
TEST(RelationCommands, ACopyOfADeletedListChangesByItself)
{
    // The rule changes its own copy to four items, while b and c go on with theirs: b = 3mm + 2mm
    // = 5mm and c = 3. The copies still follow a, so a = 4mm gives b = 6mm. Deleting a takes it
    // out of the list that Formula.2 holds, outside and inside the inner list, which leaves 2mm
    // and an inner list, so c = 2. The last part deletes a list whose formula is inactive and
    // holds a copy itself; Sum keeps 5mm + 1mm.
    CheckSession(R"~(parameter a = 1mm
parameter b: Length
parameter c = 0
parameter d = 0
parameter L: List
set L = List(a, 2mm, List(a))
formula b = L[1] + L[2]
formula c = L.Size()
rule if d == 1 { L[1] = 7mm } else if d == 2 { L.Append(8mm) }
delete L
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
  ! Deleted parameter: A parameter that the relation "Formula.2" uses was deleted. A copy takes its place.
  ! Deleted parameter: A parameter that the relation "Rule.1" uses was deleted. A copy takes its place.
set a = 3mm
print b
  b = 5mm
set d = 1
set d = 2
what-if d
  DeletedInput_L.3 = List(7mm, 2mm, List(a), 8mm)
print
  a = 3mm
  b = 5mm
  c = 3
  d = 2
reopen
set a = 4mm
print b
  b = 6mm
delete Formula.1
delete a
print
  b = 6mm
  c = 2
  d = 2
undo
undo
set a = 5mm
print
  a = 5mm
  b = 7mm
  c = 3
  d = 2
parameter e = 5mm
parameter M: List
parameter Sum: Length
formula M = List(e, 1mm)
formula Sum = M.Sum()
delete e
  ! Deleted parameter: A parameter that the relation "Formula.3" uses was deleted. A copy takes its place.
set Formula.3\Activity = false
delete M
  ! Deleted parameter: A parameter that the relation "Formula.4" uses was deleted. A copy takes its place.
print Sum
  Sum = 6mm
)~");
}

// The circle must be found before anything is run or written, whether a command, an action or a
// script asks for the activation.
TEST(RelationCommands, ARefusedActivationRunsAndChangesNothing)
{
    // Runs and L record side effects: after three refusals Runs is still 0 and L has the one item
    // from when the rule was made. The new text of Formula.2 breaks the circle and changes b,
    // which appends b once more. The activation that follows then gives a = 2*3 = 6, one run of
    // the reaction and the final item a.
    CheckSession(R"~(parameter a = 1.0
parameter b = 2.0
parameter Runs = 0
parameter L: List
formula a = 2*b
set Formula.1\Activity = false
formula b = 2*a
rule if Formula.1\Activity { L.Append(a) } else { L.Append(b) }
reaction Formula.1\Activity = Runs = Runs + 1
action SwitchOn() = Formula.1\Activity = true
script Activate(p) = Qaros.CurrentDocument.Relations.Item("Formula.1").Activate
set Formula.1\Activity = true
  ! "Formula.1" can't be active: it depends on "Formula.2", which depends on it.
run SwitchOn()
  ! "Formula.1" can't be active: it depends on "Formula.2", which depends on it.
run Activate(a)
  ! "Formula.1" can't be active: it depends on "Formula.2", which depends on it.
print
  a = 4
  b = 8
  Runs = 0
  L = List(b)
modify Formula.2 = 3
run SwitchOn()
print
  a = 6
  b = 3
  Runs = 1
  L = List(b, b, a)
)~");
}

TEST(RelationCommands, ADeletedInputLeavesNothingForTheNextUpdate)
{
    // Appending makes a surplus run visible. Replacing a by its copy keeps the value, so neither
    // the deletion nor the update may add a second 4. After the undo the rule follows the real a
    // again and appends 2*3 = 6.
    CheckSession(R"~(parameter a = 2.0
parameter L: List
rule L.Append(2*a)
delete a
  ! Deleted parameter: A parameter that the relation "Rule.1" uses was deleted. A copy takes its place.
update
print L
  L = List(4)
undo
set a = 3
print L
  L = List(4, 6)
)~");
}

// A rule may build its list in several steps. Readers of the list see the result of the whole
// text, not a state in between.
TEST(RelationCommands, ARuleFillsAListWithWhatItComputes)
{
    // With Load = 3kg the list goes from 6kg, Load to 6kg, then 6kg, 9kg, then Load, 6kg, 9kg,
    // then the same with Load at the end, which RemoveDuplicates takes away. Load stays in it as a
    // parameter, while 2*Load and 3*Load are stored as values. Second reads the item at place 2:
    // 6kg + 1kg = 7kg.
    CheckSession(R"~(parameter Load = 3kg
parameter Masses: List
parameter Second: Mass
rule Masses = List(2*Load, Load) Masses.RemoveItem(2) Masses.Append(3*Load) Masses.InsertItem(Load, 1) Masses.Append(Load) Masses.RemoveDuplicates()
formula Second = Masses[2] + 1kg
print
  Load = 3kg
  Masses = List(Load, 6kg, 9kg)
  Second = 7kg
set Load = 4kg
print
  Load = 4kg
  Masses = List(Load, 8kg, 12kg)
  Second = 9kg
)~");
}

// The value of a list is typed as an expression, so it can name parameters and hold other lists,
// and it can fail like any text.
TEST(RelationCommands, AListIsSetByATextOfTheLanguage)
{
    // The three refused values leave no undo step, so a single undo leads from the accepted list
    // back to the empty one.
    CheckSession(R"~(parameter Names: List
parameter Wall = "a \"b\""
set Names = List(Wall, "c", List(1, true))
print Names
  Names = List(Wall, "c", List(1, true))
set Names = 3
  ! This gives a value of type Integer, but List is expected. Lists are written like this: List(3kg, Width).
set Names = List(1/0)
  ! Line 1: The evaluation failed. Division by zero.
set Names = List(Wal)
  ! Line 1: There is no parameter or variable named "Wal" here.
undo
print Names
  Names = List()
)~");
}

// Relations and sets can be used by name in a text, and such a text follows the object when it is
// renamed, edited or deleted.
TEST(RelationCommands, ObjectsOfTheDocumentAreNamesInTexts)
{
    // A changed law must reach the formula that evaluates it: with 3*x the result for 4 is 12,
    // without touching Formula.1. Deleting the law reports a placeholder at once, and the failure
    // comes when the formula is next run. The last lines do the same for the set Relations, whose
    // Hidden is written by a rule and read by a formula.
    CheckSession(R"~(parameter x: Real = 0
parameter y: Real = 0
parameter Total: Real = 0
law x, y = y = 2*x
formula Total = Law.1.Evaluate(21)
print Total
  Total = 42
rename Law.1 = my law
relations
  my law: y = 2*x
  Formula.1: Total = `my law`.Evaluate(21)
modify Formula.1 = `my law`.Evaluate(4)
modify my law = y = 3*x
print Total
  Total = 12
reopen
delete my law
  ! An object that the relation "Formula.1" uses was deleted. A placeholder takes its place.
update
  ! The formula "Formula.1" failed. An object that it uses was deleted.
undo
undo
update
parameter Secret: Boolean
rule Relations.Hidden = true
formula Secret = Relations.Hidden
print Secret
  Secret = true
)~");
}

// It could only be the former one. What a rule has set may come from another branch.
TEST(RelationCommands, WhoUsesADeletedObjectHasNoResult)
{
    // The deletions report placeholders; the failures appear when T or Row changes and the
    // relations run. Before that Most was 20N. A failed formula unsets its result, so Most and
    // then Twice are lost and Check.1 turns false, but Kept, which a rule has set, stays at 20N.
    // The first line is a shell command that writes the table: a heading and two rows, so Row = 2
    // is still a row that exists.
    CheckSession(R"~($ printf 'Row\n10\n20\n' >sizes.txt
parameter Travel = 10mm
parameter Load: Force
parameter T = 20mm
parameter Most: Force
parameter Twice: Force
parameter Kept: Force
parameter Row = 1
parameter Cell: Real
parameter IsOn: Boolean
law Travel, Load = Load = 1N_mm*Travel
table sizes.txt
formula Most = Law.1.Evaluate(T)
formula Twice = 2*Most
check Twice < 50N
rule Kept = Law.1.Evaluate(T)
formula Cell = `Design table.1`.Sheet.CellAsReal(Row, 1)
formula IsOn = T > 1mm and Check.1.Activity
delete Law.1
  ! An object that the relation "Formula.1" uses was deleted. A placeholder takes its place.
  ! An object that the relation "Rule.1" uses was deleted. A placeholder takes its place.
delete Design table.1
  ! An object that the relation "Formula.3" uses was deleted. A placeholder takes its place.
set T = 500mm
  ! The formula "Formula.1" failed. An object that it uses was deleted.
  ! The rule "Rule.1" failed. An object that it uses was deleted.
set Row = 2
  ! The formula "Formula.3" failed. An object that it uses was deleted.
print
  Travel = 10mm
  Load = 10N
  T = 500mm
  Most = <unset>
  Twice = <unset>
  Kept = 20N
  Row = 2
  Cell = <unset>
  IsOn = true
  Check.1 = false
delete Check.1
  ! An object that the relation "Formula.4" uses was deleted. A placeholder takes its place.
set T = 20mm
  ! The formula "Formula.1" failed. An object that it uses was deleted.
  ! The rule "Rule.1" failed. An object that it uses was deleted.
  ! The formula "Formula.4" failed. An object that it uses was deleted.
print IsOn
  IsOn = <unset>
)~");
}

// Messages must neither replace each other nor be merged, even when they come from a loop or
// through several calls.
TEST(RelationCommands, EachMessageOfARunIsShown)
{
    // The name in front is that of the relation that was started, not of the one that contains the
    // message: Tell runs inside TellTwice and is shown as TellTwice, and as Rule.2 when that rule
    // calls it. Both loops stop before 3, giving 1 and 2, then 10 and 20.
    CheckSession(R"~(parameter Width = 500mm
parameter Height = 600mm
rule if Width > 400mm { Message("# is too large", "Width") } if Height > 400mm { Message("# is too large", "Height") }
  ! Rule.1 : Information: Width is too large
  ! Rule.1 : Information: Height is too large
set Width = 300mm
  ! Rule.1 : Information: Height is too large
action Tell(n : #In Integer) = Message("run #", n)
action TellTwice() = Tell.Run(1) Tell.Run(2)
run TellTwice()
  ! TellTwice : Information: run 1
  ! TellTwice : Information: run 2
rule let i = 1 for i while i < 3 { Message("#", i) } let k = 1 for k while k < 3 { Message("#", 10*k) } TellTwice.Run()
  ! Rule.2 : Information: 1
  ! Rule.2 : Information: 2
  ! Rule.2 : Information: 10
  ! Rule.2 : Information: 20
  ! Rule.2 : Information: run 1
  ! Rule.2 : Information: run 2
)~");
}

// Each once, whatever their order; a rule doesn't follow what it writes itself.
TEST(RelationCommands, WhatReadsAnObjectFollowsItAtOnce)
{
    // Rule.1 was made first but runs after Rule.2, because it reads the Activity that Rule.2
    // writes; in the other order it would report the old state. While Formula.2 is inactive, b
    // keeps its 3mm. Once the new text of Rule.2 reads no object, switching Formula.1 off runs
    // neither rule, so no message is expected.
    CheckSession(R"~(parameter a = 1mm
parameter b = 1mm
parameter isOn = true
formula a = 2mm
formula b = 3mm
formula isOn = Formula.2.Activity
check Formula.2.Activity == true
rule if Formula.2.Activity { Message("b is computed") } else { Message("b is set") }
  ! Rule.1 : Information: b is computed
rule Message("copies") Formula.2.Activity = Formula.1.Activity
  ! Rule.2 : Information: copies
update
set Formula.1\Activity = false
  ! Rule.2 : Information: copies
  ! Rule.1 : Information: b is set
changes
  a = 2mm
  b = 3mm
  isOn = false
  Check.1 = false
reopen
update
set Formula.1\Activity = true
  ! Rule.2 : Information: copies
  ! Rule.1 : Information: b is computed
changes
  isOn = true
  Check.1 = true
modify Rule.2 = Message("reads no object")
  ! Rule.2 : Information: reads no object
update
set Formula.1\Activity = false
update
)~");
}

// Whoever changes that: a rule, or a script.
TEST(RelationCommands, WhatReadsMoreThanTheValueOfAParameterFollowsItAtOnce)
{
    // The formulas read attributes of A, whose value stays 3mm throughout; a link through the
    // value alone would miss these changes. The expected numbers are 9mm - 1mm = 8mm for the range
    // and 2mm + 1mm = 3mm for the tolerance. The script writes Hidden and Comment, which the
    // formulas read as Show and UserInfoComment, so both ways to reach an attribute must notify
    // the same readers.
    CheckSession(R"~(parameter A = 3mm
parameter go = false
parameter isConstant: Boolean
parameter isShown: Boolean
parameter comment: String
parameter range: Length
parameter tolerance: Length
parameter choices: Integer
formula isConstant = A.Constant
formula isShown = A.Show
formula comment = A.UserInfoComment + "."
formula range = A.SuperiorRange - A.InferiorRange
formula tolerance = A.ToleranceMax - A.ToleranceMin
formula choices = A.AuthorizedValues.Size()
check A.UserInfoComment == ""
rule if go { A.Constant = true A.Show = false A.UserInfoComment = "wide" A.AuthorizedValues = List(3mm, 4mm) }
rule if go { A.InferiorRange = 1mm A.SuperiorRange = 9mm A.ToleranceMin = -1mm A.ToleranceMax = 2mm }
changes
  A = 3mm
  go = false
  isConstant = false
  isShown = true
  comment = .
  range = 0mm
  tolerance = 0mm
  choices = 0
  Check.1 = true
set go = true
changes
  go = true
  isConstant = true
  isShown = false
  comment = wide.
  range = 8mm
  tolerance = 3mm
  choices = 2
  Check.1 = false
script Show(p) = p.Hidden = false : p.Comment = "by a script"
run Show(A)
changes
  isShown = true
  comment = by a script.
undo
changes
  isShown = false
  comment = wide.
)~");
}

// It doesn't follow itself.
TEST(RelationCommands, ARuleMayWriteTheCommentThatItReads)
{
    // Each run adds one x, so the comment counts the runs. The updates in between must add none; a
    // change of step, which the rule reads as well, adds exactly one.
    CheckSession(R"~(parameter A = 3mm
parameter step = 1
parameter comment: String
rule Message("step #", step) A.UserInfoComment = A.UserInfoComment + "x"
  ! Rule.1 : Information: step 1
formula comment = A.UserInfoComment
update
update
print comment
  comment = x
set step = 2
  ! Rule.1 : Information: step 2
update
print comment
  comment = xx
)~");
}

// What the last one writes comes to the first one in one update.
TEST(RelationCommands, EachMayWriteWhatTheOneBeforeItReads)
{
    // Long enough that the value has to pass through 24 rules, one after the other, before the
    // first comment has it.
    constexpr int count = 25;
    const auto comment = [](int i) { return "Formula." + std::to_string(i) + ".UserInfoComment"; };
    std::string session = "parameter Comment: String\n";
    // Each pass makes one formula and one rule, so that their automatic numbers equal i. The names
    // built by the lambda depend on this, which is why the formula for Comment is made after the
    // loops.
    for (int i = 1; i <= count; ++i) {
        const std::string number = std::to_string(i);
        session += "parameter p" + number + " = 0\nformula p" + number + " = 1\n";
        // At first each rule writes its own number, so the chain can be built in a second loop
        // when all the formulas it names exist.
        session += "rule " + comment(i) + " = \"" + number + "\"\n";
    }
    // Rule i now copies the comment of formula i + 1, against the order in which the rules were
    // made. The loop stops before the last rule, which has no successor and keeps writing 25.
    for (int i = 1; i < count; ++i)
        session += "modify Rule." + std::to_string(i) + " = " + comment(i) + " = " + comment(i + 1) + "\n";
    // A smaller number than 25 here would mean that the update stopped before the value had come
    // all the way through.
    session += "formula Comment = " + comment(1) + "\nupdate\nprint Comment\n  Comment = 25\n";
    CheckSession(session.c_str());
}

TEST(RelationCommands, WhatReadsASetFollowsWhatComesAndGoes)
{
    // The formula is a child of Relations itself, so one check and the formula give 2. Adding a
    // check, deleting one and undoing the deletion change no parameter, yet Size has to follow.
    CheckSession(R"~(parameter Size: Integer
check 1 < 2
formula Size = Relations.Children.Size()
print Size
  Size = 2
check 2 < 3
reopen
print Size
  Size = 3
delete Check.1
print Size
  Size = 2
undo
print Size
  Size = 3
)~");
}

// A circle through attributes is not refused when the text is typed. It may settle, and an update
// must end with a message if it doesn't.
TEST(RelationCommands, RelationsThatReadEachOtherComeToAnEnd)
{
    // Formula.2 and Formula.3 read each other's Activity and settle, since both stay true. The two
    // rules can't settle: the first makes one Hidden the opposite of the other, and the second
    // makes them equal, so each run reverses what the other has read. Switching one of them off is
    // enough for a quiet update.
    CheckSession(R"~(parameter a = 1
parameter b = true
parameter c = true
formula a = Formula.1.Severity
  ! Line 1: There is no parameter or variable named "Formula.1" here.
formula a = 1
modify Formula.1 = Formula.1.Severity
  ! Line 1: There is no attribute named "Severity".
formula b = Formula.1.Activity
formula c = Formula.2.Activity
modify Formula.2 = Formula.3.Activity
update
print c
  c = true
rule Formula.2.Hidden = not(Formula.3.Hidden)
rule Formula.3.Hidden = Formula.2.Hidden
update
  ! Rule.1 can't be brought up to date: relations change again and again what the others read. Switch one off, or change its text.
set Rule.1\Activity = false
update
)~");
}

// Each sets what a check reads, and marks the other one again.
TEST(RelationCommands, RelationsThatMarkEachOtherComeToAnEnd)
{
    // Here the rules also set c and d, so the endless exchange keeps marking Check.1 as well. The
    // command that makes the second rule ends with parts out of date and says so; update then
    // tries again and names what it can't finish.
    CheckSession(R"~(parameter a = 1
parameter b = 1
parameter c = 0
parameter d = 0
formula a = 1
formula b = 1
check c > d and Formula.1.Activity
rule Formula.1.Hidden = not(Formula.2.Hidden) if Formula.1.Hidden { c = 1 } else { c = 2 }
rule Formula.2.Hidden = Formula.1.Hidden if Formula.2.Hidden { d = 1 } else { d = 2 }
  ! "c" and "Check.1" are out of date; to compute them, write 'update'
update
  ! c can't be brought up to date: relations change again and again what the others read. Switch one off, or change its text.
)~");
}

TEST(RelationCommands, ARelationTellsThatItsNewParametersDoNotFitItsText)
{
    // The rule gives Formula.1 the parameters of a check, which has none to compute. The formula
    // then fails on every update, and a new text can't help, because it has no parameter to write
    // to. After the undos the formula has its own parameters again and b is 2mm.
    CheckSession(R"~(parameter a = 1mm
parameter b: Length
formula b = 2*a
check a < 2mm
rule Formula.1.Parameters = Check.1.Parameters
  ! The formula "Formula.1" failed. Its parameters don't fit its text. Change the text or the parameters.
update
  ! The formula "Formula.1" failed. Its parameters don't fit its text. Change the text or the parameters.
modify Formula.1 = 3*a
  ! Formula.1 has no parameter to compute
undo
undo
update
print b
  b = 2mm
)~");
}

// Also when one list lies in many places, or many lie inside each other.
TEST(RelationCommands, WhatAListCantHoldIsTold)
{
    // The parameters of a relation are objects that a list of the document can't hold. When a
    // whole list is assigned, such an item is left out and the others stay, so Some keeps A and
    // 3mm. Append has nothing else to store, so there the rule fails.
    CheckSession(R"~(parameter A = 1mm
parameter Twice: Length
formula Twice = 2*A
parameter Inputs: List
formula Inputs = Formula.1.Parameters
  ! Formula.2: A list can't hold an object of type RelationArgument. It can hold values, parameters and other objects of documents.
parameter Some: List
rule Some = List(A, Formula.1.Parameters.GetItem(1), 3mm)
  ! Rule.1: A list can't hold an object of type RelationArgument. It can hold values, parameters and other objects of documents.
print Some
  Some = List(A, 3mm)
parameter More: List
rule More.Append(Formula.1.Parameters.GetItem(1))
  ! Line 1: The rule "Rule.2" failed. A list can't hold an object of type RelationArgument. It can hold values, parameters and other objects of documents.
)~");
}

// Limits on the number of items and on the depth stop lists that grow by doubling or nesting, and
// a refused list leaves the old one in place.
TEST(RelationCommands, ListsHaveAnEnd)
{
    // Double(14) gives 2^14 = 16384 items and is accepted; Double(17) would give 131072, and seven
    // times L 114688, both above 100000. Nest has two items at each level, but the items of inner
    // lists count too, so it meets the same limit. Hide has one item per level and meets the limit
    // on depth instead. Size counts the outer items alone: List(L, 5) has 2.
    CheckSession(R"~(parameter Load = 1kg
parameter L: List
parameter Size: Integer
formula Size = L.Size()
action Double(k : #In Integer) = let l (List) let i = 1 l = List(Load) for i while i <= k { l = l + l } L = l
action Nest(k : #In Integer) = let l (List) let i = 1 for i while i <= k { l = List(l, l) } L = l
action Hide(k : #In Integer) = let l (List) let i = 1 for i while i <= k { l = List(l) } L = l
run Double(14)
run Double(17)
  ! Line 1: The evaluation failed. Double: It comes from: L = l. The cause: A list gets more than 100000 items.
set L = List(L, L, L, L, L, L, L)
  ! A list gets more than 100000 items.
run Nest(40)
  ! Line 1: The evaluation failed. Nest: It comes from: L = l. The cause: A list gets more than 100000 items.
run Hide(101)
  ! Line 1: The evaluation failed. Hide: It comes from: L = l. The cause: More than 100 lists lie inside each other.
print Size
  Size = 16384
set L = List(L, 5)
print Size
  Size = 2
undo
undo
print Size
  Size = 0
)~");
}

// Giving an inactive relation a new text switches it on, except when another relation sets its
// Activity; then that one decides.
TEST(RelationCommands, ANewTextLeavesItToOthersWhetherTheRelationIsActive)
{
    // The first session decides by a formula, also through a second formula that reads the first
    // one's Activity. The second uses a rule, and the rule counts even if its branch isn't taken,
    // as with A > 9mm at 7mm, or if it writes through SetAttributeBoolean; after the rule is
    // deleted, the new text activates the formula and B = 7*7mm = 49mm. In the third, a rule
    // chooses between two formulas for x: 11*1 = 11 or 21*2 = 42. It switches one off before the
    // other on, since both compute x.
    const char* const sessions[] = {
        R"~(parameter A = 7mm
parameter B: Length
parameter C: Length
formula B = 2*A
formula Formula.1\Activity = A < 5mm
formula C = A
formula Formula.3\Activity = Formula.1.Activity
set C = 3mm
modify Formula.1 = 3*A
print C
  C = 3mm
set A = 2mm
print
  A = 2mm
  B = 6mm
  C = 2mm
)~",
        R"~(parameter A = 7mm
parameter B: Length
formula B = 2*A
rule if A > 5mm { Formula.1.Activity = false } else { Formula.1.Activity = true }
set B = 3mm
modify Formula.1 = 3*A
print B
  B = 3mm
undo
reopen
modify Formula.1 = 4*A
print
  A = 7mm
  B = 3mm
set A = 2mm
print B
  B = 8mm
set A = 7mm
set B = 3mm
modify Rule.1 = if A > 9mm { Formula.1.Activity = false }
modify Formula.1 = 5*A
modify Rule.1 = Formula.1.SetAttributeBoolean("Activity", A < 5mm)
modify Formula.1 = 6*A
print B
  B = 3mm
modify Rule.1 = Formula.1.SetAttributeBoolean("Activity", List(A < 5mm).GetItem(1))
modify Formula.1 = 8*A
print B
  B = 3mm
delete Rule.1
modify Formula.1 = 7*A
print B
  B = 49mm
)~",
        R"~(parameter M = 1.0
parameter x: Real
formula x = 10*M
set Formula.1\Activity = false
formula x = 20*M
rule if M == 1 { Formula.2.Activity = false Formula.1.Activity = true } else { Formula.1.Activity = false Formula.2.Activity = true }
modify Formula.1 = 11*M
modify Formula.2 = 21*M
print x
  x = 11
set M = 2
print x
  x = 42
undo
print x
  x = 11
reopen
set M = 2
print x
  x = 42
)~"};
    for (const char* session : sessions) {
        // The sessions share one CheckSession call, so its line number doesn't tell which of them
        // failed; the trace adds the session's text to the failure message.
        SCOPED_TRACE(session);
        CheckSession(session);
    }
}
