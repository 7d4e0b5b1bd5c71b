/*
 * Makes, starts and destroys an evaluation context within the measured stretch, with two list
 * handles that were given nothing, and expects no allocation and no reported change.
 */
#include "Allocations.h"
#include "QarZebEvalContextImpl.h"
#include "TestRelation.h"

#include <gtest/gtest.h>

// Every evaluation of a relation makes one.
TEST(RelationContextAllocation, ContextsThatKeepNothingAllocateNothing)
{
    const QarIZebRelation_var relation = QarMake<TestRelation>("Rule");
    QarListValQarBaseUnknown_var previous, kept;
    const long before = Allocations();
    {
        const QarZebEvalContextImpl context(relation, QarZebEvalContext::SourceExpression);
        context.Start(previous, kept);
        EXPECT_TRUE(context.NoChange());
    }
    EXPECT_EQ(Allocations(), before);
}
