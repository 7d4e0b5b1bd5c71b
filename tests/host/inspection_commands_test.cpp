/*
 * Plays command sessions in which unindented lines are commands and indented lines the answers
 * expected, to pin down what "how" and "what-if" print. "how" walks upstream, from a value to the
 * relations and inputs behind it; "what-if" walks downstream, to what a change could touch. Both
 * show present values, not predicted ones. State builds up within a session, so moving a command
 * can change the answers after it.
 */
#include "Session.h"

#include <gtest/gtest.h>

TEST(InspectionCommands, TellWhatAValueComesFromAndWhatAChangeWouldReach)
{
    // "how Check.1" goes past Area to Width without naming Formula.1. The two "undo" take back the
    // Activity and then the check itself, so "relations" lists the formula alone.
    CheckSession(R"~(parameter Width = 20mm
parameter Area:Area
parameter Limit = 1m2
formula Area = Width*Width
check Area < Limit
how Area
  Formula.1: Area = Width*Width
  Width = 20mm
how Check.1
  Check.1: Area < Limit
  Width = 20mm
  Limit = 1m2
how Width
  Width = 20mm
what-if Width
  Area = 0.0004m2
  Check.1 = true
what-if Area
  Check.1 = true
set Check.1\Activity = false
what-if Area
undo
undo
relations
  Formula.1: Area = Width*Width
how Formula.1
  ! "Formula.1" is a relation, no parameter or check: "relations" prints its text, "modify" changes it
what-if Check.1
  ! there is no parameter "Check.1"
)~");
}

TEST(InspectionCommands, AChangeReachesWhatReadsTheDistanceToABound)
{
    // The formula reads a property of the constraint, not x itself, so d is reached only by way of
    // the constraint.
    CheckSession(R"~(parameter x = 1mm
parameter d = 1mm
constraint x < 5mm
formula d = `Optimisation constraint.1\DistanceToS`
what-if x
  d = 0mm
  Optimisation constraint.1 = true
)~");
}

TEST(InspectionCommands, FollowListsLawsReactionsAndDesignTables)
{
    // Row 2 of the table makes Load 2kg, so Total becomes 3kg + 2kg = 5kg and the reaction lifts
    // Most to 5kg; from then on "how Total" ends at the configuration instead of Load. The sed
    // call cuts the folder from the table's path. The last two reactions trigger each other, and
    // the walk has to stop without listing p.
    CheckSession(R"~(parameter Load = 5kg
parameter Masses: List
set Masses = List(3kg, Load)
parameter Total: Mass
formula Total = Masses.Sum()
how Total
  Formula.1: Total = Masses.Sum()
  Masses = List(3kg, Load)
  Load = 5kg
what-if Load
  Masses = List(3kg, Load)
  Total = 8kg
parameter x: Real
parameter k = 2
parameter y: Real
parameter z: Real
law x, y = y = k*x
formula z = Law.1.Evaluate(21)
how z
  Formula.2: z = Law.1.Evaluate(21)
  Law.1: y = k*x
  k = 2
what-if k
  y = <unset>
  z = 42
what-if x
  y = <unset>
parameter Most = 1kg
reaction Total = if Total > Most { Most = Total }
how Most
  Reaction.1: Total = if Total > Most { Most = Total }
  Most = 1kg
what-if Load
  Masses = List(3kg, Load)
  Total = 8kg
  Most = 1kg
$ printf 'Load\n1kg\n2kg\n' >loads.txt
table loads.txt
set Design table.1\Configuration = 2
how Total
  Formula.1: Total = Masses.Sum()
  Masses = List(3kg, Load)
  Design table.1\Configuration = 2
what-if Design table.1\Configuration
  Load = 2kg
  Masses = List(3kg, Load)
  Total = 5kg
  Most = 5kg
parameter Need = 1kg
formula Design table.1\Configuration = `Design table.1`.Sheet.CloserSupConfig("Load", Need)
$ qareval --document box.qar 'how Load' | sed 's,/.*/,,'
  Design table.1: loads.txt
  Need = 1kg
parameter p = 1
parameter q = 1
reaction p = q = p
reaction q = p = q
what-if p
  q = 1
)~");
}

TEST(InspectionCommands, KnowWhoAddsItemsToLists)
{
    // Append goes on from the old content, so Masses counts among its own inputs; Both is assigned
    // before its Append, so its old content is not listed.
    CheckSession(R"~(parameter More = 1kg
parameter Masses: List
parameter Total: Mass
rule Masses.Append(2*More)
formula Total = Masses.Sum()
how Masses
  Rule.1: Masses.Append(2*More)
  Masses = List(2kg)
  More = 1kg
how Total
  Formula.1: Total = Masses.Sum()
  Masses = List(2kg)
  More = 1kg
what-if More
  Masses = List(2kg)
  Total = 2kg
set Rule.1\Activity = false
how Masses
  Masses = List(2kg)
reaction More = Masses.Append(3*More)
how Masses
  Reaction.1: More = Masses.Append(3*More)
  Masses = List(2kg)
set Reaction.1\Activity = false
action Add(mass : #In Mass) = Masses.Append(mass)
how Masses
  Add(mass : #In Mass): Masses.Append(mass)
  Masses = List(2kg)
parameter Both: List
rule Both = List(More) Both.Append(More)
how Both
  Rule.2: Both = List(More) Both.Append(More)
  More = 1kg
)~");
}

TEST(InspectionCommands, GoThroughWhatLawsCallInTheOrderOfTheirParameters)
{
    // k1 = 2*3 = 6, so z = 6*21 + 5 = 131. Law.2 reads k1 before k2, hence what lies behind k1 is
    // listed first. Switched off, Law.2 no longer drives v, but Evaluate still answers, so z stays
    // within reach.
    CheckSession(R"~(parameter x: Real
parameter y: Real
parameter u: Real
parameter v: Real
parameter z: Real
parameter m = 3
parameter j = 2
parameter k1: Real
parameter k2 = 5
law x, y = y = j*x
formula k1 = Law.1.Evaluate(m)
law u, v = v = k1*u + k2
formula z = Law.2.Evaluate(21)
how z
  Formula.2: z = Law.2.Evaluate(21)
  Law.2: v = k1*u + k2
  Law.1: y = j*x
  m = 3
  j = 2
  k2 = 5
what-if k2
  v = <unset>
  z = 131
set Law.2\Activity = false
what-if k2
  z = 131
)~");
}

TEST(InspectionCommands, GoThroughTheActionsThatRelationsRun)
{
    // Both the argument a and b, which the action reads by itself, lead to c. The switched-off
    // reaction must not appear as a source of b.
    CheckSession(R"~(parameter a: Real
parameter b: Real
parameter c: Real
set a = 1
set b = 1
action Add(by : #In Real) = c = by + b
rule Add.Run(a)
how c
  Add(by : #In Real): c = by + b
  c = 2
what-if a
  c = 2
what-if b
  c = 2
reaction c = b = 3
set Reaction.1\Activity = false
how b
  b = 1
)~");
}

TEST(InspectionCommands, GoThroughTheArgumentsThatActionsSet)
{
    // Passing a parameter as #InOut is not enough to reach it: Note only reads w, so Core stays
    // out, while Both hands Wall on to Fit, which sets it to 3mm + 2mm. The script assigns its
    // argument, so Wall is reached, though it still shows 5mm.
    CheckSession(R"~(parameter Load = 5N
parameter Gap = 2mm
parameter Wall = 1mm
parameter Core = 1mm
parameter Twice: Length
parameter Sizes: List
formula Twice = 2*Wall
action Fit(w : #InOut Length) = w = 3mm + Gap
action Note(w : #InOut Length, to : #In List) = to.Append(2*w)
action Both(a : #InOut Length, b : #InOut Length) = Fit.Run(b) Note.Run(a, Sizes)
rule if Load > 0N { Fit.Run(Wall) }
what-if Load
  Wall = 5mm
  Twice = 10mm
what-if Gap
  Wall = 5mm
  Twice = 10mm
how Wall
  Rule.1: if Load > 0N { Fit.Run(Wall) }
  Wall = 5mm
  Load = 5N
  Fit(w : #InOut Length): w = 3mm + Gap
  Gap = 2mm
modify Rule.1 = if Load > 0N { Both.Run(Core, Wall) }
reopen
what-if Load
  Wall = 5mm
  Twice = 10mm
  Sizes = List(2mm)
how Core
  Core = 1mm
modify Rule.1 = if Load > 0N { Note.Run(Core, Sizes) }
what-if Load
  Sizes = List(2mm, 2mm)
how Wall
  Wall = 5mm
set Rule.1\Activity = false
what-if Load
reaction Load = Fit.Run(Core)
what-if Load
  Core = 1mm
how Core
  Reaction.1: Load = Fit.Run(Core)
  Core = 1mm
allow
script Reset(p) = p = "25 mm"
modify Reaction.1 = Reset.Run(Wall)
what-if Load
  Wall = 5mm
  Twice = 10mm
)~");
}

TEST(InspectionCommands, ComeToAnEndWithActionsThatRunEachOther)
{
    // Swap has to exist before its text can name it, hence the empty first text. With 5N the inner
    // branch is not taken, yet it counts; as the arguments change places at each call, a = 7mm
    // reaches Wall and Core alike.
    CheckSession(R"~(parameter Load = 5N
parameter Wall = 1mm
parameter Core = 1mm
action Swap(a : #InOut Length, b : #InOut Length) =
modify Swap = if Load > 100N { Swap.Run(b, a) }
rule if Load > 0N { Swap.Run(Wall, Core) }
what-if Load
modify Swap = if Load > 100N { Swap.Run(b, a) a = 7mm }
what-if Load
  Wall = 1mm
  Core = 1mm
)~");
}

TEST(InspectionCommands, TellWhatSwitchingARelationOnWouldReach)
{
    // While the table is off its configuration drives nothing, but its Activity leads to Load,
    // which the table would set again.
    CheckSession(R"~(parameter Load = 5kg
$ printf 'Load\n1kg\n2kg\n' >loads.txt
table loads.txt
set Design table.1\Activity = false
what-if Design table.1\Configuration
what-if Design table.1\Activity
  Load = 5kg
)~");
}
