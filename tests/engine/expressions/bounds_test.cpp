/*
 * Reads and writes the bounds and tolerances of parameters through one service for each. The first
 * flag picks the lower or upper side, the second tells reading from writing. Values go in and out
 * in metres and radians, while the parameter keeps millimetres and degrees. Writing a bound may
 * also move the value and leave a message in the name of the relation that did it.
 */
#include "ExpressionTree.h"
#include "QarIParmManipulator.h"
#include "QarIParmTolerance.h"
#include "QarZebBasicAdapter.h"
#include "QarZebExprServices.h"
#include "QarZebValueServices.h"
#include "TestRelation.h"

#include <gtest/gtest.h>

using namespace Tree;
using Services = QarZebExprServices;

namespace
{
QarIZebParm_var Real(double value) { return Values().CreateReal("", value); }

// Adds nothing to its base; it merely stands for a relation that computes the width.
class Formula : public QarZebBasicAdapter
{
    QAR_CLASS(Formula, QarZebBasicAdapter, QarIParmValuator)
};

class Bounds : public testing::Test
{
  protected:
    // The service puts its answer into the parameter passed as the bound, so a fresh one is made
    // for each reading.
    double Read(bool inferior) const
    {
        const QarIZebParm_var bound = Real(0);
        Services::ReadOrValuateRange(QarZeb::Boolean(inferior), QarZeb::True, width, bound, NULL_var);
        return bound->Value()->AsReal();
    }
    HRESULT Write(bool inferior, double bound) const
    {
        return Services::ReadOrValuateRange(QarZeb::Boolean(inferior), QarZeb::False, width, Real(bound), relation);
    }

    const QarIZebParm_var width = Values().CreateLength("Width", 0.008);
    const QarIZebRelation_var relation = QarMake<TestRelation>("Rule.1");
};
} // namespace

TEST_F(Bounds, AreKeptInMillimetres)
{
    EXPECT_EQ(Read(true), -1e12);
    EXPECT_EQ(Write(true, 0.005), S_OK);
    double low, high;
    int hasLow, hasHigh;
    width->CreateManipulator()->GetRange(low, hasLow, high, hasHigh);
    // Written as 0.005 metres, kept as 5 millimetres.
    EXPECT_EQ(low, 5);
    EXPECT_EQ(Read(true), 0.005);
    // A side without a bound reads as -1e12, even the upper one.
    EXPECT_EQ(Read(false), -1e12);
    EXPECT_EQ(width->Show(), "8mm");
    EXPECT_EQ(Services::ReadOrValuateRange(QarZeb::True, QarZeb::True, width, NULL_var, NULL_var), E_FAIL);
}

TEST_F(Bounds, EndWhenWhatIsReadWithoutOneIsWritten)
{
    const double none = Read(true);
    for (const bool inferior : {true, false}) {
        Write(inferior, 0.008);
        // Writing back the number that stands for no bound removes the bound.
        EXPECT_EQ(Write(inferior, none), S_OK);
        EXPECT_EQ(Read(inferior), none);
        // 1mm lies below the former lower bound of 8mm, and 100mm above the former upper one, so
        // either is accepted only if that bound has gone.
        width->Valuate(inferior ? 0.001 : 0.1);
    }
    EXPECT_EQ(width->Show(), "100mm");
}

TEST_F(Bounds, MoveTheValueInside)
{
    Write(true, 0.01);
    // 8mm lies below the new lower bound of 10mm and is raised to it.
    EXPECT_EQ(width->Show(), "10mm");
    const auto messages = QarZebValueServices::DelayedMessages();
    ASSERT_EQ(messages.size(), 1);
    EXPECT_EQ(messages[0].objectName, "Rule.1");
    EXPECT_GE(messages[0].text.SearchSubString("Width"), 0);
    Write(false, 0.01);
    // The value already equals the upper bound, so nothing moves and the count stays at 1.
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), 1);
}

TEST_F(Bounds, LeaveWhatARelationComputes)
{
    const QarIParmValuator_var formula = QarMake<Formula>();
    const std::size_t messages = QarZebValueServices::DelayedMessages().size();
    width->SetRelation(formula, QarZeb::True);
    EXPECT_EQ(Write(false, 0.005), S_OK);
    // The bound of 5mm is kept although the computed 8mm exceeds it. The value belongs to the
    // formula, so it isn't moved and no message is left.
    EXPECT_EQ(Read(false), 0.005);
    EXPECT_EQ(width->Show(), "8mm");
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), messages);
}

TEST_F(Bounds, TolerancesOfAnglesAreInDegrees)
{
    const QarIZebParm_var angle = Values().CreateAngle("", 1), tolerance = Real(0);
    Services::ReadOrValuateTolerance(QarZeb::True, QarZeb::False, angle, Real(0.01745329251993889), NULL_var);
    // 0.01745 radians are one degree, the unit in which the tolerance is kept.
    EXPECT_DOUBLE_EQ(QarIParmTolerance_var(angle)->GetMinimumTolerance(), 1);
    Services::ReadOrValuateTolerance(QarZeb::True, QarZeb::True, angle, tolerance, NULL_var);
    EXPECT_DOUBLE_EQ(tolerance->Value()->AsReal(), 0.01745329251993889);
}
