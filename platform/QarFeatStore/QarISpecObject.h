#pragma once

#include "QarKnowledgeInterfaces.h"

// A feature: what a document holds. It has one late type, one start-up, at most one father, and attributes, which
// QarISpecAttrAccess reads and writes. Nothing volatile answers this interface: the query is the test for "stored".
class QarISpecObject : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecObject)

    // Own stored name, never localised, no alias. Setting it sets the display name, too.
    virtual QarUnicodeString GetName() const = 0;
    virtual void SetName(const QarUnicodeString& name) = 0;
    // Name shown to the user; the own name until one is set.
    virtual QarUnicodeString GetDisplayName() const = 0;
    virtual void SetDisplayName(const QarUnicodeString& name) = 0;
    // Display name "Formula.3": what the feature is, and the next number among its like in the father's document.
    virtual void SetAutoNameFather(const QarISpecObject_var& father) = 0;
    // Late type.
    virtual QarUnicodeString GetType() const = 0;
    // The late type or one above it.
    virtual int IsSubTypeOf(const QarUnicodeString& lateType) const = 0;
    // The prototype of the late type, and its type object as well. Null for a start-up.
    virtual QarISpecObject_var GetStartUp() const = 0;
    // What the feature was instantiated from: the start-up for a plain one, another feature for a copy.
    virtual QarISpecObject_var GetReference() const = 0;
    // Who holds it as component; null at the top.
    virtual QarISpecObject_var GetFather() const = 0;
    // Null outside a container.
    virtual QarIContainer_var GetFeatContainer() const = 0;

    // New feature with the attributes and defaults of the start-up, without father; null on failure. On an ordinary
    // feature: a copy, with copies of its components and the same references.
    virtual QarISpecObject_var Instanciate(const QarUnicodeString& name, const QarIContainer_var& container,
                                           int = 0) = 0;
    // On this feature only. Same name again: the existing one. Null when it can't be added.
    virtual QarISpecAttribute_var AddAttribute(const QarUnicodeString& name, int kind, int elementKind = 0,
                                               int quality = 0) = 0;
    // Components in it are deleted.
    virtual void RemoveAttribute(const QarUnicodeString& name) = 0;
    // New list of QarISpecAttribute.
    virtual QarListValQarBaseUnknown_var* ListAttributes() const = 0;
    // New list, empty for none: the attributes of that name in other features that point at this one.
    virtual QarListValQarBaseUnknown_var* InverseAttrLink(const char* className, const QarUnicodeString& attribute,
                                                          const QarUnicodeString& document) = 0;
    // Deletes the feature given, a child or one without father.
    virtual HRESULT Remove(const QarISpecObject_var& feature, int = 0) = 0;

    virtual int IsUpToDate(const QarBaseUnknown_var& domain = NULL_var) = 0;
    // 1 takes the feature as updated. 0: the next update builds it, and all that depends on it.
    virtual void SetUpToDate(int upToDate) = 0;
    // A number that only grows.
    virtual int GetUpdateStamp() const = 0;
    // Builds the feature if it isn't up to date, after what it depends on. Raises QarMfErrUpdate or another QarError.
    virtual HRESULT Update(const QarBaseUnknown_var& domain = NULL_var) = 0;
    // Builds this feature alone, whatever its state.
    virtual HRESULT Build() = 0;
};
