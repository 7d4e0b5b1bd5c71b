#pragma once

#include "QarStatus.h"
#include "QarVar.h"

// Makes an object by the name of its late type or class, and gives the interface with one reference for the caller.
// E_FAIL and null when nobody knows the name or the object doesn't answer the interface, which is ordinary.
HRESULT QarInstantiateComponent(const char* name, const IID& id, void** object);

// The same as a handle, null on failure.
template <QarIsInterface Interface>
QarVar<Interface> QarInstantiateComponent(const char* name)
{
    void* made = nullptr;
    QarInstantiateComponent(name, QarInterfaceId(QarInterfaceTag<Interface>()), &made);
    return QarTake(static_cast<Interface*>(made));
}
