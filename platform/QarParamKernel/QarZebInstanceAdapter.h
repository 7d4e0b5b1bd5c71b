#pragma once

#include "QarIInstance.h"
#include "QarIInstanceListener.h"
#include "QarZebBasicAdapter.h"

// Base of extensions through which the language sees an object as an instance: typed, with attributes and listeners.
// Most derived classes override Type and little more, so everything here asks the overridden operations.
class QarZebInstanceAdapter : public QarZebBasicAdapter, public virtual QarIInstance
{
    QAR_CLASS(QarZebInstanceAdapter, QarZebBasicAdapter)
  public:
    QarIType* Type() const override { return QarZebBasicAdapter::Type(); }
    QarIInstance* IsSupporting(const QarIType_var& type) const override;
    HRESULT ListSupportedTypes(QarListValQarIType_var& types) const override;

    void AddInstanceListener(const QarIInstanceListener_var& listener) override;
    void RemoveInstanceListener(const QarIInstanceListener_var& listener) override;
    void AdviseAttributeChanged(const QarUnicodeString& name, const QarIValue_var& value) override;
    void AdviseDynamicAttributeAdded(const QarUnicodeString& name) override;
    void AdviseDynamicAttributeRemoved(const QarUnicodeString& name) override;
    void AdviseDynamicAttributeRenamed(const QarUnicodeString& oldName, const QarUnicodeString& newName) override;
    void AdviseRemoved() override;
    void AdviseModification() override;
    void AdviseTypeChanged() override;
    void AdviseSpecificEvent(const QarIZebSignature_var& event, const QarListValQarBaseUnknown_var& arguments) override;

    // Through the accessor that the type or a super type declares with the attribute, else the object's own attribute.
    HRESULT SetValue(const QarUnicodeString& name, const QarIValue_var& value) override;
    QarIValue* GetValue(const QarUnicodeString& name) const override;
    // The father.
    QarIInstance* GetOwner() const override;

    void ChangeComponentState(int from, int to) override;

    // List value with the items in order; answers QarIZebParm. The list is the engine's: null without it. With one
    // reference for the caller.
    static QarIValue* CreateQarIValueFromList(const QarUnicodeString& name, const QarListValQarBaseUnknown_var& items);

  protected:
    QarIInstance* Instance() const { return const_cast<QarZebInstanceAdapter*>(this); }

  private:
    // What reads and writes the attribute; null when the type declares none.
    QarIAttributeAccess* FindAccessor(const QarUnicodeString& name) const;
    template <class... Declared, class... Given>
    void Advise(HRESULT (QarIInstanceListener::*operation)(const QarIInstance_var&, Declared...),
                const Given&... given);

    QarListVal<QarIInstanceListener_var> listeners_;
};
