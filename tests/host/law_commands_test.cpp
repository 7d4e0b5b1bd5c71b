#include "Session.h"

#include <gtest/gtest.h>

TEST(LawCommands, ALawMayCallItselfDirectlyThroughAnotherAndThroughAnAction)
{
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
