/*
 * Plays typed sessions through CheckSession and states the hints expected in the answers. In a
 * session text, unindented lines are typed, and lines indented by two spaces are the answer to the
 * command above; a command without such a line is expected to stay silent. A line that starts with
 * "$" is a shell command, and a line in single quotes is a piece of advice typed back as printed.
 * State builds up within a session, so later values and numbers such as Formula.1 depend on the
 * order of the lines. The last test uses RunCommand instead, because it concerns how the shell
 * splits arguments.
 */
#include "Session.h"
#include "Shell.h"

#include <gtest/gtest.h>

// What qareval adds to a refusal, or to what it did, so that the next line typed is the right one.

TEST(Advice, AFormulaWhereAValueStandsIsToldHowToCompute)
{
    // The advice is rewritten into valid syntax while the stored text stays as typed: Cube keeps
    // "Width·Width^2", but the hint says Width*Width**2 and derives Volume from it. Quotes, an
    // explicit String type or a plain text such as M6x20 bring no hint. 2*Width*Width is refused
    // outright instead of becoming a text, so the final print has no Area and Width is still 20mm
    // after the refused set.
    CheckSession(R"~(parameter Width = 20mm
parameter Half = Width/2
  ! this is a text now; to compute it, write 'delete Half', then 'parameter Half: Length', then 'formula Half = Width/2'
parameter Third = =Width/3
  ! this is a text now; to compute it, write 'delete Third', then 'parameter Third: Length', then 'formula Third = Width/3'
parameter Cube = Width·Width^2
  ! this is a text now; to compute it, write 'delete Cube', then 'parameter Cube: Volume', then 'formula Cube = Width*Width**2'
parameter L = List(1,2)
  ! this is a text now; to compute it, write 'delete L', then 'parameter L: List', then 'set L = List(1,2)'
parameter Quoted = "Width/2"
parameter Typed: String = Width/2
parameter Bolt = M6x20
parameter Area = 2*Width*Width
  ! Area = 2*Width*Width: this is no number. For a text, write Area:String=2*Width*Width; to compute it, write 'parameter Area: Area', then 'formula Area = 2*Width*Width'
parameter Area: Area = Width*Width
  ! Area: Area = Width*Width: this is no value of type Area; to compute it, write 'parameter Area: Area', then 'formula Area = Width*Width'
set Width = 2*3mm
  ! Width = 2*3mm: this is no value of type Length; to compute it, write 'formula Width = 2*3mm'
print
  Width = 20mm
  Half = Width/2
  Third = =Width/3
  Cube = Width·Width^2
  L = List(1,2)
  Quoted = Width/2
  Typed = Width/2
  Bolt = M6x20
)~");
}

// The type comes from the first value, so 3 makes P an Integer and 0.2 makes Q a Real. That
// decides which hint follows.
TEST(Advice, AValueThatDoesNotFitIsToldWhatDoes)
{
    // Refusals and mere notes are mixed here. 3.5 is refused for P, and 8% is only rewritten as
    // 0.08 because Q could hold that number. 355 for Strength is accepted, as the print of 355Pa
    // shows, and the note just names the unit taken. Formula H = 10 is also used in spite of its
    // hint, whereas an argument without unit stops the run.
    CheckSession(R"~(parameter P = 3
set P = 3.5
  ! P = 3.5: this is no value of type Integer; only whole numbers fit; to keep it, write 'delete P', then 'parameter P = 3.5'
parameter Q = 0.2
set Q = 8%
  ! Q = 8%: this is no value of type Real; write 'set Q = 0.08'
set P = 5mm
  ! P = 5mm: this is no value of type Integer; 5mm has the type Length; to keep it, write 'delete P', then 'parameter P = 5mm'
set Q = 5mm
  ! Q = 5mm: this is no value of type Real; 5mm has the type Length; to keep it, write 'delete Q', then 'parameter Q = 5mm'
parameter Strength = 235MPa
set Strength = 355
  ! without unit, this is 355Pa
print Strength
  Strength = 355Pa
check P > 1
set Check.1\Severity = Loud
  ! Check.1\Severity = Loud: this is no value of type Severity; possible are Silent, Information, Warning
set Check.1\activity = false
  ! there is no parameter "Check.1\activity"; write: Check.1\Activity
set Check.1\Activity = off
  ! Check.1\Activity = off: this is no value of type Boolean; possible are true, false
parameter H: Length
formula H = 10
  ! Instead of "10", write: 10mm
  ! Formula.1: Line 1: The units don't fit: plain number and Length. The text is used all the same, as if 5 were 5m. A number needs its unit, as in 5mm.
action Widen(by : #In Length, n : #In Integer) = P = n
run Widen(5, 1)
  ! 5 needs a unit, as in 5mm
run Widen(5mm, 1.5)
  ! 1.5 doesn't fit "n : #In Integer"
)~");
}

TEST(Advice, ANumberWithoutUnitIsToldWithTheUnitThatNotEverybodyExpects)
{
    // Only units that may surprise are told: 20 for a Length silently means 20mm, but 235 for a
    // Pressure means 235Pa, although the value before was given in MPa. In the import, "100;<200>"
    // chooses 200, 80MPa has its unit, and Computed follows its new formula, so its plain 0 needs
    // no note. Load ends as 2*400 + 5 = 805Pa, and Computed as 3*80MPa = 240000000Pa.
    CheckSession(R"~(parameter Strength = 355MPa
set Strength = 235
  ! without unit, this is 235Pa
set Strength = "235"
  ! without unit, this is 235Pa
parameter Oven: Temperature = 20
  ! without unit, this is 20K
parameter Width: Length = 20
parameter Load: Pressure
symmetric Load = 2*Strength + 5
  ! without unit, "5" is 5Pa
parameter Limit = 100MPa
parameter Safe = 100MPa
parameter Computed = 0MPa
formula Computed = 2*Safe
$ printf 'Strength\t400\nWidth\t30\nLimit\t100;<200>\nSafe\t80MPa\nComputed\t0\t3*Safe\nNew\t5\n' >new.txt
import new.txt
  ! without unit, "Strength" is 400Pa
  ! without unit, "Limit" is 200Pa
print
  Strength = 400Pa
  Oven = 20K
  Width = 30mm
  Load = 805Pa
  Limit = 200Pa
  Safe = 80000000Pa
  Computed = 240000000Pa
  New = 5
)~");
}

TEST(Advice, AParameterThatCannotTakeAFormulaIsToldWhichOneCan)
{
    // Bore**2 is reported as Real, yet the advice proposes the type Area, which it takes from the
    // units of Bore. Bore/5mm has no unit left, so there the way out is int() or a Real. A text
    // that can't be parsed gets only the syntax error, since no type can be derived from it. The
    // last lines map a unit or a foreign word given as type to a known type: kg to Mass, N/mm2 to
    // Pressure, Torque to Moment.
    CheckSession(R"~(parameter Bore = 20mm
formula Area = Bore**2
  ! there is no parameter "Area"; write 'parameter Area: Area', then 'formula Area = Bore**2'
parameter Area = Bore**2
  ! this is a text now; to compute it, write 'delete Area', then 'parameter Area: Area', then 'formula Area = Bore**2'
formula Area = Bore**2
  ! This gives a value of type Real, but String is expected. ToString() converts it. Or write 'delete Area', then 'parameter Area: Area', then 'formula Area = Bore**2'
parameter Holes = 0
formula Holes = Bore/5mm
  ! This gives a value of type Real, but Integer is expected. int() cuts off its decimals. Or write 'delete Holes', then 'parameter Holes: Real', then 'formula Holes = Bore/5mm'
formula Holes = Bore/
  ! Line 1: This text can't be understood. A value is expected here, not the end of the text.
parameter Label: String
formula Label = 2*Holes
  ! This gives a value of type Integer, but String is expected. ToString() converts it.
parameter Rows: Integer
rule Rows = Bore/5mm
  ! Line 1: A value of type Real can't be assigned to the type Integer. int() cuts off its decimals.
parameter Mass: kg
  ! Mass: kg: there is no type kg; write: Mass
parameter Stress: N/mm2
  ! Stress: N/mm2: there is no type N/mm2; write: Pressure
parameter Load: Torque
  ! Load: Torque: there is no type Torque; write: Moment
parameter Depth: 5mm
  ! Depth: 5mm: behind ":" stands a type, behind "=" a value
)~");
}

// Deleting a parameter leaves its readers with a copy, so a new parameter of the same name is not
// picked up until their texts are read again. That is why the advice ends with one "modify" for
// each reader.
TEST(Advice, WhatReadsAParameterIsGivenTheOneThatIsMadeAnew)
{
    // The order of the advised commands matters: the name must be free before it can be used
    // again, and the relations can only find the new Parts once it exists. The printed values
    // prove the binding: Total is 2*3.5 = 7, and the check is true for 3.5, while 3 > 3 was false.
    CheckSession(R"~(parameter Parts = 3
parameter Total: Real
formula Total = 2*Parts
check Parts > 3
set Parts = 3.5
  ! Parts = 3.5: this is no value of type Integer; only whole numbers fit; to keep it, write 'delete Parts', then 'parameter Parts = 3.5', then 'modify Formula.1 = 2*Parts', then 'modify Check.1 = Parts > 3'
delete Parts
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
  ! Deleted parameter: A parameter that the relation "Check.1" uses was deleted. A copy takes its place.
'parameter Parts = 3.5'
'modify Formula.1 = 2*Parts'
'modify Check.1 = Parts > 3'
print
  Total = 7
  Parts = 3.5
  Check.1 = true
)~");
}

TEST(Advice, WhatSetsAParameterSetsTheOneThatIsMadeAnew)
{
    // The advice names the type in "N: Real = 7", because 7 alone would make an Integer again. It
    // also repeats the refused run as its last step. Running Half(9, N) then gives 4.5, and the
    // later Reset has to reach the new N, not the copy that it got when the old one was deleted.
    CheckSession(R"~(parameter N = 7
action Reset() = N = 0
action Half(x : #In Real, y : #Out Real) = y = x/2
run Half(9, N)
  ! The argument "y" gives back a value of type Real, but "N" has the type Integer. Use a parameter or variable of type Real. Or write 'delete N', then 'parameter N: Real = 7', then 'modify Reset = N = 0', then 'run Half(9, N)'
delete N
  ! Deleted parameter: A parameter that the relation "Reset" uses was deleted. A copy takes its place.
'parameter N: Real = 7'
'modify Reset = N = 0'
'run Half(9, N)'
print N
  N = 4.5
run Reset()
print N
  N = 0
)~");
}

// The refusal stays the same for each user of N, but ends without the chain of delete and modify
// commands that the tests above expect.
TEST(Advice, AParameterIsNotMadeAnewWhereSomethingWouldBeLost)
{
    // Each user gets a session of its own, since the same parameters are declared again every
    // time. An entry may hold two commands separated by a newline; the last two switch their
    // formula off before N is set, one reading N and the other computing it. The joined string is
    // a temporary that lives until CheckSession returns, so the pointer from c_str() stays valid
    // during the call.
    for (const char* user :
         {"law N, F = F = 3*N", "reaction N = c = c + 1", "set L = List(N, 2)", "symmetric F = 2*N",
          "formula F = 2*N\nset Formula.1\\Activity = false", "formula N = 2*c\nset Formula.1\\Activity = false"})
        CheckSession((std::string(R"~(parameter N = 14
parameter F: Real
parameter c = 0
parameter L: List
)~") + user + R"~(
set N = 14.5
  ! N = 14.5: this is no value of type Integer; only whole numbers fit
)~")
                         .c_str());
}

TEST(Advice, ALawKeepsTheParametersForWhichItComputes)
{
    // Both N and y are Integer, so N/2 is refused as the new text, and the hint offers int()
    // without proposing to make y anew. With int(N/2), Evaluate(7) gives int(3.5) = 3, although
    // the parameter N itself is 3.
    CheckSession(R"~(parameter N = 3
parameter y = 4
law N, y = y = N
modify Law.1 = y = N/2
  ! Line 1: A value of type Real can't be assigned to the type Integer. int() cuts off its decimals.
modify Law.1 = y = int(N/2)
parameter Half: Real
formula Half = Law.1.Evaluate(7)
print Half
  Half = 3
)~");
}

// The refused text belongs to a rule that already computes Price, so the advice has to carry both
// the present value and the new text.
TEST(Advice, AnIntegerThatATextGivesDecimalsIsMadeAnew)
{
    // The rule has set Price to 2*3 = 6, and the advice keeps this value, not the 3 from the
    // declaration. Formula.1 is repeated with its old text, Rule.1 with the one just refused.
    // Afterwards Price is 3/2 = 1.5 and Total is 2*1.5 = 3.
    CheckSession(R"~(parameter n = 3
parameter Price = 3
parameter Total: Real
formula Total = 2*Price
rule if n > 1 { Price = 2*n }
modify Rule.1 = if n > 1 { Price = n/2 }
  ! Line 1: A value of type Real can't be assigned to the type Integer. int() cuts off its decimals. Or write 'delete Price', then 'parameter Price: Real = 6', then 'modify Formula.1 = 2*Price', then 'modify Rule.1 = if n > 1 { Price = n/2 }'
delete Price
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
  ! Deleted parameter: A parameter that the relation "Rule.1" uses was deleted. A copy takes its place.
'parameter Price: Real = 6'
'modify Formula.1 = 2*Price'
'modify Rule.1 = if n > 1 { Price = n/2 }'
print
  n = 3
  Total = 3
  Price = 1.5
)~");
}

// A relation keeps the meaning that a name had when its text was read. A parameter named E
// therefore changes nothing in Formula.1 until that is modified.
TEST(Advice, WhoeverGivesAParameterTheNameOfAConstantIsToldWhoUsesThat)
{
    // The note is expected for each way in which the parameter comes into being: typed, brought
    // back by redo, created by a script, or imported. Setting it or undoing it says nothing. After
    // the modify, Growth is 3**2 = 9. Formula.1 then no longer uses the constant but a copy of the
    // deleted parameter, so the last E = 5.0 brings no note.
    CheckSession(R"~(parameter Growth: Real
formula Growth = E**2
parameter E = 3.0
  ! "Formula.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Formula.1 = E**2'
set E = 4.0
undo
undo
redo
  ! "Formula.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Formula.1 = E**2'
delete E
script Make() = Qaros.CurrentDocument.Parameters.CreateReal "E", 9
run Make()
  ! "Formula.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Formula.1 = E**2'
delete E
$ printf 'E\t3\n' >new.txt
import new.txt
  ! "Formula.1" goes on with the constant E = 2.71828; to use the parameter, write 'modify Formula.1 = E**2'
modify Formula.1 = E**2
print Growth
  Growth = 9
delete E
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
parameter E = 5.0
)~");
}

TEST(Advice, AConstantThatCannotBeMeantOtherwiseIsNotTold)
{
    // No answer is expected to any of these lines. When Growth is renamed to E, Formula.1 could
    // not use it, because E is computed from Rate and Rate would then be computed from E. The "E"
    // in the formula for Label is a quoted text, not a name. PI becomes a String here, which can't
    // take the place of the number in PI + 1.
    CheckSession(R"~(parameter Growth: Real
parameter Rate: Real
parameter Label: String
formula Rate = 2*E
formula Growth = 2*Rate
formula Label = "E"
rename Growth = E
delete Formula.2
rename E = Growth
delete Formula.1
formula Rate = PI + 1
parameter PI = a text
)~");
}

TEST(Advice, AWrongNameBehindARelationIsToldTheRightOnes)
{
    // A wrong case leads to the one right name, an unknown name to a list of those that exist.
    // Renaming splits at the first " = ", so the new name is "Size = right". From then on it needs
    // backquotes, or "set" would cut it at its own equals sign; they may enclose the name alone or
    // the whole path. A constraint offers only its Activity.
    CheckSession(R"~(parameter Bore = 20mm
check Bore > 5mm
set Check.1 = Too small
  ! "Check.1" is a relation, no parameter: "relations" prints its text, "modify" changes it
set Check.1\message = Too small
  ! there is no parameter "Check.1\message", but Check.1\Severity, Check.1\Activity, Check.1\warning
set Check.1\severity = Warning
  ! there is no parameter "Check.1\severity"; write: Check.1\Severity
set Check.1\warning = Too small
rename Check.1 = Size = right
set `Size = right`\message = Too small
  ! there is no parameter "Size = right\message", but `Size = right\Severity`, `Size = right\Activity`, `Size = right\warning`
set `Size = right\warning` = Too small
constraint Bore < 30mm
set Optimisation constraint.1\warning = Too large
  ! there is no parameter "Optimisation constraint.1\warning", but Optimisation constraint.1\Activity
set Optimisation constraint.1\Activity = false
)~");
}

// A hint must not name a command that would itself be refused, so what a relation owns or computes
// is left out of the advice.
TEST(Advice, WhatIsReadOnlyIsNotToldToBeSet)
{
    // DeletedInput_W is the copy that belongs to Formula.1, so the answers name the owner or the
    // clash but propose no "set". The list for Check.1\Colour omits the warning because Formula.3
    // computes it. Once Formula.3 is switched off, the same delete is answered with "can only be
    // set", and the set that follows works.
    CheckSession(R"~(parameter W = 3mm
parameter H: Length
parameter L: List
formula H = 2*W
formula L = List(H)
check H > 1mm
set Check.1\warning = thin
parameter Note = "thin"
formula Check.1\warning = Note + " plate"
delete W
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
rename DeletedInput_W = V
  ! "DeletedInput_W" belongs to "Formula.1"
delete DeletedInput_W
  ! "DeletedInput_W" belongs to "Formula.1"
parameter DeletedInput_W = 4mm
  ! there is a parameter "DeletedInput_W" already
DeletedInput_W = 4mm
  ! there is no command "DeletedInput_W"; "qareval --help" lists them
modify DeletedInput_W = 4mm
  ! there is no relation or script "DeletedInput_W"
delete Check.1\Result
  ! "Check.1\Result" belongs to "Check.1"
delete Check.1\warning
  ! "Check.1\warning" belongs to "Check.1"
set Check.1\Colour = 2
  ! there is no parameter "Check.1\Colour", but Check.1\Severity, Check.1\Activity
L[1] = 3mm
  ! there is no command "L[1]"; "qareval --help" lists them
set Formula.3\Activity = false
delete Check.1\warning
  ! "Check.1\warning" belongs to "Check.1", and can only be set
set Check.1\warning = thick
)~");
}

TEST(Advice, ItemsWithoutAListAreToldHowToMakeOne)
{
    // Items separated by commas are no list until List() encloses them. The printed list shows the
    // parameter Price by name, since the list holds the parameter itself, and writes 14.90 as
    // 14.9.
    CheckSession(R"~(parameter Price = 12.5
parameter Prices: List
set Prices = Price, 14.90
  ! write 'set Prices = List(Price, 14.90)'
formula Prices = Price
  ! This gives a value of type Real, but List is expected. Lists are written like this: List(3kg, Width). Or write 'delete Prices', then 'parameter Prices: Real', then 'formula Prices = Price'
set Prices = List(Price, 14.90)
print Prices
  Prices = List(Price, 14.9)
)~");
}

// The same wrong command gets a different answer depending on what the name stands for and on what
// computes it at that moment.
TEST(Advice, AWrongCommandForANameIsToldTheRightOne)
{
    // For "modify" on a parameter, the advice depends on its source: B has a formula, so that is
    // to be modified; A has none, so a value leads to "set" and an expression to "formula". C is
    // computed by a rule, which is only named. In the hint "A*INPUT + B", A and B stand for
    // numbers, not for the parameters of this session. A symmetric relation has no text, so the
    // answers for it offer neither "modify" nor a printed text.
    CheckSession(R"~(parameter A = 1mm
parameter B: Length
parameter C: Length
formula B = 2*A
formula B = 3*A
  ! "Formula.2" can't be active: "Formula.1" computes its result already.
  ! to change "Formula.1", write 'modify Formula.1 = 3*A'
modify Formula.1 = B = 3*A
  ! leave out "B ="
print Formula.1
  ! "Formula.1" is a relation, no parameter: "relations" prints its text, "modify" changes it
modify B = 4*A
  ! "B" is a parameter; write 'modify Formula.1 = 4*A'
modify A = 4mm
  ! "A" is a parameter; write 'set A = 4mm'
modify A = 2*C
  ! "A" is a parameter; write 'formula A = 2*C'
rule C = A
modify C = 2*A
  ! "C" is a parameter, which "Rule.1" computes
parameter Depth = 1mm
set depth = 2mm
  ! there is no parameter "depth"; write: Depth
delete rule.1
  ! there is no parameter, relation or script "rule.1"; write: Rule.1
set Rule.1.Activity = false
  ! there is no parameter "Rule.1.Activity"; write: Rule.1\Activity
print "Depth"
  ! there is no parameter ""Depth""; write: Depth
what-if Depth = 3mm
  ! there is no parameter "Depth = 3mm"; write: Depth
reaction Depth, C = A = 3mm
  ! a reaction watches one parameter; write one for each
reaction Depth = A = 3mm
modify Depth = if Depth > 3mm { A = 4mm }
  ! "Depth" is a parameter, no relation or script
delete Reaction.1
action Widen(by : #In Length) = A = A + by
modify Widen(by : #In Length) = A = A + 2*by
  ! there is no relation or script "Widen(by : #In Length)"; write: Widen
run Widen 3mm
  ! there is no readable file "Widen 3mm"; to run the document's own program, write: run Widen(by : #In Length)
parameter D:density = 1
  ! D:density = 1: there is no type density; write: Density
parameter D:Number
  ! D:Number: there is no type Number; write: Real
parameter D:Money
  ! D:Money: there is no type Money; usual ones are Real, Integer, Boolean, String, List, Length, Angle, Area, Volume, Mass, Density, Force and Pressure
symmetric Depth = A/2
  ! there is no parameter "A/2"; write A*INPUT + B, where A and B are numbers
symmetric Depth = 2*A
modify Symmetric relation.1 = 3*A
  ! Symmetric relation.1 has no text; delete it and make it anew
print Symmetric relation.1
  ! "Symmetric relation.1" is a relation, no parameter: "relations" prints it
)~");
}

TEST(Advice, AMessageTakesValuesAndNoObjects)
{
    // Relations is an object, so the first rule is refused and uses up no number: the next one is
    // still called Rule.1. Its message puts the value of n in place of "#".
    CheckSession(R"~(parameter n = 1
check n > 0
rule Message("#", Relations)
  ! Line 1: Argument 2 of the function "Message" has the wrong type: Relation set instead of a value.
rule Message("#", n)
  ! Rule.1 : Information: 1
)~");
}

TEST(Advice, ARelationIsReadAgainAlsoWithADeletedList)
{
    // The advice must quote the formula as it reads now, so after Holes is deleted it says
    // DeletedInput_Holes. The copy keeps its two items, which gives 2 + 3.5 = 5.5. The advised
    // line drops ": Real" because 3.5 is read as a Real anyway; the longer form typed here works
    // too.
    CheckSession(R"~(parameter Holes: List
set Holes = List(1, 2)
parameter Pins = 3
parameter Sum = 0.0
formula Sum = Holes.Size() + Pins
parameter Pins: Real = 3.5
  ! there is a parameter "Pins" already; write 'delete Pins', then 'parameter Pins = 3.5', then 'modify Formula.1 = Holes.Size() + Pins'
delete Holes
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
parameter Pins: Real = 3.5
  ! there is a parameter "Pins" already; write 'delete Pins', then 'parameter Pins = 3.5', then 'modify Formula.1 = DeletedInput_Holes.Size() + Pins'
'delete Pins'
  ! Deleted parameter: A parameter that the relation "Formula.1" uses was deleted. A copy takes its place.
'parameter Pins: Real = 3.5'
'modify Formula.1 = DeletedInput_Holes.Size() + Pins'
print Sum
  Sum = 5.5
)~");
}

TEST(Advice, AMissingCommandIsTold)
{
    // The same kind of line gets "parameter" as long as Width is unknown and "set" once it exists.
    // Command names distinguish case, so "Set" is unknown as well. A new type can't be given by
    // "set", hence the advice to delete first.
    CheckSession(R"~(Width = 20mm
  ! there is no command "Width"; write 'parameter Width = 20mm'
parameter Width = 20mm
Width = 30mm
  ! there is no command "Width"; write 'set Width = 30mm'
Set Width = 30mm
  ! there is no command "Set"; write 'set Width = 30mm'
parameter Width = 30mm
  ! there is a parameter "Width" already; write 'set Width = 30mm'
parameter Width: Mass
  ! there is a parameter "Width" already; write 'delete Width' first
check Width < 40mm
parameter Check.1\Activity = false
  ! there is a parameter "Check.1\Activity" already; write 'set Check.1\Activity = false'
delete Check.1\Activity
  ! "Check.1\Activity" belongs to "Check.1", and can only be set
Width
  ! there is no command "Width"; write 'print Width'
Height: Length
  ! there is no command "Height:"; write 'parameter Height: Length'
action Widen(by : #In Length) = Width = Width + by
Widen(3mm)
  ! there is no command "Widen(3mm)"; write 'run Widen(3mm)'
help
  ! there is no command "help"; "qareval --help" lists them
quit
  ! there is no command "quit"; the end of the input (Ctrl+D) ends the session
Exit
  ! there is no command "Exit"; the end of the input (Ctrl+D) ends the session
)~");
}

TEST(Advice, ASwitchedOffRelationSaysSo)
{
    // With everything switched off, setting A to 3mm leaves B at 2mm: neither the formula (6mm)
    // nor the reaction (1mm) acts. The second "changes" lists only what came after the first. The
    // check is evaluated as soon as it is active again, and 3mm > 2mm is true.
    CheckSession(R"~(parameter A = 1mm
parameter B: Length
check A > 2mm
formula B = 2*A
reaction A = B = 1mm
set Check.1\Activity = false
set Formula.1\Activity = false
set Reaction.1\Activity = false
set A = 3mm
changes
  A = 3mm
  B = 2mm
  Check.1 = inactive
print Check.1
  Check.1 = inactive
relations
  Check.1 (inactive): A > 2mm
  Formula.1 (inactive): B = 2*A
  Reaction.1 (inactive): A = B = 1mm
set Check.1\Activity = true
changes
  Check.1 = true
)~");
}

TEST(Advice, ASymmetricRelationWithoutOneOfItsParametersEnds)
{
    // Once the relation has ended, B can be set freely. Two undos take back that set and the
    // delete, and the relation works again: 2*3mm = 6mm. In the second part a rule holds the
    // relation's Activity, which is false as 1 > 3 fails, and the relation still ends with A.
    // Setting Size to 4 afterwards must raise no complaint, although the rule names a relation
    // that is gone.
    CheckSession(R"~(parameter A = 1mm
parameter B = 1mm
symmetric B = 2*A
delete A
  ! "Symmetric relation.1" ends: "A" is gone
set B = 5mm
undo
undo
set A = 3mm
print
  A = 3mm
  B = 6mm
parameter Size = 1
parameter Count = 1
rule `Symmetric relation.1`.Activity = Size > 3 Count = Size
delete A
  ! "Symmetric relation.1" ends: "A" is gone
set Size = 4
)~");
}

TEST(Advice, AListThatLosesADeletedItemSaysSo)
{
    // The list holds Price itself, so deleting it removes the item. Price = 5 passed the filter
    // before; of the remaining List(2) nothing does, because 2 > 2 is false.
    CheckSession(R"~(parameter Price = 5
parameter Prices: List
parameter High: List
set Prices = List(Price, 2)
formula High = Prices.Filter("Real", "x > 2")
delete Price
  ! "Prices" loses an item: "Price" is gone
print
  Prices = List(2)
  High = List()
)~");
}

TEST(Advice, ACommandWithoutQuotesIsSeveralArguments)
{
    // The "ls" behind the command proves that nothing was done: had "save" run, box.qar would
    // appear in the output. The joined advice stops before the quoted argument, which already is a
    // command of its own.
    const Outcome split = RunCommand("qareval --document box.qar parameter A = 20mm 'set A = 3mm' save; ls");
    EXPECT_EQ(split.error, "qareval: each command is one argument: 'parameter A = 20mm'\nTry \"qareval --help\".\n");
    EXPECT_EQ(split.output, "");
    // Where the words allow two readings, both are offered, with the command words in lower case.
    // "parameter Save = 3" has only one, as "parameter" means nothing alone.
    const struct {
        const char *arguments, *advice;
    } cases[] = {
        {"print Save", "each command is one argument: 'print Save', or 'print' 'save'"},
        {"set A = 3mm Print Save",
         "each command is one argument: 'set A = 3mm Print Save', or 'set A = 3mm' 'print' 'save'"},
        {"print 'Set A = 3mm'", "each command is one argument: 'print Set A = 3mm', or 'print' 'set A = 3mm'"},
        {"parameter Save = 3", "each command is one argument: 'parameter Save = 3'"},
        {"save exit", "each command is one argument: 'save exit'; qareval ends by itself, without \"exit\""},
    };
    for (const auto& [arguments, advice] : cases) {
        const Outcome refused = RunCommand("qareval --document box.qar " + std::string(arguments) + "; ls");
        EXPECT_EQ(refused.error, "qareval: " + std::string(advice) + "\nTry \"qareval --help\".\n");
        EXPECT_EQ(refused.output, "");
    }
    // Commands that need no argument may follow each other unquoted. Undo and redo print nothing
    // and restore A, so the three prints give the same line three times.
    const Outcome whole = RunCommand("qareval --document box.qar 'parameter A = 1' print undo redo print 'print A'");
    EXPECT_EQ(whole.error, "");
    EXPECT_EQ(whole.output, "A = 1\nA = 1\nA = 1\n");
}
