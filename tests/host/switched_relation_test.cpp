/*
 * Checks that a text may switch on a relation whose result another active one still computes, as
 * long as the same text switches that other one off. The sessions build competing formulas or
 * rules, with all but one switched off, and let rules, reactions, actions, scripts or a table swap
 * them. The printed values tell which relation is active. The last session covers the opposite
 * case, where the other relation stays on and the switch is refused.
 */
#include "Session.h"

#include <gtest/gtest.h>
#include <string>

// A text that switches one relation on and another one off does the same in either order.

TEST(SwitchedRelation, TakesOverFromTheOneThatIsSwitchedOffNext)
{
    // Each entry swaps Formula.1 and Formula.2 by M in another way. Where follow is filled, the
    // swap doesn't react to M by itself and has to be run after each change.
    const struct {
        std::string commands, follow;
    } cases[] = {
        {"rule Formula.1.Activity = M Formula.2.Activity = not(M)", ""},
        {R"(rule Formula.1\Activity = M Formula.2\Activity = not(M))", ""},
        {"rule Formula.1.Activity = M\nrule Formula.2.Activity = not(M)", ""},
        {"rule Formula.2.Activity = not(M)\nrule Formula.1.Activity = M", ""},
        {R"~(rule Formula.1.SetAttributeBoolean("Activity", M) Formula.2.SetAttributeBoolean("Activity", not(M)))~",
         ""},
        {R"(action Use(first : #In Boolean) = Formula.1.Activity = first Formula.2.Activity = not(first)
rule Use.Run(M))",
         ""},
        {R"(action On(isOn : #In Boolean) = Formula.1.Activity = isOn
rule On.Run(M) Formula.2.Activity = not(M))",
         ""},
        {"reaction M = Formula.1.Activity = M Formula.2.Activity = not(M)", ""},
        {"action Use() = Formula.1.Activity = M Formula.2.Activity = not(M)", "run Use()\n"},
        {R"~(script Use(isFirst) = Set R = Qaros.CurrentDocument.Relations : R.Item("Formula.1").Activate : R.Item("Formula.2").Activate : If isFirst Then : R.Item("Formula.2").Deactivate : Else : R.Item("Formula.1").Deactivate : End If)~",
         "run Use(M)\n"},
        {R"($ printf 'Formula.1\\Activity\tFormula.2\\Activity\nTRUE\tFALSE\nFALSE\tTRUE\n' >rows.txt
table rows.txt
rule if M { `Design table.1\Configuration` = 1 } else { `Design table.1\Configuration` = 2 })",
         ""},
    };
    for (const auto& [commands, follow] : cases) {
        SCOPED_TRACE(commands);
        // An action or script that is run by hand is a step of its own, so taking back the change
        // of M needs a second undo.
        const std::string undo = follow.empty() ? "undo\n" : "undo\nundo\n";
        // Formula.1 gives 10*A and Formula.2 gives 20*A. With A = 2, M = false gives 40; the undo
        // brings back M = true, so A = 3 gives 30 and not 60.
        CheckSession((R"(parameter M = false
parameter A = 1
parameter Y = 0
formula Y = 10*A
set Formula.1\Activity = false
formula Y = 20*A
)" + commands + "\nset M = true\n" +
                      follow + "print Y\n  Y = 10\nset M = false\n" + follow + "print Y\n  Y = 20\nset M = true\n" +
                      follow + "set A = 2\nprint Y\n  Y = 20\nreopen\nset M = false\n" + follow +
                      "print Y\n  Y = 40\n" + undo + "set A = 3\nprint Y\n  Y = 30\n")
                         .c_str());
    }
}

TEST(SwitchedRelation, TakesTurnsWithAllThatAreInItsWay)
{
    // Formula.1 and Rule.1 both compute b, and Formula.2 computes a from b, so any two of them
    // conflict. N picks one: a = 3 gives b = 6 by the first and 30 by the rule; with N = 2, b = 8
    // gives a = 4.
    CheckSession(R"~(parameter N = 1
parameter a = 1.0
parameter b = 1.0
formula b = 2*a
set Formula.1\Activity = false
formula a = b/2
set Formula.2\Activity = false
rule b = 10*a
set Rule.1\Activity = false
rule Formula.1.Activity = N == 1 Formula.2.Activity = N == 2 Rule.1.Activity = N == 3
set a = 3
print b
  b = 6
set N = 3
print b
  b = 30
set N = 2
set b = 8
print a
  a = 4
set N = 1
set a = 5
print b
  b = 10
set N = 3
print b
  b = 50
)~");
}

// What comes between the two statements still meets the other one, what comes behind them doesn't.
TEST(SwitchedRelation, IsFollowedByTheRestOfTheText)
{
    // Before still reads 20, since Formula.1 can't take over until Formula.2 is off; After reads
    // 10. Wave switches Formula.2 on and off again, which must leave Formula.1 in charge.
    CheckSession(R"~(parameter Y = 0
parameter Before = 0
parameter After = 0
formula Y = 10
set Formula.1\Activity = false
formula Y = 20
action Use() = Formula.1.Activity = true Before = Y Formula.2.Activity = false After = Y
run Use()
print
  Y = 10
  Before = 20
  After = 10
action Wave() = Formula.2.Activity = true Formula.2.Activity = false
run Wave()
print Y
  Y = 10
)~");
}

TEST(SwitchedRelation, StaysOffWhenTheTextLeavesTheOtherOneOn)
{
    // z is 0, so the rule never reaches the statement that would switch Formula.2 off. The refusal
    // must leave both switches as they were, and Y at 20.
    CheckSession(R"~(parameter M = true
parameter z = 0
parameter Y = 0
formula Y = 10
set Formula.1\Activity = false
formula Y = 20
rule Formula.1.Activity = M if z > 0 { Formula.2.Activity = false }
  ! "Formula.1" can't be active: "Formula.2" computes its result already.
set Rule.1\Activity = false
action Both() = Formula.1.Activity = true Formula.2.Activity = true
run Both()
  ! "Formula.1" can't be active: "Formula.2" computes its result already.
set Formula.1\Activity = true
  ! "Formula.1" can't be active: "Formula.2" computes its result already.
print Y
  Y = 20
print Formula.1\Activity
  Formula.1\Activity = false
print Formula.2\Activity
  Formula.2\Activity = true
)~");
}
