#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarSequence.h"

// Reads and writes the attributes of a feature. Index 0 is a single value; entries of a list count from 1. Writing at 0
// or size + 1 appends, at 1 to size replaces; elsewhere nothing happens, quietly. Reading what is unset, outside or
// doesn't resolve gives "", 0, false or null.
//
// Storing a feature in a list of components makes this feature its father. It leaves its old list without being
// deleted. A single component without father becomes a child, too; one that has a father is only referred to. A
// component that is taken out or overwritten is deleted.
class QarISpecAttrAccess : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecAttrAccess)

    // Null when the feature has no such attribute: callers then use their defaults.
    virtual QarISpecAttrKey_var GetKey(const QarUnicodeString& name) const = 0;
    virtual int HasAttribute(const QarISpecAttrKey_var& key) const = 0;
    // A reference that doesn't resolve is a value, an empty list is none.
    virtual int HasValue(const QarISpecAttrKey_var& key) const = 0;
    // Harmless when empty or absent.
    virtual void ClearValue(const QarISpecAttrKey_var& key) = 0;
    virtual int GetQuality(const QarISpecAttrKey_var& key) const = 0;
    virtual void SetQuality(const QarISpecAttrKey_var& key, int quality) = 0;
    // Entries that don't resolve count. Single value: 0 or 1.
    virtual int GetListSize(const QarISpecAttrKey_var& key) const = 0;

    virtual QarUnicodeString GetString(const QarISpecAttrKey_var& key, int index = 0) const = 0;
    virtual HRESULT SetString(const QarISpecAttrKey_var& key, const QarUnicodeString& value, int index = 0) = 0;
    virtual int GetInteger(const QarISpecAttrKey_var& key, int index = 0) const = 0;
    virtual HRESULT SetInteger(const QarISpecAttrKey_var& key, int value, int index = 0) = 0;
    virtual double GetReal(const QarISpecAttrKey_var& key, int index = 0) const = 0;
    virtual HRESULT SetReal(const QarISpecAttrKey_var& key, double value, int index = 0) = 0;
    virtual int GetBoolean(const QarISpecAttrKey_var& key, int index = 0) const = 0;
    virtual HRESULT SetBoolean(const QarISpecAttrKey_var& key, int value, int index = 0) = 0;
    virtual _SEQUENCE_octet GetOctets(const QarISpecAttrKey_var& key, int index = 0) const = 0;
    virtual HRESULT SetOctets(const QarISpecAttrKey_var& key, const _SEQUENCE_octet& value, int index = 0) = 0;
    virtual QarISpecObject_var GetSpecObject(const QarISpecAttrKey_var& key, int index = 0) const = 0;
    virtual HRESULT SetSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& value, int index = 0) = 0;
    // For links, and for parameters that are no features, which a reference may hold, too.
    virtual QarBaseUnknown_var GetObject(const QarISpecAttrKey_var& key, int index = 0) const = 0;
    virtual HRESULT SetObject(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& value, int index = 0) = 0;

    // The whole list in one step, new or null.
    virtual QarListValQarUnicodeString* GetStrings(const QarISpecAttrKey_var& key) const = 0;
    virtual HRESULT SetStrings(const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& values) = 0;
    // New list or null: those that resolve and answer the interface, in order.
    virtual QarListValQarISpecObject_var* GetSpecObjects(const QarISpecAttrKey_var& key,
                                                         const char* interfaceName = nullptr) const = 0;
    // From 1, 0 when absent.
    virtual int Locate(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& object) const = 0;
    // Later entries move down; what is absent changes nothing.
    virtual HRESULT RemoveElement(const QarISpecAttrKey_var& key, int index) = 0;
    // With `keep` a component isn't deleted.
    virtual HRESULT RemoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object,
                                     int keep = 0) = 0;
    // From one place of a list to another, both counted from 1: also what doesn't resolve, or stands there twice.
    virtual void MoveElement(const QarISpecAttrKey_var& key, int from, int to) = 0;
    // New place, counted from 0.
    virtual void MoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int index) = 0;
};
