/*
 * Checks what the relation factory makes from the test container: parameters whose kind follows
 * the value they are given, and sets that start without father or children. A last test ends and
 * restarts the engine and watches its count of starts.
 */
#include "QarIParmPublisher.h"
#include "QarIZebNaming.h"
#include "QarIZebParm.h"
#include "QarIZebRelationFactory.h"
#include "QarZebInst.h"
#include "QarZebRelationFeatureFactory.h"
#include "TestDocument.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

namespace
{
QarIZebRelationFactory_var Factory() { return TestContainer(); }
} // namespace

TEST(RelationFactory, MakesAParameterForAValue)
{
    const auto parameter = [](const QarIZebInst_var& value) {
        return Factory()->CreateParameter("made", value, QarZeb::False);
    };
    const QarIZebParm_var real = parameter(QarMake<QarZebInst>(2.5));
    // The parameter has to be a feature as well, so this cast must give a handle.
    ASSERT_TRUE(QarISpecObject_var(real));
    EXPECT_EQ(real->Name(), "made");
    EXPECT_EQ(real->Value()->AsReal(), 2.5);

    const QarISpecObject_var shape = MakeFeature("TestShape", "Shape");
    const QarIZebParm_var pointer = parameter(QarMake<QarZebInst>(shape));
    ASSERT_TRUE(QarISpecObject_var(pointer));
    EXPECT_EQ(pointer->Value()->AsObject(), shape);

    // A null value has no kind to make a parameter of, so the result is null.
    EXPECT_FALSE(parameter(NULL_var));
}

TEST(RelationFactory, MakesEmptySetsThatLieNowhereYet)
{
    const struct {
        QarISpecObject_var set;
        const char *lateType, *name;
    } cases[] = {
        {Factory()->CreateParameterSet("sizes"), "ParameterSet", "sizes"},
        {Factory()->CreateRelationSet(""), "RelationSet", ""},
        {Factory()->CreateOptimizationSet(), "OptOptimizationSet", ""},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.lateType);
        ASSERT_TRUE(row.set);
        EXPECT_EQ(row.set->GetType(), row.lateType);
        EXPECT_EQ(row.set->GetName(), row.name);
        EXPECT_FALSE(row.set->GetFather());
        QarListValQarISpecObject_var children;
        QarIParmPublisher_var(row.set)->GetDirectChildren(nullptr, children);
        EXPECT_EQ(children.Size(), 0);
    }
}

TEST(RelationFactory, StartsAndEndsTheEngine)
{
    // Ending before starting again leaves the count at 1, with the engine running for tests that
    // follow in the same process.
    Factory()->End();
    EXPECT_EQ(QarZebRelationFeatureFactory::nbinit_, 0);
    Factory()->Init();
    EXPECT_EQ(QarZebRelationFeatureFactory::nbinit_, 1);
}
