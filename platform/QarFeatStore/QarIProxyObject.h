#pragma once

#include "QarIZebParm.h"

// Stands in a document for a parameter of another one, which may not be loaded. It answers QarIZebParm, too, and
// gives the last name, type and value meanwhile.
class QarIProxyObject : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIProxyObject)

    // 0: the target is loaded.
    virtual int GetStatus() = 0;
    virtual HRESULT GetTarget(const IID& id, void** target) = 0;
    virtual HRESULT ListPointingObjects(QarListValQarBaseUnknown_var& objects) = 0;
    // New count for that owner. A proxy without references is not saved, unless a list holds it.
    virtual int AddReference(const QarUnicodeString& owner) = 0;
    virtual int RemoveReference(const QarUnicodeString& owner) = 0;
};

// What a proxy stands for; null while that isn't loaded, and for an object that is no proxy.
template <QarIsInterface Interface>
QarVar<Interface> QarTargetOf(const QarIProxyObject_var& proxy)
{
    void* target = nullptr;
    if (!proxy || FAILED(proxy->GetTarget(QarInterfaceId(QarInterfaceTag<Interface>()), &target))) return NULL_var;
    return QarTake(static_cast<Interface*>(target));
}

// Whether the object is a proxy whose target isn't there.
inline bool QarIsUnloaded(const QarIProxyObject_var& object) { return object && object->GetStatus() != 0; }

// The parameter itself instead of a proxy while that is loaded.
inline QarBaseUnknown_var QarBehindProxy(const QarBaseUnknown_var& object)
{
    const QarIZebParm_var target = QarTargetOf<QarIZebParm>(object);
    return target ? QarBaseUnknown_var(target) : object;
}
