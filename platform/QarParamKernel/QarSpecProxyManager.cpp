/*
 * Lets a document use a parameter of another one through a proxy in its own container. There is no
 * separate register: a proxy refers to its target under QarZebProxy::TargetKey, and FindProxy
 * follows the target's incoming references back to it. Both ways of creation search first, which
 * keeps it at one proxy for each target and container.
 */
#include "QarSpecProxyManager.h"

#include "QarContainer.h"
#include "QarIZebType.h"
#include "QarStartUps.h"
#include "QarZebProxy.h"

namespace
{
// Other objects may refer to the target too, and so may proxies in other containers, so both the
// key and the container of the owner must match.
QarIProxyObject_var FindProxy(const QarIContainer_var& container, const QarSpecObject& target)
{
    QarIProxyObject_var proxy;
    target.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
        if (reference.key == QarZebProxy::TargetKey() && reference.owner->GetFeatContainer() == container)
            proxy = reference.owner;
    });
    return proxy;
}

// Undo doesn't know of it: while the other document is closed, the last value would be lost.
QarISpecObject_var MakeProxy(const QarIContainer_var& container, const QarVar<QarSpecObject>& target)
{
    const QarISpecObject_var made = QarStartUps::Find(QarZebProxy::lateType)->Instanciate("", NULL_var);
    const auto put = [&](QarSpecChange change) { QarSpecObject::Of(made)->Exchange(change); };
    // The new object enters its container first and then gets its reference to the target.
    // FindProxy needs both to find it later.
    put(QarSpecChange::Existence{QarCast<QarContainer>(container->GetImpl(0))});
    put(QarSpecChange::Value{QarZebProxy::TargetKey(), QarSpecValue(target)});
    return made;
}
} // namespace

HRESULT IsProxyAlreadyHere(const QarIContainer_var& container, const QarIZebParm_var& parameter,
                           QarIProxyObject** proxy)
{
    // The out parameter is set on failure as well, to null. On success QarGive hands the caller a
    // reference of its own.
    const QarSpecObject* target = QarSpecObject::Of(parameter);
    *proxy = target && container ? QarGive(FindProxy(container, *target)) : nullptr;
    return *proxy ? S_OK : E_FAIL;
}

HRESULT QarSpecProxyManager::CreateProxyAndRegister(const QarIContainer_var& container,
                                                    const QarIZebParm_var& parameter, QarIProxyObject** proxy)
{
    // A second call for the same pair returns the present proxy. If there is none, the call has
    // already set the out parameter to null, which the failure below relies on.
    if (SUCCEEDED(IsProxyAlreadyHere(container, parameter, proxy))) return S_OK;
    const QarVar<QarSpecObject> target = QarSpecObject::Of(parameter);
    if (!container || !target || !target->Container()) return E_FAIL;
    const QarISpecProxy_var own = MakeProxy(container, target);
    own->TargetMoved();
    own->KeepTarget();
    *proxy = QarGive(QarIProxyObject_var(own));
    return S_OK;
}

QarIZebParm_var QarSpecProxyManager::CreateProxyLike(const QarIContainer_var& container, const QarIZebParm_var& other)
{
    const QarSpecObject& known = *QarSpecObject::Of(other);
    // The target comes from the reference that the other proxy stores, not from the parameter's
    // present value.
    const QarVar<QarSpecObject> target = known.Referred(QarZebProxy::TargetKey());
    if (!container || !target) return NULL_var;
    if (const QarIZebParm_var present = FindProxy(container, *target)) return present;
    const QarISpecObject_var made = MakeProxy(container, target);
    auto* proxy = QarCast<QarZebProxy>(QarIProxyObject_var(made)->GetImpl());
    // The target may be absent, so the state and the type are taken over from the other proxy
    // instead of being read from the target.
    proxy->Keep(known, other->Type());
    proxy->AttributesChanged();
    return made;
}
