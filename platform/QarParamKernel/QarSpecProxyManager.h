#pragma once

#include "QarIContainer.h"
#include "QarIProxyObject.h"
#include "QarIZebParm.h"

// Makes and finds the proxies by which a document uses parameters of others: one for each parameter and container.
class QarSpecProxyManager
{
  public:
    // With one reference for the caller. Null and a failure for what is not stored.
    static HRESULT CreateProxyAndRegister(const QarIContainer_var& container, const QarIZebParm_var& parameter,
                                          QarIProxyObject** proxy);
    // One for the target of another document's proxy, which may not be there now.
    static QarIZebParm_var CreateProxyLike(const QarIContainer_var& container, const QarIZebParm_var& other);
};

// The same, if it is there already; else null and a failure.
HRESULT IsProxyAlreadyHere(const QarIContainer_var& container, const QarIZebParm_var& parameter,
                           QarIProxyObject** proxy);
