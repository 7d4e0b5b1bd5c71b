/*
 * Turns the outcome of a condition into a Result parameter, a notice to the user and an entry with
 * the check manager. Evaluate runs the inherited evaluation and then remembers the outcome in
 * held_, which Report compares with a new result to tell a fresh failure from an old one. The
 * warning text and the severity are parameters of the relation, the warning being made when first
 * asked for. Membership with the manager follows the user access, so the methods that change
 * access or events end with Enlist or leave the manager.
 */
#include "QarApplicationFrame.h"
#include "QarCheckPopup.h"
#include "QarIRedrawEvent.h"
#include "QarISpecAttribute.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarJuxRecServices.h"
#include "QarMsgCatalog.h"
#include "QarZebCheckManager.h"
#include "QarZebRelationPgFeat.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"

// A check: a condition that is watched. It tells the user when its result is false, and how gravely.
class QarZebRelationCtrFeat : public QarZebRelationPgFeat, public virtual QarIZebCheck
{
    QAR_CLASS(QarZebRelationCtrFeat, QarZebRelationPgFeat, QarIZebCheck, QarIZebRelationInternal,
              QarIPublicationImpacts, QarIPublicationImpacts2)
  public:
    const QarZebRelationKind& Kind() const override
    {
        return QarZebRelationKind::Of(QarZebContext::RelationExpCtrType);
    }
    // Whether the condition holds, as far as it is known.
    QarZeb::Boolean Evaluate() override;
    QarIZebParm_var GetResultParameter() override { return OwnParameter(QARZEB_SPECKEY_result); }

    // The user's checks show the message as it is written. In others ":catalog:key" stands for a text of a catalog.
    QarUnicodeString GetWarningMessage() override;
    // At first with the comment.
    QarIZebParm_var GetWarningMessageParameter() override;
    void SetWarningMessage(const char* catalog, const char* key) override;
    void SetWarningMessage(const QarUnicodeString& text) override;
    QarIZebParm_var GetSeverityParameter() override { return OwnParameter(QARZEB_SPECKEY_sever); }
    void SetSeverity(const int& severity) override;

    void SetUserAccess(UserAccessMode mode) override;
    void Restore() override;
    void SuppressEvents() override;
    void RestoreEvents() override;

  protected:
    void TakeResult() override;
    void EndInFailure() override;

  private:
    void Report(bool holds);
    void Enlist();

    // Starts as true so that a check that fails at its first evaluation counts as news.
    bool held_ = true; // at the last evaluation
};
QAR_EXTENSION(QarZebRelationCtrFeat, "RelationExpCtr");

// Evaluation

QarZeb::Boolean QarZebRelationCtrFeat::Evaluate()
{
    const QarIZebParm_var result = GetResultParameter();
    if (!result || (IsActivated() && !QarZebRelationPgFeat::Evaluate())) return QarZeb::False;
    held_ = IsTrue(result);
    return held_;
}

void QarZebRelationCtrFeat::TakeResult()
{
    const QarZeb::Boolean holds = IsTrue(Text()->Result());
    // The value is written before the notice is asked for, so whoever reads the result from then
    // on finds the new one.
    GetResultParameter()->Valuate(holds);
    Report(holds);
    QarRedraw(Feature());
}

// Takes the old verdict away, since a true or false from an earlier run would pass for the present
// one.
void QarZebRelationCtrFeat::EndInFailure()
{
    QarZebRelationPgFeat::EndInFailure();
    if (const QarIZebParm_var result = GetResultParameter()) result->Unset();
}

// Recorded actions show each notice by itself, so one that has failed before stays silent.
void QarZebRelationCtrFeat::Report(bool holds)
{
    if (!QarZebValueServices::AreJUXMessagesEnabled() || !QarApplicationFrame::GetFrame()) return;
    // This needs held_ from the evaluation before. With true then false it is news; with false
    // then false it isn't, and a recorded action stays silent. Outside recording the popup is
    // asked for with either result.
    const bool isNews = held_ && !holds;
    if (isNews || !QarJuxRecServices::RecordContext()) QarCheckPopup::GetPopupLater(this);
}

// Message and severity

QarUnicodeString QarZebRelationCtrFeat::GetWarningMessage()
{
    const QarIZebParm_var warning = OwnParameter(QARZEB_SPECKEY_warning);
    const QarUnicodeString text = warning && warning->IsSet() ? warning->Value()->AsString() : QarUnicodeString();
    if (UserAccess() == AccessFull || text[0] != u':') return text;
    // For ":Cat:Key" the second colon is at 4, so the catalog is the 3 characters from 1 and the
    // key starts at 5. With "::Key" the colon is at 1, the catalog would be empty, and the text is
    // returned unchanged.
    const int end = text.SearchSubString(":", 1);
    const QarUnicodeString catalog = text.SubString(1, end - 1), key = text.SubString(end + 1, -1);
    const bool isReference = end > 1 && key.GetLengthInChar();
    return isReference ? QarGetNlsString(catalog.CastToCharPtr(), key.CastToCharPtr()) : text;
}

// Makes the parameter on first demand and returns the same one later. Null means that the
// container offers no parameter factory.
QarIZebParm_var QarZebRelationCtrFeat::GetWarningMessageParameter()
{
    if (const QarIZebParm_var existing = OwnParameter(QARZEB_SPECKEY_warning)) return existing;
    const QarIZebParmFactory_var factory = GetContainer();
    if (!factory) return NULL_var;
    // The attribute must exist before a value can be stored in it; a feature that has it already
    // isn't given a second one.
    if (!Feature()->HasAttribute(QARZEB_SPECKEY_warning)) Feature()->AddAttribute(QARZEB_SPECATTR_warning, TCReference);
    const QarIZebParm_var warning = factory->CreateString("warning", Comment());
    Feature()->SetSpecObject(QARZEB_SPECKEY_warning, warning);
    Append(warning);
    return warning;
}

// Stores the reference in the form that GetWarningMessage takes apart. Checks of the user ignore
// the call, as they would show ":catalog:key" literally.
void QarZebRelationCtrFeat::SetWarningMessage(const char* catalog, const char* key)
{
    if (UserAccess() != AccessFull) SetWarningMessage(":" + QarUnicodeString(catalog) + ":" + key);
}

void QarZebRelationCtrFeat::SetWarningMessage(const QarUnicodeString& text)
{
    if (const QarIZebParm_var warning = GetWarningMessageParameter()) warning->Valuate(text);
}

void QarZebRelationCtrFeat::SetSeverity(const int& severity)
{
    if (const QarIZebParm_var parameter = GetSeverityParameter()) parameter->Valuate(severity);
}

// The check manager knows the checks that belong to the user.

void QarZebRelationCtrFeat::Enlist()
{
    QarZebCheckManager* manager = QarZebCheckManager::GetCheckManager();
    if (!manager) return;
    if (UserAccess() == AccessFull)
        manager->Register(this);
    else
        manager->Leave(this);
}

void QarZebRelationCtrFeat::SetUserAccess(UserAccessMode mode)
{
    // The base sets the access first, because Enlist reads it.
    QarZebRelationPgFeat::SetUserAccess(mode);
    Enlist();
}

void QarZebRelationCtrFeat::Restore()
{
    QarZebRelationPgFeat::Restore();
    Enlist();
}

void QarZebRelationCtrFeat::SuppressEvents()
{
    // Leaves the manager before events stop; RestoreEvents goes the opposite way and enlists last.
    if (QarZebCheckManager* manager = QarZebCheckManager::GetCheckManager()) manager->Leave(this);
    QarZebRelationPgFeat::SuppressEvents();
}

void QarZebRelationCtrFeat::RestoreEvents()
{
    QarZebRelationPgFeat::RestoreEvents();
    if (IsActivated()) Tell(GetEvaluateNotification());
    Enlist();
}
