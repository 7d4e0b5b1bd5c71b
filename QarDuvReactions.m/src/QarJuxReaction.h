#pragma once

#include "QarIInstance.h"
#include "QarIJuxActivable.h"
#include "QarIJuxReaction.h"
#include "QarIParmRestore.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecEvents.h"
#include "QarISpecFollower.h"
#include "QarIZebManageUndo.h"
#include "QarJuxSpecificListener.h"
#include "QarZebDescendants.h"

#include <vector>

// When something happens to the objects that it watches, a reaction's action runs. These are its sources, features or
// parameters, or the object in which it lies.
//
// What it watches, for which event, and its action are in the attributes of the feature. A listener, made anew with
// each restore, hears the event and runs the action; an inactive reaction has none.
class QarJuxReaction : public QarZebDescendants,
                       public virtual QarIJuxReaction,
                       public virtual QarIJuxActivable,
                       public virtual QarIParmRestore,
                       public virtual QarIZebManageUndo,
                       public virtual QarISpecFollower
{
    QAR_CLASS(QarJuxReaction, QarZebDescendants, QarIJuxReaction, QarIJuxActivable, QarIZebNaming, QarIParmPublisher,
              QarIParmRestore, QarIZebManageUndo, QarISpecFollower, LifeCycleObject)
  public:
    HRESULT SetReactionType(int type) override;
    HRESULT SetSourceList(const QarListValQarBaseUnknown_var& sources) override;
    HRESULT SetTypeSource(const QarUnicodeString& type) override;
    HRESULT SetEventToReact(const QarUnicodeString& event) override;
    HRESULT SetAction(const QarISpecObject_var& action) override;
    HRESULT GetReactionType(int& type) override;
    HRESULT GetSourceList(QarListValQarBaseUnknown_var*& sources) override;
    HRESULT GetTypeSource(QarUnicodeString& type) override;
    HRESULT GetEventToReact(QarUnicodeString& event) override;
    HRESULT GetAction(QarISpecObject_var& action) override;

    HRESULT SetActivationStatus(const int& active) override;
    HRESULT IsActivated(int& active) override;
    // Makes the activity parameter when it is missing.
    HRESULT ActivityFacet(QarIZebParm_var& activity) override;

    void Append(const QarISpecObject_var& child) override;
    void RemoveChild(const QarISpecObject_var& child) override;
    QarISpecAttrKey_var CompAttrKey() override;

    void Restore() override;
    void SuppressEvents() override;
    void RestoreEvents() override;
    void AttributesChanged() override {} // it was told to restore its events
    void Copied() override;
    void BeingDeleted() override {}
    void LetGo(int closing) override;
    void ChangeComponentState(int from, int to) override;

  private:
    // Null once it is deleted.
    QarISpecAttrAccess_var Attributes() const { return GetImpl(0); }
    // Changes attributes by `write`. If they take it, tells those who read the reaction, and records the change.
    template <class Write>
    HRESULT Change(const char* label, const Write& write);

    QarIZebParm_var ExistingActivity() const;
    // Also true for a reaction that has no activity parameter yet.
    bool IsActive() const;

    // Null for those that are out of reach.
    QarListValQarBaseUnknown_var Sources() const;
    // The object in which the reaction lies: the next one that is no set.
    QarBaseUnknown_var Owner() const;

    // Makes the listener and follows what has to do with it, or lets go of all that.
    void Attach();
    void Detach();
    void Listen(const QarListValQarBaseUnknown_var& objects);
    void FollowActivity();
    void FollowDocuments(const QarListValQarBaseUnknown_var& sources);
    // From now on the user is warned when a source is deleted, once for each, even if it is listed several times.
    void WarnOfDeletion(QarListValQarBaseUnknown_var sources);
    void StopWarning();
    void NameAction();

    void OnNewFather(const char*, void*, QarNotification*, void*, int);
    void OnActivityChange(const char*, void*, QarNotification* notification, void*, int);
    void OnDocumentsChange(const char*, void*, QarNotification*, void*, int);
    void OnSourceDeletion(const char*, void*, QarNotification* notification, void*, int);

    QarVar<QarJuxSpecificListener> listener_;
    std::vector<QarIInstance_var> instances_;  // that have the listener
    std::vector<QarISpecEvents_var> warnedOf_; // sources whose deletion it hears of
    int reachable_ = 0;                        // sources, when the listener was made
};
