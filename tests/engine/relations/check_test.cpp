#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIRelationEvents.h"
#include "QarIZebCheck.h"
#include "QarZebCheckManager.h"

#include <gtest/gtest.h>

namespace
{
class Check : public testing::Test
{
  protected:
    bool Holds() const { return ValueOf(check->GetResultParameter()) != 0; }
    // After a change of the width, which the user can take back.
    bool HoldsFor(double value)
    {
        width->Valuate(value);
        document.Get().CloseUndoStep();
        return Holds();
    }
    std::vector<int> Listed()
    {
        const QarRawCollint statuses = QarZebCheckManager::GetCheckManager()->GetListOfStatus(&document.Get());
        return {statuses.begin(), statuses.end()};
    }

    KnownDocument document;
    QarIZebParm_var width = document.AddLength("width", 0.001);
    QarIZebCheck_var check = document.AddCheck("width < 5mm");
};

using Statuses = std::vector<int>;

class Listener : public QarEventSubscriber
{
  public:
    explicit Listener(const QarIRelationEvents_var& relation)
    {
        AddCallback(relation, relation->GetEvaluateNotification(), &Listener::Hear);
    }

    int heard = 0;

  private:
    void Hear(const char*, void*, QarNotification*, void*, int) { ++heard; }
};
} // namespace

TEST_F(Check, FollowsItsInputs)
{
    document.Get().CloseUndoStep();
    EXPECT_TRUE(Holds());
    EXPECT_FALSE(HoldsFor(0.006));
    EXPECT_TRUE(HoldsFor(0.002));

    document.Get().Undo();
    EXPECT_FALSE(Holds());
    EXPECT_EQ(Listed(), Statuses{1});
    EXPECT_TRUE(HoldsFor(0.003));
    document.Get().Undo();
    document.Get().Redo();
    EXPECT_TRUE(Holds());
    EXPECT_FALSE(HoldsFor(0.006));

    document.SaveAndReopen();
    width = document.Find("width");
    check = document.Relations()[1];
    EXPECT_FALSE(Holds());
    EXPECT_EQ(Listed(), Statuses{1});
    EXPECT_TRUE(HoldsFor(0.004));
    EXPECT_EQ(Listed(), Statuses{0});
    EXPECT_EQ(QarIZebRelation_var(check)->Show(), "Check.1");
}

TEST_F(Check, TellsWhoeverShowsItsResult)
{
    document.Get().CloseUndoStep();
    const Listener view(check);
    HoldsFor(0.006);
    EXPECT_EQ(view.heard, 1);
    document.Get().Undo();
    EXPECT_EQ(view.heard, 2);
}

TEST_F(Check, IsListedWhileItIsThereAndBelongsToTheUser)
{
    width->Valuate(0.006);
    document.Get().CloseUndoStep();
    const QarIZebRelation_var relation = check;
    EXPECT_EQ(Listed(), Statuses{1});
    relation->SetUserAccess(QarIZebNaming::AccessRead);
    EXPECT_EQ(Listed(), Statuses{});
    relation->SetUserAccess(QarIZebNaming::AccessFull);
    EXPECT_EQ(Listed(), Statuses{1});
    document.Get().CloseUndoStep();

    LifeCycleObject_var(check)->remove(0);
    EXPECT_EQ(Listed(), Statuses{});
    document.Get().Undo();
    EXPECT_EQ(Listed(), Statuses{1});
    while (document.Get().Undo()) {
    }
    EXPECT_EQ(Listed(), Statuses{});
    document.Get().Redo();
    EXPECT_EQ(Listed(), Statuses{1});
}

TEST_F(Check, MayTakeItsMessageFromACatalog)
{
    const struct {
        const char *text, *shown;
    } cases[] = {
        {"too long", "too long"},
        {":QarPellamSearchNLS:ZebCheck.Warning", "Message"},
        {":QarPellamSearchNLS", ":QarPellamSearchNLS"},
        {":QarPellamSearchNLS:", ":QarPellamSearchNLS:"},
        {"::ZebCheck.Warning", "::ZebCheck.Warning"},
        {":", ":"},
        {"", ""},
    };
    EXPECT_EQ(check->GetWarningMessage(), "");
    for (const auto& [text, shown] : cases) {
        QarIZebRelation_var(check)->SetUserAccess(QarIZebNaming::AccessRead);
        check->SetWarningMessage(text);
        EXPECT_EQ(check->GetWarningMessage(), shown);
        QarIZebRelation_var(check)->SetUserAccess(QarIZebNaming::AccessFull);
        EXPECT_EQ(check->GetWarningMessage(), text) << "users write what they mean";
    }
    check->SetWarningMessage("QarPellamSearchNLS", "ZebCheck.Warning");
    EXPECT_EQ(check->GetWarningMessage(), "");
    QarIZebRelation_var(check)->SetUserAccess(QarIZebNaming::AccessRead);
    check->SetWarningMessage("QarPellamSearchNLS", "ZebCheck.Warning");
    EXPECT_EQ(check->GetWarningMessage(), "Message");
}

TEST_F(Check, KeepsItsResultButTellsWhenItCantBeEvaluated)
{
    EXPECT_FALSE(HoldsFor(0.006));
    const QarErrorScope errors(QarErrorScope::Forget);
    QarIZebRelation_var(check)->Suppress(width);
    const auto heard = QarDuvErrorManager::Instance()->ErrorList(QarDuvEvaluationError::ClassName());
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard.front()->GetSummary(), "The check \"Check.1\" could not be evaluated.");
    EXPECT_FALSE(Holds());
}

TEST_F(Check, GoesOnWithoutItsOwnParameters)
{
    check->SetWarningMessage("too long");
    document.Get().CloseUndoStep();
    const QarIZebRelation_var relation = check;
    for (const auto& own : {check->GetSeverityParameter(), check->GetWarningMessageParameter(),
                            check->GetResultParameter(), relation->ActivityFacet()}) {
        LifeCycleObject_var(own)->remove(0);
        document.Get().CloseUndoStep();
        HoldsFor(0.006);
        HoldsFor(0.001);
        check->SetSeverity(2);
        relation->SetNotUpdated(NULL_var);
        relation->Evaluate();
    }
    EXPECT_FALSE(relation->Evaluate());
    EXPECT_FALSE(check->GetResultParameter());
    EXPECT_EQ(check->GetWarningMessage(), "");
    while (document.Get().Undo()) {
    }
    while (document.Get().Redo()) {
    }
    while (document.Get().Undo()) {
    }
}

TEST_F(Check, IsInactiveWithoutActivityUntilItIsActivatedAgain)
{
    for (const bool isRedone : {false, true}) {
        SCOPED_TRACE(isRedone);
        check = document.AddCheck("width < 5mm");
        const QarIZebRelation_var relation = check;
        document.Get().CloseUndoStep();
        LifeCycleObject_var(relation->ActivityFacet())->remove(0);
        if (isRedone) {
            document.Get().Undo();
            EXPECT_TRUE(relation->IsActivated());
            document.Get().Redo();
        }
        EXPECT_FALSE(relation->IsActivated());
        EXPECT_TRUE(HoldsFor(0.006));
        relation->Activate();
        EXPECT_FALSE(Holds());
        EXPECT_TRUE(HoldsFor(0.001));
    }
}
