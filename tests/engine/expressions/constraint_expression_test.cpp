/*
 * Builds constraints from a text, evaluates them with given arguments and checks how they describe
 * themselves. Evaluation has to come before the sides and the distance are read, as these depend
 * on the arguments. A text that doesn't parse still yields a constraint, which answers with
 * neutral values and raises an error.
 */
#include "QarDuvErrorManager.h"
#include "QarIZebExpressionTree.h"
#include "QarOptConstraintExpFeat.h"
#include "QarParmDictionary.h"
#include "QarZebUsrFactory.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

namespace
{
// All bodies share this signature, so a body may use x, w or neither, and the arguments can be
// assigned the same way each time.
QarVar<QarOptConstraintExpFeat> Constraint(const char* body)
{
    const QarIZebRelationFactory_var factory = TestContainer();
    const QarIZebExpression_var made =
        factory->CreateOptConstraint("Limit", "", "(x : #In #Real, w : #In Length) : VoidType", body);
    return QarCast<QarOptConstraintExpFeat>(made);
}

// Arguments count from 0 in the order of the signature. The length is fixed at 0.5 metres, so x
// alone varies.
void Evaluate(QarOptConstraintExpFeat& constraint, double x)
{
    constraint.Assign(0, QarZebUsrFactory::Current()->CreateReal("", x));
    constraint.Assign(1, QarZebUsrFactory::Current()->CreateLength("", 0.5));
    constraint.Evaluate(nullptr);
}
} // namespace

TEST(ConstraintExpression, TellsHowFarItIsFromSatisfaction)
{
    using Type = QarIOptConstraint;
    // The distance is the left side minus the bound, so 8 against 10 gives -2 for "x >= 10" and "x
    // == 10". For "x <= 10" the same 8 satisfies the constraint and gives 0. "x <> 10" keeps its 2
    // although it holds. Lengths are compared in metres: 0.5 - 0.1 is 0.4.
    const struct {
        const char* body;
        double x;
        Type::ConstraintType type;
        double left, bound, distance;
    } cases[] = {
        {"x <= 10", 12, Type::LessOrEqual, 12, 10, 2}, {"x <= 10", 8, Type::LessOrEqual, 8, 10, 0},
        {"x*2 < 11", 6, Type::Less, 12, 11, 1},        {"x >= 10", 8, Type::GreaterOrEqual, 8, 10, -2},
        {"x > 10", 10, Type::Greater, 10, 10, 0},      {"x == 10", 8, Type::Equal, 8, 10, -2},
        {"x == 10", 12, Type::Equal, 12, 10, 2},       {"x <> 10", 12, Type::Different, 12, 10, 2},
        {"w < 100mm", 0, Type::Less, 0.5, 0.1, 0.4},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.body);
        const auto constraint = Constraint(row.body);
        Evaluate(*constraint, row.x);
        EXPECT_EQ(constraint->GetConstraintType(), row.type);
        EXPECT_EQ(constraint->LHSValue(), row.left);
        EXPECT_EQ(constraint->Bound(), row.bound);
        EXPECT_DOUBLE_EQ(constraint->Distance(), row.distance);
    }
}

TEST(ConstraintExpression, IsShownByItsDeclaration)
{
    const auto constraint = Constraint("w < 100mm");
    EXPECT_EQ(constraint->GetMagnitude(), QarParmDictionary::LengthType);
    // A comparison of plain reals has no magnitude, whereas one of lengths has theirs.
    EXPECT_FALSE(Constraint("x < 1")->GetMagnitude());
    EXPECT_EQ(constraint->Show(), "Limit (x : #In #Real, w : #In Length) : VoidType");
    EXPECT_FALSE(QarIZebExpressionTree_var(constraint));
}

TEST(ConstraintExpression, AsksForATextThatParses)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const auto constraint = Constraint("x <=");
    const auto heard = [] { return QarDuvErrorManager::Instance()->ErrorCount("QarDuvError"); };
    // Counted after the constraint is made, so that errors from parsing its text don't mix with
    // those of the questions below.
    const int before = heard();
    EXPECT_EQ(constraint->Distance(), 0);
    EXPECT_EQ(constraint->GetConstraintType(), QarIOptConstraint::NoConstraint);
    EXPECT_FALSE(constraint->GetMagnitude());
    // Each of the three questions raises one error of its own.
    EXPECT_EQ(heard(), before + 3);
    const auto raised = QarDuvErrorManager::Instance()->ErrorList("QarDuvError");
    EXPECT_EQ(raised.back()->ToString(), "Unable to return Distance");
}
