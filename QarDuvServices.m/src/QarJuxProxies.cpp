/*
 * Gives a feature access to a parameter of another container through a proxy in the feature's own
 * document. IsProxyiable decides by the kinds of document and container whether a proxy fits.
 * Lookup and creation both go through GetJuxProxyContainer, which makes the proxy container if
 * there is none, so even a lookup can add one to the document.
 */
#include "QarApplicativeContainers.h"
#include "QarJuxServices.h"
#include "QarSpecProxyManager.h"
#include "QarZebParmFunctions.h"

#include <string_view>

namespace
{
constexpr const char* proxyContainer = "QarJuxProxyCont";

QarIContainer_var ProxyContainerOf(const QarISpecObject_var& feature)
{
    QarIContainer* container = nullptr;
    QarJuxServices::GetJuxProxyContainer(QarZebParmServices::GetDocument(feature), container);
    // The container arrives with a reference, which the smart pointer takes over.
    return QarTake(container);
}

std::string_view TypeOf(const QarBaseUnknown_var& object) { return object->GetImpl(0)->IsA(); }
} // namespace

int QarJuxServices::IsaProxy(const QarBaseUnknown_var& object)
{
    return QarIProxyObject_var(object) && QarIZebParm_var(object);
}

int QarJuxServices::IsProxyiable(const QarISpecObject_var& feature, const QarIZebParm_var& parameter)
{
    if (!feature || !parameter) return 0;
    const QarIContainer_var user = feature->GetFeatContainer(), used = QarZeb_GetFeatContainer(parameter);
    // Within one container the parameter can be used directly.
    if (user == used) return 0;
    QarDocument *userDocument = QarZebParmServices::GetDocument(user),
                *usedDocument = QarZebParmServices::GetDocument(used);
    if (!userDocument || !usedDocument) return 0;
    const std::string_view type = userDocument->IsA(), usedType = usedDocument->IsA();
    // A product can use parts and other products, but not itself. For a part, only the containers
    // have to differ: its "QarProdCont" can use a "QarPrtCont" of the same document.
    if (type == "QarProduct")
        return usedType == "QarPart" || (usedType == "QarProduct" && usedDocument != userDocument);
    // A part may hold relations of the product around it.
    return type == "QarPart" && TypeOf(user) == "QarProdCont" && usedType == "QarPart" && TypeOf(used) == "QarPrtCont";
}

// Hands out a reference that the caller must release. On failure the container is null.
HRESULT QarJuxServices::GetJuxProxyContainer(QarDocument* document, QarIContainer*& container)
{
    container = nullptr;
    if (!document) return E_FAIL;
    void* found = nullptr;
    // Creation is tried only if the search fails, and only a newly made container is initialized.
    if (FAILED(QarGetApplicativeContainer(document, proxyContainer, IID_QarIContainer, &found)) &&
        SUCCEEDED(QarCreateApplicativeContainer(&found, document, proxyContainer, IID_QarIContainer, "QarFeatCont",
                                                proxyContainer))) {
        if (const QarInit_var made = static_cast<QarIContainer*>(found)) made->Init(1);
        document->AddTransactionsOnNewContainers();
    }
    container = static_cast<QarIContainer*>(found);
    return container ? S_OK : E_FAIL;
}

HRESULT QarJuxServices::IsJuxProxyAlreadyHere(const QarISpecObject_var& feature, const QarIZebParm_var& parameter,
                                              QarIProxyObject** proxy)
{
    // The place for the proxy must be null on entry, so that no reference held there is
    // overwritten.
    if (!feature || !parameter || !proxy || *proxy) return E_FAIL;
    if (IsaProxy(parameter)) {
        *proxy = QarGive(QarIProxyObject_var(parameter));
        // A proxy counts as its own proxy, wherever it lies, and is handed out with a reference
        // for the caller.
        return S_OK;
    }
    const QarIContainer_var container = ProxyContainerOf(feature);
    return container ? IsProxyAlreadyHere(container, parameter, proxy) : E_FAIL;
}

QarIZebParm_var QarJuxServices::CreateProxyFromParameter(const QarISpecObject_var& feature,
                                                         const QarIZebParm_var& parameter)
{
    if (!feature || !parameter) return NULL_var;
    if (IsaProxy(parameter)) return parameter;
    const QarIContainer_var container = ProxyContainerOf(feature);
    QarIProxyObject* proxy = nullptr;
    // Without a container nothing is created, and the result is null.
    if (container) QarSpecProxyManager::CreateProxyAndRegister(container, parameter, &proxy);
    return QarTake(proxy);
}

QarIZebParm_var QarJuxServices::CreateProxyLike(const QarISpecObject_var& feature, const QarIZebParm_var& proxy)
{
    return QarSpecProxyManager::CreateProxyLike(ProxyContainerOf(feature), proxy);
}
