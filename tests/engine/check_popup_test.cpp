/*
 * Checks what QarCheckPopup::GetPopup does with a check, depending on its severity. Outside the
 * Capture and Replay states of QarRecord the popup becomes a delayed message, while in them a
 * notice opens at once under the main window. ShownBoxes stands in for the user and notes what is
 * shown as kind|title|text, so it must exist before a box appears. MakeCheck supplies the check,
 * and DrivingRelation gives the message text of a check a second source.
 */
#include "QarApplicationFrame.h"
#include "QarCheckPopup.h"
#include "QarIParmValuator.h"
#include "QarISpecAttribute.h"
#include "QarRecord.h"
#include "QarUserHandler.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"
#include "TestCheck.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

namespace
{
class ShownBoxes : public QarUserHandler
{
  public:
    ShownBoxes() { QarUserHandler::Set(this); }
    ~ShownBoxes() override { QarUserHandler::Set(nullptr); }

    int Show(const QarShown& box) override
    {
        // Boxes are joined without a separator, so two in a row read as "...too longWarning|...".
        text += box.kind + "|" + box.title + "|" + box.text;
        return Yes;
    }

    QarUnicodeString text;
};

QarISpecObject_var MakeCheck(const char* severity)
{
    const QarISpecObject_var check = MakeStored("TestCheck", nullptr, "");
    // A null severity leaves the check without the attribute, which is another case than the
    // severity "Silent".
    if (!severity) return check;
    check->AddAttribute(QARZEB_SPECATTR_sever, TCReference);
    const QarIZebParm_var parameter = QarIZebParmFactory_var(TestContainer())->CreateString("severity", severity);
    QarISpecAttrAccess_var(check)->SetSpecObject(QARZEB_SPECKEY_sever, parameter);
    return check;
}

class DrivingRelation : public TestRelation, public virtual QarIParmValuator
{
    QAR_CLASS(DrivingRelation, TestRelation, QarIParmValuator)
  public:
    DrivingRelation() : TestRelation("Formula.1") {}
    QarUnicodeString Show() const override { return Name(); }
    HRESULT AllowLinkRemoval(const QarIZebParm_var&) override { return E_FAIL; }
    HRESULT RemoveLink(const QarIZebParm_var&) override { return E_FAIL; }
};
} // namespace

TEST(CheckPopup, IsAsLoudAsTheSeverity)
{
    const auto desktop = QarMake<QarDialog>(nullptr, "Desktop", 0), window = QarMake<QarDialog>(desktop, "Main", 0);
    QarApplicationFrame frame;
    frame.SetMainWindow(window);
    const struct {
        const char *severity, *delayed, *shown;
    } cases[] = {
        {nullptr, "", ""},
        {"Silent", "", ""},
        {"Warning", "W", "Warning|Check.1|too long"},
        {"Information", "I", "Information|Check.1|too long"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.severity ? test.severity : "none");
        const QarISpecObject_var check = MakeCheck(test.severity);
        ShownBoxes user;
        QarRecord record;
        QarCheckPopup::GetPopup(check);
        const std::vector<QarDelayedMessage> waiting = QarZebValueServices::DelayedMessages();
        EXPECT_EQ(waiting.empty() ? QarUnicodeString() : waiting.front().kind, test.delayed);
        // At this point the message waits in the queue, and no box has been shown yet.
        EXPECT_EQ(user.text, "");
        // The result turns false after the message was queued. What counts is the result at the
        // time of GetPopup, so nothing is shown even now.
        TestCheck::Of(check).result->Valuate(QarZeb::False);
        QarZebValueServices::ShowDelayedMessages();
        EXPECT_EQ(user.text, "") << "it held when the message came";

        for (const QarRecord::State state : {QarRecord::Capture, QarRecord::Replay}) {
            record.SetState(state);
            user.text = "";
            QarCheckPopup::GetPopup(check);
            EXPECT_EQ(user.text, test.shown);
            EXPECT_TRUE(QarZebValueServices::DelayedMessages().empty());
            QarDialog* popup = window->GetChild(1);
            ASSERT_EQ(popup != nullptr, *test.shown != 0);
            if (!popup) continue;
            // The notice has to close with OK as well as with Cancel, or the next pass would find
            // the old one as child 1.
            popup->SendNotification(state == QarRecord::Capture ? popup->GetOKNotification()
                                                                : popup->GetCancelNotification());
            EXPECT_EQ(window->GetChildCount(), 0);
        }
    }
}

TEST(CheckPopup, SendsOneDelayedMessageForEachSourceOfItsText)
{
    const QarISpecObject_var feature = MakeCheck("Warning");
    TestCheck& check = TestCheck::Of(feature);
    check.result->Valuate(QarZeb::False);
    QarCheckPopup::GetPopup(feature);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().front().key, "too long");

    const auto relation = QarMake<DrivingRelation>();
    check.message->SetRelation(relation, QarZeb::True);
    // The message from the plain text is still queued. The first pass adds one for the relation
    // and the second adds none, which makes two.
    for (int i = 0; i < 2; ++i) QarCheckPopup::GetPopup(feature);
    ASSERT_EQ(QarZebValueServices::DelayedMessages().size(), 2u);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().back().key, "Formula.1");
    ShownBoxes user;
    QarZebValueServices::ShowDelayedMessages();
    // The two messages differ in their key but show the same text.
    EXPECT_EQ(user.text, "Warning|Check.1|too longWarning|Check.1|too long");
}

TEST(CheckPopup, OpensNoNoticeWithoutWindow)
{
    // No QarApplicationFrame gets a main window here, so the notice has no parent to open in.
    QarRecord record;
    record.SetState(QarRecord::Replay);
    ShownBoxes user;
    QarCheckPopup::GetPopup(MakeCheck("Warning"));
    EXPECT_EQ(user.text, "");
}
