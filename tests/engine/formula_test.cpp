#include "KnownDocument.h"

#include <gtest/gtest.h>

TEST(Formula, FollowsItsInputs)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddLength("a", 0.001), b = document.AddLength("b", 0.002),
                          c = document.AddLength("c", 0);
    const QarIZebRelation_var formula = document.AddFormula(c, "2*a + b");
    ASSERT_TRUE(formula);
    EXPECT_EQ(formula->Name(), "Formula.1");
    EXPECT_TRUE(formula->IsActivated());
    EXPECT_NEAR(ValueOf(c), 0.004, 1e-12);
    a->Valuate(0.002);
    EXPECT_NEAR(ValueOf(c), 0.006, 1e-12);
    EXPECT_EQ(formula->Show(), "2*a + b");
    b->Rename("width");
    EXPECT_EQ(formula->Show(), "2*a + width");
}
