#pragma once

#include "QarKnowledgeInterfaces.h"

// A typed object with attributes. Answered by features, parts, products and parameters, mostly through a class built on
// QarZebInstanceAdapter. Null results are normal.
class QarIInstance : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIInstance)

    virtual QarIType* Type() const = 0;
    // The instance for that type, maybe another object; null when the object is not of the type. Typed lists store
    // this answer.
    virtual QarIInstance* IsSupporting(const QarIType_var& type) const = 0;
    // Appends; callers try them in order.
    virtual HRESULT ListSupportedTypes(QarListValQarIType_var& types) const = 0;
    // Holds a reference; the same listener twice counts once.
    virtual void AddInstanceListener(const QarIInstanceListener_var& listener) = 0;
    virtual void RemoveInstanceListener(const QarIInstanceListener_var& listener) = 0;
    // Each Advise… calls every listener at once. A listener may remove itself or die in its call.
    virtual void AdviseAttributeChanged(const QarUnicodeString& name, const QarIValue_var& value) = 0;
    virtual void AdviseDynamicAttributeAdded(const QarUnicodeString& name) = 0;
    virtual void AdviseDynamicAttributeRemoved(const QarUnicodeString& name) = 0;
    // A renamed list gives its new name for both.
    virtual void AdviseDynamicAttributeRenamed(const QarUnicodeString& oldName, const QarUnicodeString& newName) = 0;
    virtual void AdviseRemoved() = 0;
    // Children changed.
    virtual void AdviseModification() = 0;
    virtual void AdviseTypeChanged() = 0;
    // Negative = refused.
    virtual HRESULT SetValue(const QarUnicodeString& name, const QarIValue_var& value) = 0;
    // Through the accessor declared for the type; the value usually is a parameter too.
    virtual QarIValue* GetValue(const QarUnicodeString& name) const = 0;
    // Null at the top; never a cycle.
    virtual QarIInstance* GetOwner() const = 0;
    // Event of the language, such as "Instantiation" or "FileContentModification".
    virtual void AdviseSpecificEvent(const QarIZebSignature_var& event,
                                     const QarListValQarBaseUnknown_var& arguments) = 0;
};
