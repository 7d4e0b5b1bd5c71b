#include "QarSpecProxyManager.h"

#include "QarContainer.h"
#include "QarSession.h"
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

// Also of another document's proxy, perhaps while that of the target is closed.
QarVar<QarSpecObject> TargetOf(const QarIZebParm_var& parameter)
{
    const QarVar<QarSpecObject> feature = QarSpecObject::Of(parameter);
    return QarIProxyObject_var(parameter) ? feature->Referred(QarZebProxy::TargetKey()) : feature;
}
} // namespace

HRESULT IsProxyAlreadyHere(const QarIContainer_var& container, const QarIZebParm_var& parameter,
                           QarIProxyObject** proxy)
{
    const QarVar<QarSpecObject> target = TargetOf(parameter);
    *proxy = target && container ? QarGive(FindProxy(container, *target)) : nullptr;
    return *proxy ? S_OK : E_FAIL;
}

// Undo doesn't know of it: while the other document is closed, the last value could be lost.
HRESULT QarSpecProxyManager::CreateProxyAndRegister(const QarIContainer_var& container,
                                                    const QarIZebParm_var& parameter, QarIProxyObject** proxy)
{
    if (SUCCEEDED(IsProxyAlreadyHere(container, parameter, proxy))) return S_OK;
    const QarVar<QarSpecObject> target = TargetOf(parameter);
    QarContainer* place = container ? QarCast<QarContainer>(container->GetImpl(0)) : nullptr;
    const bool isStored = target && (target->Container() || target->AbsentFrom());
    if (!place || !isStored || QarSession::GetPtrSession()->IsMissing(*target)) return E_FAIL;
    const QarISpecObject_var made = QarStartUps::Find(QarZebProxy::lateType)->Instanciate("", NULL_var);
    const auto put = [&](QarSpecChange change) { QarSpecObject::Of(made)->Exchange(change); };
    put(QarSpecChange::Existence{place});
    put(QarSpecChange::Value{QarZebProxy::TargetKey(), QarSpecValue(target)});
    auto* own = QarCast<QarZebProxy>(QarIZebParm_var(made)->GetImpl());
    own->Keep(*QarSpecObject::Of(parameter), parameter);
    own->AttributesChanged();
    *proxy = QarGive(QarIProxyObject_var(made));
    return S_OK;
}
