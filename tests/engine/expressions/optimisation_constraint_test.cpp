/*
 * Checks a constraint such as "width <= 10mm", which works out how far its left side is from its
 * bound and whether a precision covers the gap. The answer can be read from its result and
 * distance parameters, which keep what the last evaluation left, or asked of its own methods,
 * which catch up with changed inputs first. The fixture gives each test a fresh document with a
 * width of 10mm. The tests then change the width, update, ask, undo, redo or reopen, and compare
 * both ways of reading.
 */
#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "QarCallbackManager.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIOptConstraint.h"
#include "QarIParmPublisher.h"
#include "QarIRelationEvents.h"
#include "QarIZebCheck.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"

#include <cmath>
#include <functional>
#include <gtest/gtest.h>

namespace
{
class OptimisationConstraint : public testing::Test
{
  protected:
    // Has to be declared before width, whose initialiser already adds a parameter to it.
    KnownDocument document;
    QarIZebParm_var width = document.AddLength("width", 0.01);
};

// Reads the stored result and evaluates nothing, so after a change of width it still gives the old
// answer until an update or a question to the constraint.
bool IsSatisfied(const QarIZebCheck_var& constraint) { return ValueOf(constraint->GetResultParameter()) != 0; }
double MissedBy(const QarIOptConstraint_var& constraint) { return ValueOf(constraint->GetDistanceParameter()); }
} // namespace

TEST_F(OptimisationConstraint, IsSatisfiedWithinItsPrecision)
{
    // missedBy is the left side less the bound, sign included: 0.0105 - 0.01 gives 0.0005, which a
    // precision of 0.001 lets pass, while 0.002 is too much. "<>" fails when the gap lies within
    // the precision, as 0.01 does within 1. With a precision of 0, "<" is still satisfied on the
    // bound itself.
    const struct {
        const char* body;
        double precision, width, missedBy;
        bool isSatisfied;
    } cases[] = {
        {"width <= 10mm", 0.001, 0.0105, 0.0005, true},
        {"width <= 10mm", 0.001, 0.012, 0.002, false},
        {"width < 10mm", 0, 0.01, 0, true},
        {"width >= 10mm", 0, 0.009, -0.001, false},
        {"width > 10mm", 0, 0.02, 0, true},
        {"width == 10mm", 0.01, 0.009, -0.001, true},
        {"width == 10mm", 0, 0.009, -0.001, false},
        {"width <> 10mm", 1, 0.02, 0.01, false},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.body);
        width->Valuate(row.width);
        const QarIOptConstraint_var constraint = document.AddConstraint(row.body, row.precision);
        // The first round looks at what AddConstraint left. Its inner loop moves width to 0.5 and
        // back with an update after each, so the second round looks at values that had to be
        // worked out again.
        for (const char* when : {"made", "updated"}) {
            SCOPED_TRACE(when);
            EXPECT_EQ(IsSatisfied(constraint), row.isSatisfied);
            EXPECT_NEAR(MissedBy(constraint), row.missedBy, 1e-12);
            for (const double value : {0.5, row.width}) {
                width->Valuate(value);
                document.Get().Update();
            }
        }
        EXPECT_EQ(constraint->IsRespected(), row.isSatisfied);
        EXPECT_NEAR(constraint->GetDistance(), std::abs(row.missedBy), 1e-12);
        EXPECT_EQ(constraint->GetLHSValue(), row.width);
        EXPECT_EQ(constraint->GetBound(), 0.01);
        EXPECT_EQ(constraint->GetMagnitude(), QarParmDictionary::LengthType);
    }
}

TEST_F(OptimisationConstraint, IsEvaluatedWhenTheDocumentIsUpdatedOrTheOptimiserAsks)
{
    QarIOptConstraint_var constraint = document.AddConstraint("2*width <= 20mm", 0);
    const auto change = [&](double value) {
        width->Valuate(value);
        document.Get().CloseUndoStep();
    };
    change(0.02);
    // 2 * 0.02 is beyond the bound of 0.02, but nothing has evaluated the constraint since the
    // change.
    EXPECT_TRUE(IsSatisfied(constraint));
    document.Get().Update();
    EXPECT_FALSE(IsSatisfied(constraint));
    document.Get().CloseUndoStep();
    change(0.005);
    // This question has to come first: it evaluates and stores the result that the next line
    // reads.
    EXPECT_TRUE(constraint->IsRespected());
    EXPECT_TRUE(IsSatisfied(constraint));

    document.Get().Undo();
    EXPECT_FALSE(IsSatisfied(constraint));
    EXPECT_FALSE(constraint->IsRespected());
    change(0.004);
    constraint->IsRespected();
    document.Get().CloseUndoStep();
    change(0.003);
    EXPECT_EQ(constraint->GetLHSValue(), 0.006);
    // Width is 0.004 again, and the constraint has to find out by itself that the 0.006 it has
    // just worked out is outdated.
    document.Get().Undo();
    EXPECT_EQ(constraint->GetLHSValue(), 0.008) << "nobody hears of an undo";
    change(0.02);
    document.Get().Undo();
    EXPECT_TRUE(constraint->IsRespected());
    document.Get().Redo();
    EXPECT_FALSE(constraint->IsRespected()) << "nor of a redo";
    change(0.004);
    EXPECT_TRUE(constraint->IsRespected());

    document.SaveAndReopen();
    // Both are looked up again in the reopened document, so the checks below are about what was
    // saved.
    width = document.Find("width");
    constraint = document.Relations()[1];
    EXPECT_TRUE(IsSatisfied(constraint));
    change(0.011);
    EXPECT_FALSE(constraint->IsRespected());
    EXPECT_NEAR(MissedBy(constraint), 0.002, 1e-12);
}

TEST_F(OptimisationConstraint, CanBeAskedByWhoeverHearsOfItsEvaluation)
{
    // Static because a lambda used as a plain function pointer can't capture. That is also why
    // answers is reset and the constraint is let go at the end, before the fixture's document
    // goes.
    static QarIOptConstraint_var constraint;
    constraint = document.AddConstraint("2*width <= 10mm", 0);
    static int answers;
    answers = 0;
    const auto ask = [](const char*, void*, QarNotification*, void*, int) { answers += !constraint->IsRespected(); };
    AddCallback(nullptr, constraint, QarIRelationEvents_var(constraint)->GetEvaluateNotification(), +ask);
    const QarErrorScope errors(QarErrorScope::Forget);
    // GetDistance evaluates, the evaluation notifies, and ask puts its question in the middle of
    // it. One answer means that the question didn't set off a further notification.
    EXPECT_EQ(constraint->GetDistance(), 0.01);
    EXPECT_EQ(answers, 1);
    document.Get().Update();
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount(QarJUXError::ClassName()), 0);
    constraint = NULL_var;
}

TEST_F(OptimisationConstraint, CatchesUpWithTheNextUpdateAfterItWasInactive)
{
    const QarIOptConstraint_var constraint = document.AddConstraint("width <= 20mm", 0);
    const QarIZebRelation_var relation = constraint;
    relation->Desactivate();
    width->Valuate(0.03);
    document.Get().Update();
    EXPECT_TRUE(IsSatisfied(constraint));
    relation->Activate();
    // Width hasn't changed since Activate, so this update has to evaluate for a change made while
    // the relation was inactive.
    document.Get().Update();
    EXPECT_FALSE(IsSatisfied(constraint));
}

TEST_F(OptimisationConstraint, MissesItsBoundInTheBoundsUnit)
{
    const QarIOptConstraint_var constraint = document.AddConstraint("width <= 5mm", 0);
    const QarIZebParm_var former = constraint->GetDistanceParameter();
    EXPECT_EQ(former->Show(), "5mm");
    document.Get().CloseUndoStep();

    const QarIZebParmFactory_var factory = QarIContainer_var(document.Get().Containers().front());
    const QarIZebParm_var slope = factory->CreateAngle("slope", 1);
    slope->Valuate(QarUnicodeString("30deg"));
    QarListValQarBaseUnknown_var candidates{slope};
    const QarIZebRelationExp_var relation = constraint;
    // The new text compares angles, so the constraint needs another distance parameter in place of
    // the length: 30deg - 10deg = 20deg. The name slope is looked up among the candidates.
    ASSERT_TRUE(relation->Modify(&candidates, "slope <= 10deg", document.Get().GetLiteralsRoot(), QarZeb::True));
    relation->Activate();
    document.Get().Update();
    EXPECT_EQ(constraint->GetDistanceParameter()->Show(), "20deg");
    EXPECT_EQ(constraint->GetDistanceParameter()->UserAccess(), QarIZebParm::ParmRead);
    QarListValQarISpecObject_var own;
    QarIParmPublisher_var(relation)->GetDirectChildren(QarIZebParm::ClassName(), own);
    EXPECT_EQ(own.Size(), 3);
    EXPECT_FALSE(own.Locate(former));

    document.Get().Undo();
    EXPECT_EQ(constraint->GetDistanceParameter()->Show(), "5mm");
    EXPECT_EQ(constraint->GetDistance(), 0.005);
    document.Get().Redo();
    EXPECT_EQ(constraint->GetDistanceParameter()->Show(), "20deg");
}

TEST_F(OptimisationConstraint, IsNotSatisfiedWhenNobodyKnows)
{
    const QarIOptConstraint_var constraint = document.AddConstraint("width <= 20mm", 0);
    EXPECT_TRUE(IsSatisfied(constraint));
    // Without a width the comparison has no answer, which counts as not satisfied and leaves the
    // distance unset.
    width->Unset();
    EXPECT_FALSE(constraint->IsRespected());
    EXPECT_FALSE(IsSatisfied(constraint));
    EXPECT_FALSE(constraint->GetDistanceParameter()->IsSet());
    width->Valuate(0.01);
    EXPECT_TRUE(constraint->IsRespected());

    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebRelation_var relation = constraint;
    // Here the input is gone altogether. The evaluation fails and leaves the last result alone,
    // and the failure is counted once for Update and Evaluate together.
    relation->Suppress(width);
    document.Get().Update();
    relation->Evaluate();
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount(QarDuvEvaluationError::ClassName()), 1);
    EXPECT_TRUE(IsSatisfied(constraint)) << "as it was last";
}

TEST_F(OptimisationConstraint, IsNotRespectedOnceItsEvaluationFails)
{
    // A width of 10mm gives 1mm / 10 = 0.1mm, well within the bound; a width of zero makes it a
    // division by zero.
    const QarIOptConstraint_var constraint = document.AddConstraint("1mm/(width/1mm) <= 5mm", 0);
    const auto expect = [&](bool isRespected) {
        const QarErrorScope errors(QarErrorScope::Forget);
        EXPECT_EQ(constraint->IsRespected(), isRespected);
        EXPECT_EQ(IsSatisfied(constraint), isRespected);
        EXPECT_EQ(std::isnan(constraint->GetDistance()), !isRespected);
        EXPECT_EQ(std::isnan(constraint->GetLHSValue()), !isRespected);
        EXPECT_EQ(constraint->GetDistanceParameter()->IsSet(), isRespected);
    };
    expect(true);
    document.Get().CloseUndoStep();
    width->Valuate(0.0);
    expect(false);
    document.Get().CloseUndoStep();
    document.Get().Undo();
    expect(true);
}

// Neither does a formula that only evaluates when it is asked to.
TEST_F(OptimisationConstraint, MakesNoStepOfItsOwnWhenItIsAsked)
{
    const QarIOptConstraint_var constraint = document.AddConstraint("width <= 20mm", 0);
    const QarIZebParm_var twice = document.AddLength("twice", 0);
    const QarIZebRelation_var formula = document.AddFormula(twice, "2*width");
    formula->SetSynchronous(QarZeb::False);
    document.Get().CloseUndoStep();
    const std::function<void()> questions[] = {[&] { constraint->GetDistance(); }, [&] { formula->Evaluate(); }};
    for (const auto& ask : questions) {
        // Asking may store new results. If that made a step, the first Undo would take back the
        // results and leave width at 0.03, and a step made after the Undo would cost the Redo. The
        // last Undo returns width to 0.01 for the next question.
        width->Valuate(0.03);
        document.Get().CloseUndoStep();
        ask();
        document.Get().Undo();
        EXPECT_EQ(ValueOf(width), 0.01);
        ask();
        document.Get().CloseUndoStep();
        document.Get().Redo();
        EXPECT_EQ(ValueOf(width), 0.03);
        document.Get().Undo();
    }
}

TEST_F(OptimisationConstraint, GoesOnWithoutItsOwnParameters)
{
    // The gap of 5mm is far inside the precision of 0.1, so a false from Evaluate below can't come
    // from the bound.
    const QarIOptConstraint_var constraint = document.AddConstraint("width <= 5mm", 0.1);
    const QarIZebRelation_var relation = constraint;
    document.Get().CloseUndoStep();
    EXPECT_TRUE(relation->Evaluate());
    LifeCycleObject_var(constraint->GetDistanceParameter())->remove(0);
    EXPECT_EQ(constraint->GetDistanceParameter()->Show(), "5mm");
    LifeCycleObject_var(QarIZebCheck_var(constraint)->GetResultParameter())->remove(0);
    // Without a result parameter Evaluate reports false, while IsRespected still works out the
    // answer.
    EXPECT_FALSE(relation->Evaluate());
    width->Valuate(0.007);
    EXPECT_FALSE(relation->Evaluate());
    EXPECT_TRUE(constraint->IsRespected());
    EXPECT_EQ(constraint->GetDistanceParameter()->Show(), "2mm");
    // No step was closed after the removals, so one Undo brings back both parameters and the old
    // width.
    document.Get().Undo();
    EXPECT_TRUE(relation->Evaluate());
    document.Get().Redo();
    EXPECT_FALSE(relation->Evaluate());

    LifeCycleObject_var(relation)->remove(0);
    EXPECT_EQ(constraint->GetDistance(), 0);
    EXPECT_EQ(constraint->GetWeight(), 1);
}

TEST_F(OptimisationConstraint, HasNoSettingsBeforeItHasAText)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    // The text breaks off after the operator. The constraint is made all the same, but the
    // precision of 0.5 isn't kept.
    const QarIOptConstraint_var constraint = document.AddConstraint("width <=", 0.5);
    ASSERT_TRUE(constraint);
    EXPECT_EQ(constraint->GetPrecision(), 0);
}

TEST_F(OptimisationConstraint, KeepsTheSettingsOfTheOptimiser)
{
    QarIOptConstraint_var constraint = document.AddConstraint("width <= 5mm", 0);
    EXPECT_EQ(constraint->GetWeight(), 1);
    EXPECT_EQ(constraint->GetPriority(), 0u);
    document.Get().CloseUndoStep();
    // Width misses the bound by 0.005, just what the new precision allows. The stored result
    // changes without an update, so setting the precision has to refresh it.
    constraint->SetPrecision(0.005);
    EXPECT_TRUE(IsSatisfied(constraint));
    constraint->SetPriority(3);
    constraint->SetWeight(0.5);
    document.Get().Undo();
    EXPECT_FALSE(IsSatisfied(constraint));
    EXPECT_EQ(constraint->GetWeight(), 1);
    document.Get().Redo();
    document.SaveAndReopen();
    constraint = document.Relations()[1];
    EXPECT_EQ(constraint->GetPrecision(), 0.005);
    EXPECT_EQ(constraint->GetPriority(), 3u);
    EXPECT_EQ(constraint->GetWeight(), 0.5);
    EXPECT_TRUE(IsSatisfied(constraint));
    constraint->SetPrecision(0.001);
    EXPECT_FALSE(IsSatisfied(constraint));
}
