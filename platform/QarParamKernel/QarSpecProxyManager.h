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
};

// The same, if it is there already; else null and a failure.
HRESULT IsProxyAlreadyHere(const QarIContainer_var& container, const QarIZebParm_var& parameter,
                           QarIProxyObject** proxy);
