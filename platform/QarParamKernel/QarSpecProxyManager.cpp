#include "QarSpecProxyManager.h"

#include "QarIZebType.h"
#include "QarStartUps.h"
#include "QarZebProxy.h"

namespace
{
QarIProxyObject_var FindProxy(const QarIContainer_var& container, const QarSpecObject& target)
{
    QarIProxyObject_var proxy;
    target.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
        if (reference.key == QarZebProxy::TargetKey() && reference.owner->GetFeatContainer() == container)
            proxy = reference.owner;
    });
    return proxy;
}
} // namespace

HRESULT IsProxyAlreadyHere(const QarIContainer_var& container, const QarIZebParm_var& parameter,
                           QarIProxyObject** proxy)
{
    const QarSpecObject* target = QarSpecObject::Of(parameter);
    *proxy = target && container ? QarGive(FindProxy(container, *target)) : nullptr;
    return *proxy ? S_OK : E_FAIL;
}

HRESULT QarSpecProxyManager::CreateProxyAndRegister(const QarIContainer_var& container,
                                                    const QarIZebParm_var& parameter, QarIProxyObject** proxy)
{
    if (SUCCEEDED(IsProxyAlreadyHere(container, parameter, proxy))) return S_OK;
    const QarSpecObject* target = QarSpecObject::Of(parameter);
    if (!container || !target || !target->Container()) return E_FAIL;
    const QarISpecAttrAccess_var made = QarStartUps::Find(QarZebProxy::lateType)->Instanciate("", container);
    made->SetObject(QarZebProxy::TargetKey(), parameter);
    const QarISpecProxy_var own = made;
    own->TargetMoved();
    own->KeepTarget();
    *proxy = QarGive(QarIProxyObject_var(made));
    return S_OK;
}

QarIZebParm_var QarSpecProxyManager::CreateProxyLike(const QarIContainer_var& container, const QarIZebParm_var& other)
{
    const QarSpecObject& known = *QarSpecObject::Of(other);
    const QarVar<QarSpecObject> target = known.Referred(QarZebProxy::TargetKey());
    if (!container || !target) return NULL_var;
    if (const QarIZebParm_var present = FindProxy(container, *target)) return present;
    const QarISpecObject_var made = QarStartUps::Find(QarZebProxy::lateType)->Instanciate("", container);
    QarSpecObject::Of(made)->Refer(QarZebProxy::TargetKey(), target);
    auto* proxy = QarCast<QarZebProxy>(QarIProxyObject_var(made)->GetImpl());
    proxy->Keep(known, other->Type());
    proxy->AttributesChanged();
    return made;
}
