/*
 * Plays sessions about laws: functions with one input and one output that relations call through
 * Evaluate. They cover recursion, refused texts, and which callers are computed anew when
 * something that a law reads changes. Most go through CheckSession, which takes commands and
 * expected answers as one text; the last drives two sessions directly to compare them. Several
 * relations count or append, so a needless repetition shows up in the result.
 */
#include "DirectSession.h"
#include "Session.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

TEST(LawCommands, ALawMayCallItselfDirectlyThroughAnotherAndThroughAnAction)
{
    // The laws start with plain texts because Law.1 and Law.2 must exist before a text can call
    // them. Halve counts halvings down to 1 or less: 64 takes 6 and 32 takes 5. The undo after
    // reopening brings back x = 7, which goes 3.5, 1.75, 0.875 and so takes 3.
    CheckSession(R"~(parameter x = 0.0
parameter y: Real
parameter u = 0.0
parameter v: Real
law x, y = y = x
law u, v = v = u
modify Law.1 = if x < 2 { y = x } else { y = Law.1.Evaluate(x-1) + Law.1.Evaluate(x-2) }
parameter Fibonacci: Real
formula Fibonacci = Law.1.Evaluate(12)
print Fibonacci
  Fibonacci = 144
set x = 7
print y
  y = 13
modify Law.2 = v = 1 if u > 1 { v = u*Law.1.Evaluate(u-1) }
modify Law.1 = y = Law.2.Evaluate(x)
parameter Factorial: Real
formula Factorial = Law.1.Evaluate(5)
print Factorial
  Factorial = 120
action Halve(n: #In Real, steps: #Out Real) = if n <= 1 { steps = 0 } else { steps = 1 + Law.1.Evaluate(n/2) }
modify Law.1 = let steps (Real) Halve.Run(x, steps) y = steps
parameter Steps: Real
formula Steps = Law.1.Evaluate(64)
print Steps
  Steps = 6
reopen
set x = 32
print y
  y = 5
undo
print y
  y = 3
)~");
}

TEST(LawCommands, ATextThatIsNoFunctionMakesAndChangesNothing)
{
    // The empty answer to the first "relations" shows that no law was made. After the refused
    // change, z can be set to 4 and y is still 2*1.
    CheckSession(R"~(parameter x = 1
parameter y = 2
parameter z = 3
law x, y = z = 2*x
  ! The one output of a law must be a formal parameter.
law x, y = y = 2*z
  ! A law needs exactly one input and one output among its formal parameters.
relations
law x, y = y = 2*x
modify Law.1 = z = 5
  ! The one output of a law must be a formal parameter.
relations
  Law.1: y = 2*x
set z = 4
print
  x = 1
  y = 2
  z = 4
)~");
}

TEST(LawCommands, ALawThatIsCalledLikeAFunctionIsToldItsMethod)
{
    CheckSession(R"~(parameter x = 0.0
parameter y: Real
law x, y = y = 2*x
rename Law.1 = Twice
parameter Six: Real
formula Six = Twice(3)
  ! Line 1: Instead of "Twice", write: Twice.Evaluate
formula Six = Twice.Evaluate(3)
print Six
  Six = 6
)~");
}

TEST(LawCommands, ALawThatNeverEndsIsAnError)
{
    // Forty nested calls must still work. From -1 the argument moves away from 0, so the end is
    // never met; the formula can be mended afterwards by a new text.
    CheckSession(R"~(parameter x = 0.0
parameter y: Real
law x, y = y = x
modify Law.1 = if x == 0 { y = 0 } else { y = 1 + Law.1.Evaluate(x-1) }
parameter Steps: Real
formula Steps = Law.1.Evaluate(40)
print Steps
  Steps = 40
modify Formula.1 = Law.1.Evaluate(-1)
  ! The evaluation failed. Law.1: The text runs itself again and again.
modify Formula.1 = Law.1.Evaluate(3)
print Steps
  Steps = 3
)~");
}

// The first call that goes too deep ends all others: else there would be two for each call further out.
TEST(LawCommands, ALawThatCallsItselfTwiceEndsAlike)
{
    // The failing text stays in the law, so setting a fails again until another text replaces it.
    CheckSession(R"~(parameter a: Real = 1
parameter b: Real = 1
law a, b = b = a + 1
modify Law.1 = b = `Law.1`.Evaluate(a) + `Law.1`.Evaluate(a)
  ! The evaluation failed. Law.1: The text runs itself again and again.
set a = 2
  ! The evaluation failed. Law.1: The text runs itself again and again.
modify Law.1 = b = 2*a
print b
  b = 4
)~");
}

TEST(LawCommands, WhoCallsALawFollowsWhatItReads)
{
    // z reads k only through two laws: 2*5 + 1 = 11, and 3*5 + 1 = 16 once k is 3, which breaks
    // the check. A switched-off law can still be called and its callers still follow it, hence 4*5
    // + 1 = 21. With the last text it is 10*4*5 + 1 = 201.
    CheckSession(R"~(parameter v = 3.0
parameter k = 2.0
parameter p: Real
law v, p = p = k*v
parameter w = 1.0
parameter q: Real
law w, q = q = Law.1.Evaluate(w) + 1
parameter z: Real
formula z = Law.2.Evaluate(5)
check z < 12
set k = 3
print
  v = 3
  k = 3
  p = 9
  w = 1
  q = 4
  z = 16
  Check.1 = false
undo
print z
  z = 11
set Law.1\Activity = false
set k = 4
print z
  z = 21
modify Law.1 = p = 10*k*v
reopen
print z
  z = 201
)~");
}

TEST(LawCommands, WhoCallsAnActionFollowsWhatItReadsButNotWhatItChanges)
{
    // Runs is 1 after the rule is made and 2 after a changes. The action reads Runs but also
    // changes it, so setting it to 7 must not start the rule, or each run would call for the next.
    CheckSession(R"~(parameter a = 2.0
parameter Total = 0.0
parameter Runs = 0
parameter Shown: Real
action Sum() = Total = 10*a Runs = Runs + 1
rule Sum.Run() Shown = Total
set a = 3
print
  a = 3
  Total = 30
  Runs = 2
  Shown = 30
set Runs = 7
update
print Runs
  Runs = 7
rename Sum = Add up
print Runs
  Runs = 7
)~");
}

// Each time, the value would depend on how often it was computed. The law's own variable is given by whoever calls it.
TEST(LawCommands, NoResultOfALawMayLeadBackToIt)
{
    // Formula.1 stays behind inactive when refused, so it can be switched on later. The deleted
    // rule had left q = 3 + 1 = 4, which gives x = 3 + 4 = 7. The loop may also close through a
    // list item: List(q) makes L depend on q, and Formula.1 has to be switched on again
    // afterwards.
    CheckSession(R"~(parameter q = 1.0
parameter x = 1.0
parameter r: Real
parameter L: List
law x, r = r = x + q
formula q = Law.1.Evaluate(3)
  ! "Formula.1" can't be active: it depends on its own result.
rule q = Law.1.Evaluate(3)
  ! In "Rule.1", where no branch sets "q" first, it goes on from its last value.
delete Rule.1
formula x = Law.1.Evaluate(3)
print x
  x = 7
modify Law.1 = r = x + L.Size()
set Formula.1\Activity = true
print q
  q = 3
set L = List(q)
  ! "Formula.1" can't be active: it depends on its own result.
set L = List(1)
set Formula.1\Activity = true
modify Law.1 = r = x + q
  ! "Formula.1" can't be active: it depends on its own result.
)~");
}

TEST(LawCommands, ARuleThatCallsALawIsNotRepeatedWithoutNeed)
{
    // Each run of the rule leaves an item in L. The first is 5*2 + 2 = 12; the law's own x, its
    // name, its Activity and the deleted k, replaced by a copy, add none. The new text gives 5*3 +
    // 2 = 17. The name Law.1 is free after the renaming, so the second law takes it and yields 2*3
    // = 6.
    CheckSession(R"~(parameter k = 2.0
parameter x = 1.0
parameter r: Real
parameter L: List
law x, r = r = x*k
rule L.Append(Law.1.Evaluate(5) + k)
set x = 7
rename Law.1 = Twice
set Twice\Activity = false
delete k
  ! Deleted parameter: A parameter that the relation "Twice" uses was deleted. A copy takes its place.
  ! Deleted parameter: A parameter that the relation "Rule.1" uses was deleted. A copy takes its place.
update
print L
  L = List(12)
parameter n = 3.0
modify Twice = r = x*n
print L
  L = List(12, 17)
parameter y = 0.0
parameter s: Real
law y, s = s = Twice.Evaluate(y)
set Law.1\Activity = false
modify Rule.1 = L.Append(Law.1.Evaluate(2))
set Twice\Activity = false
print L
  L = List(12, 17, 6)
)~");
}

TEST(LawCommands, ANewTextSwitchesOffTheSameCallersWhateverWasTypedBefore)
{
    const Engine engine;
    const TestFolder folder;
    // Each call uses a file of its own, so the two sessions share no relations.
    const auto relationsAfter = [&](const char* file, bool isOpenedAnew) {
        DirectSession session(folder.Path(file));
        for (const char* command :
             {"parameter a = 1.0", "parameter y = 0.0", "parameter t = 0.0", "parameter b = 0.0", "parameter c = 1.0",
              "law a, y = y = a + t + 1", "rule t = 2", "formula b = max(c, Law.1.Evaluate(c))",
              "modify Rule.1 = if Law.1.Evaluate(c) > 9 { t = 0 }"})
            session.Run(command);
        if (isOpenedAnew) session.Run("reopen");
        // Formula.1 computes b from Law.1, so reading b here closes a loop, besides the one
        // through t and Rule.1.
        session.Run("modify Law.1 = y = a + t + 1 + b");
        return session.Run("relations");
    };
    // Compares the two listings with each other, not with a fixed text: reopening must not affect
    // which relations end up switched off.
    EXPECT_EQ(relationsAfter("live.qar", false), relationsAfter("opened.qar", true));
}
