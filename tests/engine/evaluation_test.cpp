/*
 * Evaluates a sum nested in another: the inner 2 + 3 must be ready before the outer adds 2 and
 * gets 7.
 */
#include "ExpressionTree.h"
#include "QarZebEvalContextSimple.h"

#include <gtest/gtest.h>

using namespace Tree;

TEST(Evaluation, OperandsComeFirst)
{
    const QarIZebFvar_var a = Local("a", QarParmDictionary::RealType);
    a->Valuate(Values().Bind(2.0));
    const QarIZebTerm_var sum = Sum(Sum(a, Constant(3.0)), a);
    sum->Eval(nullptr);
    EXPECT_EQ(Value(sum), 7);
    EXPECT_EQ(sum->Show(), "a + 3 + a");
}
