/*
 * Ties a stored script to an event of the father. Restore subscribes to the feature's own
 * notifications and, through FollowFather, to the event on the father, whose name is read from the
 * feature; when that event arrives, EventHappened decides whether the script may run and RunScript
 * runs it. holder_ records where the event subscription sits, so it has to be given up through
 * LeaveHolder before holder_ changes. SuppressEvents takes all of these subscriptions down and
 * RestoreEvents builds them again from the current state.
 */
#include "AutoInit.h"
#include "QarCallbackManager.h"
#include "QarIBehaviourRoot.h"
#include "QarINavigateObject.h"
#include "QarIParmRestore.h"
#include "QarIRedrawEvent.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebManageUndo.h"
#include "QarInteractiveApplication.h"
#include "QarJuxVBScript.h"
#include "QarSpecLifeCycleObjectExt.h"
#include "QarSpecNotification.h"
#include "QarZebRunningText.h"
#include "QarZebScriptScreen.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"

// Runs the script of a behaviour when its event happens to its holder, which is its father. A copy does the same for
// its own father.
class QarBehaviour : public QarSpecLifeCycleObjectExt,
                     public virtual QarIParmRestore,
                     public virtual QarIZebManageUndo,
                     public virtual QarINavigateObject
{
    QAR_CLASS(QarBehaviour, QarSpecLifeCycleObjectExt, QarIParmRestore, QarIZebManageUndo, QarINavigateObject)
  public:
    void Restore() override;
    void SuppressEvents() override { Unsubscribe(); }
    void RestoreEvents() override { Restore(); }

    QarListValQarUnicodeString* GetIdentificators() override;
    QarListValQarBaseUnknown_var* GetChildren() override { return new QarListValQarBaseUnknown_var; }

    void ChangeComponentState(int from, int to) override;
    void LetGo(int closing) override;

  private:
    // Null once it is deleted.
    QarISpecObject_var Feature() const { return GetImpl(0); }
    void Unsubscribe();
    void LeaveHolder();
    void FollowFather();

    void HasNewFather(const char*, void*, QarNotification*, void*, int) { FollowFather(); }
    void IsCopied(const char*, void*, QarNotification* notification, void*, int);
    void EventHappened(const char*, void*, QarNotification* notification, void*, int);
    void RunScript(const QarBaseDispatch_var& event) const;

    QarISpecObject_var holder_; // to whose event it has subscribed
    // Set while EventHappened is at work, so that a script which causes its own event again
    // doesn't start itself a second time.
    bool isRunning_ = false;
};
QAR_EXTENSION(QarBehaviour, "Behaviour");

// Subscriptions

void QarBehaviour::Restore()
{
    // Clears what an earlier call has set up, so that Restore can be called repeatedly without the
    // script running twice for one event.
    Unsubscribe();
    const QarISpecObject_var feature = Feature();
    AddCallback(this, feature, QarSetFatherNotification::ClassName(), &QarBehaviour::HasNewFather);
    AddCallback(this, feature, QarCreationNotification::ClassName(), &QarBehaviour::IsCopied);
    FollowFather();
}

void QarBehaviour::Unsubscribe()
{
    RemoveSubscriberCallbacks(this, Feature());
    LeaveHolder();
}

void QarBehaviour::LeaveHolder()
{
    RemoveSubscriberCallbacks(this, holder_);
    holder_ = NULL_var;
}

void QarBehaviour::FollowFather()
{
    // Must come before holder_ is overwritten, since the old subscription can be found only
    // through the old father.
    LeaveHolder();
    holder_ = Feature()->GetFather();
    // The name is read just here, so a changed event takes effect at the next Restore or change of
    // father.
    const QarUnicodeString event = QarISpecAttrAccess_var(Feature())->GetString(QARZEB_SPECKEY_bhvmyEvent);
    AddCallback(this, holder_, event.CastToCharPtr(), &QarBehaviour::EventHappened);
}

void QarBehaviour::IsCopied(const char*, void*, QarNotification* notification, void*, int)
{
    // The object in the notification is the new copy. Its own Restore subscribes it to its own
    // father; this behaviour keeps its subscriptions.
    const QarIParmRestore_var copy = QarCast<QarSpecNotification>(notification)->GetObject();
    if (copy) copy->Restore();
}

void QarBehaviour::ChangeComponentState(int from, int to)
{
    constexpr int outOfMemory = 2;
    if (to == outOfMemory) Unsubscribe();
    QarSpecLifeCycleObjectExt::ChangeComponentState(from, to);
}

void QarBehaviour::LetGo(int closing)
{
    // When closing, node stays null and no redraw is asked for. Otherwise the redraw comes before
    // the base class lets the feature go.
    const QarIRedrawEvent_var node = closing ? QarISpecObject_var() : Feature();
    if (node) node->RedrawRemoval();
    QarSpecLifeCycleObjectExt::LetGo(closing);
}

// The script

void QarBehaviour::EventHappened(const char*, void*, QarNotification* notification, void*, int)
{
    // A notification that doesn't offer QarIBehaviourRoot gives no event object, and then the
    // script doesn't run.
    const QarIBehaviourRoot_var root = notification;
    const QarBaseDispatch_var event = root ? QarTake(root->GetRoot()) : NULL_var;
    const bool isStillHeld = Feature()->GetFather() == holder_; // a behaviour isn't told when it is taken out
    if (!event || !isStillHeld || isRunning_) return;
    // Set before permission is asked, so an event that arrives during the question is ignored as
    // well.
    const QarZebSetting isRunning(isRunning_, true);
    const QarZebRunningText running(*Feature(), QarZebRunningText::Event);
    // Starts as 0, so the script stays unrun unless permission is given expressly.
    unsigned char isAllowed = 0;
    IsScriptExecutionAllowed(Feature(), isAllowed);
    if (isAllowed) RunScript(event);
}

static void ShowChanges()
{
    if (QarApplication::MainApplication()) QarInteractiveApplication::UpdateDisplay();
}

// The script may delete the behaviour, so nothing of it is used after the run.
void QarBehaviour::RunScript(const QarBaseDispatch_var& event) const
{
    AutoInit::LoadTypeLibs(1);
    ShowChanges();
    const QarUnicodeString statements = QarISpecAttrAccess_var(Feature())->GetString(QARZEB_SPECKEY_bhvAction);
    const QarVar<QarJuxVBScript> script = QarMake<QarJuxVBScript>();
    script->SetScriptText(statements);
    // The stored text has to define MySub with one parameter. That parameter is named after the
    // attribute key, not after the event, and receives the event object.
    script->SetEntryPoint("MySub");
    script->SetArgumentsString(QARZEB_SPECKEY_bhvmyEvent->GetName());
    script->SetArguments({event});
    script->Run(0);
    // A failing script ends in a warning and not in an exception, so the display is still brought
    // up to date afterwards.
    if (script->LastError()) script->LastError()->ShowWarning(" of verdan rule machin");
    ShowChanges();
}

// The tree

QarListValQarUnicodeString* QarBehaviour::GetIdentificators()
{
    return new QarListValQarUnicodeString{Feature()->GetDisplayName()};
}
