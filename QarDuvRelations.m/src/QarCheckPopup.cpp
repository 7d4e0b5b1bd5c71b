#include "QarCheckPopup.h"

#include "QarApplicationFrame.h"
#include "QarIParmValuator.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarJuxRecServices.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"

namespace
{
QarIZebParm_var SeverityOf(const QarISpecAttrAccess_var& check)
{
    return check ? check->GetSpecObject(QARZEB_SPECKEY_sever) : QarISpecObject_var();
}

// What wrote the message. Of a check's messages from one source only the last is shown.
QarUnicodeString SourceOf(const QarIZebCheck_var& check, const QarUnicodeString& message)
{
    const QarIZebParm_var parameter = check->GetWarningMessageParameter();
    const QarIZebNaming_var relation = parameter ? parameter->Relation() : QarIParmValuator_var();
    return relation ? relation->Name() : message;
}

bool Holds(const QarIZebCheck_var& check)
{
    const QarIZebParm_var result = check->GetResultParameter();
    const QarIZebInst_var value = result ? result->Value() : QarIZebInst_var();
    return value && value->AsBoolean();
}
} // namespace

void QarCheckPopup::GetPopup(const QarIZebRelationExp_var& relation)
{
    const QarIZebParm_var severity = SeverityOf(relation);
    if (!severity || severity->Show() == "Silent") return;
    const bool isWarning = severity->Show() == "Warning";
    const QarIZebCheck_var check = relation;
    const QarUnicodeString message = check->GetWarningMessage();

    if (!QarJuxRecServices::RecordContext()) {
        QarZebValueServices::AddDelayedMessage(NULL_var, "", message, relation->Name(), isWarning ? "W" : "I", 1,
                                               SourceOf(check, message),
                                               reinterpret_cast<std::int64_t>(relation->Identity()), Holds(check));
        return;
    }
    const QarApplicationFrame* frame = QarApplicationFrame::GetFrame();
    QarDialog* window = frame ? frame->GetMainWindow() : nullptr;
    if (!window) return;
    auto* popup = new QarCheckPopup(window, "Check failed", isWarning ? Warning : Information);
    for (QarNotification* button : {popup->GetOKNotification(), popup->GetCancelNotification()})
        popup->AddAnalyseNotificationCB(popup, button, static_cast<QarCommandMethod>(&QarCheckPopup::ApplyOK), nullptr);
    popup->SetTitle(relation->Name());
    popup->SetText(message);
    popup->SetVisibility(2);
}
