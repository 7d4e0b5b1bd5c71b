#include "QarMediatorModifyNotification.h"
#include "QarSolveNotification.h"
#include "QarSolvedNotification.h"

#include <gtest/gtest.h>

TEST(SolverNotification, OfAChangeHoldsTheParameterButNotWhoAskedForIt)
{
    const QarBaseUnknown_var agent = QarMake<QarBaseUnknown>(), parameter = QarMake<QarBaseUnknown>();
    QarMediatorModifyNotification change;
    EXPECT_FALSE(change.GetAgentName());
    EXPECT_FALSE(change.GetParam());
    change.SetAgentName(agent);
    change.SetParam(parameter);
    change.SetSolverName("Gradient");
    EXPECT_FALSE(agent->IsShared());
    EXPECT_TRUE(parameter->IsShared());

    const QarMediatorModifyNotification copy = change;
    change.SetParam(NULL_var);
    QarUnicodeString solver;
    copy.GetSolverName(solver);
    EXPECT_EQ(solver, "Gradient");
    EXPECT_TRUE(agent == copy.GetAgentName());
    EXPECT_TRUE(parameter == copy.GetParam());
}

TEST(SolverNotification, OfTheEndHoldsWhoAskedForIt)
{
    const QarBaseUnknown_var agent = QarMake<QarBaseUnknown>();
    QarSolvedNotification end;
    end.SetAgentName(&agent);
    end.SetAgentName(nullptr);
    end.GetAgentName(nullptr);
    EXPECT_TRUE(agent->IsShared());
    QarBaseUnknown_var told;
    end.GetAgentName(&told);
    EXPECT_TRUE(told == agent);
    EXPECT_EQ(QarSolveNotification().IsAKindOf("QarNotification"), 1);
}
