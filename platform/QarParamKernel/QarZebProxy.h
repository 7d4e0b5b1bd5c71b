#pragma once

#include "QarIProxyObject.h"
#include "QarIProxyParmEvents.h"
#include "QarISpecProxy.h"
#include "QarZebParmAdapter.h"
#include "QarZebStandIn.h"

// Stands for a parameter of another document. While that one is open, the proxy shows the target's attributes in place
// of its own, hands on what is written, and repeats the target's events. While that one is closed, the proxy has the
// last name, type, value and details, which nobody can change.
class QarZebProxy : public QarZebStandIn<QarZebParmAdapter>,
                    public virtual QarIProxyObject,
                    public virtual QarIProxyParmEvents,
                    public virtual QarISpecProxy
{
    QAR_CLASS(QarZebProxy, QarZebParmAdapter, QarIProxyObject, QarIProxyParmEvents, QarISpecProxy)
  public:
    static constexpr bool handsChangesOn = true; // QarEventMethod

    static const char* const lateType;
    // Published when the target is deleted, and not when it goes since its document is closed. If that happened while
    // the proxy's own document was closed, it is published once both are open.
    static constexpr const char* targetDeletion = "QarProxyTargetDeletion";
    // Attribute that refers to the target.
    static const QarISpecAttrKey_var& TargetKey();

    int GetStatus() override { return Target() ? 0 : 1; }
    HRESULT GetTarget(const IID& id, void** target) override;
    HRESULT ListPointingObjects(QarListValQarBaseUnknown_var& objects) override;
    int AddReference(const QarUnicodeString& owner) override { return CountReference(owner, 1); }
    int RemoveReference(const QarUnicodeString& owner) override { return CountReference(owner, -1); }

    const char* GetLoadNotification() const override { return "QarProxyLoad"; }
    const char* GetUnloadNotification() const override { return "QarProxyUnload"; }

    bool IsUsed() const override;
    void KeepTarget() override;
    void TargetMoved() override;
    bool IsTargetDeleted() const override;
    unsigned FoundChangeAt() const override { return foundChangeAt_; }
    // Shows from now on what that feature does, until the target is there.
    void Keep(const QarSpecObject& shown, const QarIZebType_var& type);

    // The target's, with the root of its document: parameters of other documents may have the same last name.
    QarUnicodeString Pathname(const QarIParmPublisher_var& publisher, QarUnicodeString* rootName) const override;
    QarUnicodeString RelativeName(const QarIParmPublisher_var& publisher) const override;
    void Rename(const QarUnicodeString& name) override;
    QarIParmValuator_var Relation() const override;
    void SetRelation(const QarIParmValuator_var& valuator, QarZeb::Boolean strong) override;

    void ChangeComponentState(int from, int to) override;
    void AttributesChanged() override;

  protected:
    QarIZebType_var StoredType() const override;
    // Null while its document is closed.
    QarIZebParm_var Target() const override;
    bool IsWritable() const override { return false; }

  private:
    int CountReference(const QarUnicodeString& owner, int change);
    void ShowTarget();
    void Follow(const QarIZebParm_var& target);
    // Whether those who use the proxy know that the target was deleted. Stored with the document.
    bool IsDeletionKnown() const;
    void SetDeletionKnown(bool isKnown);
    void TellOfMissedDeletion();
    // What the target shows now, which goes, or the proxy itself does.
    void ShowOwn();
    void RepeatEvent(const char* event, void* publisher, QarNotification* notification, void* data, int id);

    bool follows_ = false;
    unsigned foundChangeAt_ = 0;
};
