/*
 * Tests what the user gets to see when a check fails. A new width makes the check evaluate and
 * perhaps queue a message, ShowDelayedMessages brings it out, and user.text collects it as
 * severity, name of the check and message. Evaluation queues messages only while an application
 * frame exists, but GetPopup can also be called directly. While a record captures or replays, the
 * main window gets a dialog as well.
 */
#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "QarApplicationFrame.h"
#include "QarCheckPopup.h"
#include "QarIZebCheck.h"
#include "QarRecord.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"

#include <gtest/gtest.h>

namespace
{
// A check that fails when the width is above 5 mm.
class CheckPopup : public testing::Test
{
  protected:
    CheckPopup()
    {
        check->SetWarningMessage("too long");
        QarZebValueServices::ShowDelayedMessages(); // of other tests
        user.text = "";
    }

    // Null removes the parameter; a check without severity must stay as quiet as a silent one.
    void SetSeverity(const char* severity)
    {
        const QarIZebParm_var parameter = check->GetSeverityParameter();
        if (severity)
            parameter->Valuate(QarUnicodeString(severity));
        else
            LifeCycleObject_var(parameter)->remove(0);
    }

    KnownDocument document;
    const QarIZebParm_var width = document.AddLength("width", 0.001);
    const QarIZebCheck_var check = document.AddCheck("width < 5mm");
    ShownBoxes user;
};
} // namespace

TEST_F(CheckPopup, IsAsLoudAsTheSeverity)
{
    const auto desktop = QarMake<QarDialog>(nullptr, "Desktop", 0), window = QarMake<QarDialog>(desktop, "Main", 0);
    QarApplicationFrame frame;
    frame.SetMainWindow(window);
    const struct {
        const char *severity, *shown;
    } cases[] = {
        {"Silent", ""},
        {"Warning", "Warning|Check.1|too long"},
        {"Information", "Information|Check.1|too long"},
        {nullptr, ""},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.severity ? test.severity : "none");
        SetSeverity(test.severity);
        // Empties the text first, so the result holds only what this one value sets off.
        const auto shownFor = [&](double value) {
            user.text = "";
            width->Valuate(value);
            QarZebValueServices::ShowDelayedMessages();
            return user.text;
        };
        EXPECT_EQ(shownFor(0.006), test.shown);
        EXPECT_EQ(shownFor(0.007), test.shown) << "at each evaluation";
        EXPECT_EQ(shownFor(0.001), "");

        // Without a record, 6 mm and 7 mm both show the message. With one, only the change from
        // holding to failing does: 6 mm shows it, 7 mm doesn't, and 1 mm lets the next state start
        // from a check that holds.
        QarRecord record;
        for (const QarRecord::State state : {QarRecord::Capture, QarRecord::Replay}) {
            record.SetState(state);
            EXPECT_EQ(shownFor(0.006), test.shown);
            QarDialog* popup = window->GetChild(1);
            ASSERT_EQ(popup != nullptr, *test.shown != 0);
            // OK closes the dialog in the capture, Cancel in the replay; after either, no child
            // may be left in the window.
            if (popup)
                popup->SendNotification(state == QarRecord::Capture ? popup->GetOKNotification()
                                                                    : popup->GetCancelNotification());
            EXPECT_EQ(shownFor(0.007), "") << "only when it begins to fail";
            EXPECT_EQ(shownFor(0.001), "");
            EXPECT_EQ(window->GetChildCount(), 0);
        }
    }
}

TEST_F(CheckPopup, SendsOneDelayedMessageForEachSourceOfItsText)
{
    SetSeverity("Warning");
    width->Valuate(0.006);
    EXPECT_TRUE(QarZebValueServices::DelayedMessages().empty()) << "without frame nobody looks";
    QarCheckPopup::GetPopup(check);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().front().key, "too long");

    document.AddFormula(check->GetWarningMessageParameter(), "\"too long\"");
    // A message has its text as key, or the name of the formula that computes the text. Both calls
    // here have the key "Formula.1" and give one message, next to the earlier one with the key
    // "too long". Equal texts with different keys are thus shown twice.
    for (int i = 0; i < 2; ++i) QarCheckPopup::GetPopup(check);
    ASSERT_EQ(QarZebValueServices::DelayedMessages().size(), 2u);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().back().key, "Formula.1");
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.text, "Warning|Check.1|too longWarning|Check.1|too long");
}

TEST_F(CheckPopup, ShowsWhatFormulasComputeFromTheSameValue)
{
    const QarApplicationFrame frame;
    document.AddFormula(check->GetWarningMessageParameter(), "\"too long: \" + ToString(width)");
    document.AddRule("`Check.1\\Severity` = \"Silent\" if width > 7mm { `Check.1\\Severity` = \"Warning\" }",
                     {check->GetSeverityParameter()});
    // 6 mm breaks the check too, but the rule leaves it silent. 8 mm must show the new text and
    // the new severity together, and going back to 6 mm must silence it again.
    for (const auto& [value, shown] : {std::pair(0.006, ""), {0.008, "Warning|Check.1|too long: 8mm"}, {0.006, ""}}) {
        user.text = "";
        width->Valuate(value);
        QarZebValueServices::ShowDelayedMessages();
        EXPECT_EQ(user.text, shown);
    }
}

TEST_F(CheckPopup, OpensNoNoticeWithoutWindow)
{
    QarRecord record;
    record.SetState(QarRecord::Replay);
    SetSeverity("Warning");
    QarCheckPopup::GetPopup(check);
    EXPECT_EQ(user.text, "");
}

TEST_F(CheckPopup, ShowsTheCommentOfACheckWithoutMessage)
{
    const QarApplicationFrame frame;
    const QarIZebRelation_var other = document.AddCheck("width < 6mm");
    other->SetComment("Too long for the box");
    QarIZebCheck_var(other)->GetSeverityParameter()->Valuate(QarUnicodeString("Warning"));
    // Keeps the comment and the severity out of the step that Undo takes back. Only the width
    // returns to 1 mm, so 7 mm breaks the check anew in the second round.
    document.Get().CloseUndoStep();
    for (const char* whenShown : {"first", "after an undo"}) {
        user.text = "";
        width->Valuate(0.007);
        QarZebValueServices::ShowDelayedMessages();
        EXPECT_EQ(user.text, "Warning|Check.2|Too long for the box") << whenShown;
        document.Get().Undo();
    }
}
