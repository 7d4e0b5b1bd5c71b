#pragma once

#include "QarCallbackManager.h"
#include "QarIInstanceListener.h"
#include "QarIJuxReaction.h"
#include "QarSysWeakRef.h"

#include <unordered_map>

// Runs the action of a reaction whenever its event happens. A reaction makes a new one each time it is restored.
class QarJuxSpecificListener : public QarEventSubscriber, public virtual QarIInstanceListener
{
    QAR_CLASS(QarJuxSpecificListener, QarEventSubscriber, QarIInstanceListener)
  public:
    QarJuxSpecificListener(const QarUnicodeString& event, const QarIJuxReaction_var& reaction);
    ~QarJuxSpecificListener() override;

    // Whether the event is one of instances, to which the reaction then adds the listener. Otherwise the listener
    // subscribes to the sources itself.
    bool IsInstanceMode() const;
    // Instead of the former ones.
    void SetSources(const QarListValQarBaseUnknown_var& objects);

    // The listener through which the reaction follows the values of that source now. Null when it no longer does.
    static QarVar<QarJuxSpecificListener> Find(const QarBaseUnknown_var& reaction, const QarBaseUnknown_var& source);
    // Runs the action with these objects. False when it isn't allowed, or can't run.
    bool Run(const QarListValQarBaseUnknown_var& objects) const;

    HRESULT OnDynamicAttributeAdded(const QarIInstance_var&, const QarUnicodeString&) override { return S_OK; }
    HRESULT OnDynamicAttributeRemoved(const QarIInstance_var&, const QarUnicodeString&) override { return S_OK; }
    HRESULT OnDynamicAttributeRenamed(const QarIInstance_var&, const QarUnicodeString&,
                                      const QarUnicodeString&) override
    {
        return S_OK;
    }
    HRESULT OnRemoved(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnAttributeChanged(const QarIInstance_var& instance, const QarUnicodeString& name,
                               const QarIValue_var& value) override;
    HRESULT OnModification(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnTypeChanged(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnOwnerChanged(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnSpecificEvent(const QarIInstance_var& instance, const QarIZebSignature_var& event,
                            const QarListValQarBaseUnknown_var& arguments) override;

  private:
    struct Source {
        QarBaseUnknown_var object;
        int change = 0, deletion = 0; // subscriptions
    };

    void Watch(const QarBaseUnknown_var& object);
    void Leave(const Source& source);
    void OnValueChange(const char*, void*, QarNotification* notification, void* source, int);
    void OnUpdate(const char*, void*, QarNotification*, void* source, int);
    void OnDeletion(const char*, void*, QarNotification*, void* source, int);

    // Null once it is deleted.
    QarIJuxReaction_var Reaction() const { return reaction_.GetComponent(); }
    bool CanRun() const;
    bool RunAtOnce(const QarListValQarBaseUnknown_var& objects) const;

    const QarUnicodeString event_;
    const QarBaseUnknown_WR reaction_;     // which holds the listener
    const QarBaseUnknown* const identity_; // of the reaction
    QarISpecObject_var action_;
    std::unordered_map<const QarBaseUnknown*, Source> sources_;
};
