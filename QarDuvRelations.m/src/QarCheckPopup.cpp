/*
 * Shows the message of a check according to its severity. GetPopup does so at once, either as a
 * delayed message or as a dialog; GetPopupLater only queues the check, and GetWaitingPopups later
 * passes the queue to GetPopup.
 */
#include "QarCheckPopup.h"

#include "QarApplicationFrame.h"
#include "QarFollowing.h"
#include "QarIParmValuator.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarJuxRecServices.h"
#include "QarZebValueServices.h"

#include <utility>

namespace
{
// What wrote the message. Of a check's messages from one source only the last is shown.
QarUnicodeString SourceOf(const QarIZebParm_var& parameter, const QarUnicodeString& message)
{
    // Without a relation behind the text, the message serves as its own source, so different
    // messages stay apart.
    const QarIZebNaming_var relation = parameter ? parameter->Relation() : QarIParmValuator_var();
    return relation ? relation->Name() : message;
}

// A check without a result parameter or value counts as not holding.
bool Holds(const QarIZebCheck_var& check)
{
    const QarIZebParm_var result = check->GetResultParameter();
    const QarIZebInst_var value = result ? result->Value() : QarIZebInst_var();
    return value && value->AsBoolean();
}

QarListValQarBaseUnknown_var& Waiting()
{
    // Never deleted, so the list stays usable while static objects are destroyed at exit.
    static auto& waiting = *new QarListValQarBaseUnknown_var;
    return waiting;
}
} // namespace

void QarCheckPopup::GetPopupLater(const QarIZebRelationExp_var& check) { Waiting().Append(check); }

void QarCheckPopup::GetWaitingPopups()
{
    if (!Waiting().Size()) return;
    const QarFollowing following(QarFollowing::Relations); // a check may get its text now
    // The list is emptied before the first popup. A check queued meanwhile waits for the next call
    // and can't disturb this loop.
    for (const QarIZebRelationExp_var check : std::exchange(Waiting(), {}))
        if (check && !check->IsNull()) GetPopup(check);
}

void QarCheckPopup::GetPopup(const QarIZebRelationExp_var& relation)
{
    // Null for a relation that isn't a check, which then ends at the test of the severity.
    const QarIZebCheck_var check = relation;
    const QarIZebParm_var severity = check ? check->GetSeverityParameter() : QarIZebParm_var();
    if (!severity || severity->Show() == "Silent") return;
    const bool isWarning = severity->Show() == "Warning";
    const QarIZebParm_var text = check->GetWarningMessageParameter(); // which may be new, and then has the comment
    const QarUnicodeString message = check->GetWarningMessage();

    if (!QarJuxRecServices::RecordContext()) {
        QarZebValueServices::AddDelayedMessage(NULL_var, "", message, relation->Name(), isWarning ? "W" : "I", 1,
                                               SourceOf(text, message), relation, Holds(check));
        return;
    }
    QarDialog* window = QarApplicationFrame::MainWindow();
    if (!window) return;
    auto* popup = new QarCheckPopup(window, "Check failed", isWarning ? Warning : Information);
    // Both buttons lead to ApplyOK, so cancelling has the same effect as confirming.
    for (QarNotification* button : {popup->GetOKNotification(), popup->GetCancelNotification()})
        popup->AddAnalyseNotificationCB(popup, button, static_cast<QarCommandMethod>(&QarCheckPopup::ApplyOK), nullptr);
    popup->SetTitle(relation->Name());
    popup->SetText(message);
    popup->SetVisibility(2);
}
