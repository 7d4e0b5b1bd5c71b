/*
 * Adds and removes references to proxies in the name of an owner. Both directions go through one
 * function, which gets the counting method as a member pointer and writes the traces around the
 * call. ListProtection builds on them to hold the proxies of a whole list for as long as it lives.
 */
#include "QarZebProxiesServices.h"

#include "QarDocument.h"
#include "QarIAlias.h"
#include "QarIProxyObject.h"
#include "QarTrace.h"
#include "QarZebParmServices.h"

namespace
{
QarTrace trace("ZebProxySvc", "Traces for Knowledge proxies", 0, "STDERR", 1024);

QarUnicodeString DocumentOf(const QarBaseUnknown_var& object)
{
    const QarDocument* document = QarZebParmServices::GetDocument(object);
    // An object without a document gives an empty name, so the trace can still be written.
    return document ? document->DisplayName() : QarUnicodeString();
}

void TracePointing(const QarIProxyObject_var& proxy)
{
    QarListValQarBaseUnknown_var pointing;
    // Tracing is only a help: if the pointing objects can't be listed, their lines are left out
    // and the change of the count goes on.
    if (FAILED(proxy->ListPointingObjects(pointing))) return;
    for (int i = 1; i <= pointing.Size(); ++i)
        trace.Write("Pointing %d = %s, doc = %s\n", i, QarAliasOf(pointing[i]).CastToCharPtr(),
                    DocumentOf(pointing[i]).CastToCharPtr());
}

using ChangeCount = int (QarIProxyObject::*)(const QarUnicodeString& owner);

// Fails only for an object that is no proxy. The new count goes to the trace and not to the
// caller, so S_OK says nothing about how many references are left.
HRESULT CountAndTrace(ChangeCount change, const char* name, const QarIProxyObject_var& proxy,
                      const QarUnicodeString& owner, const QarUnicodeString& reason)
{
    if (!proxy) return E_FAIL;
    if (trace.IsActive()) {
        trace.Write(">> %s %s, doc = %s\n", name, reason.CastToCharPtr(), DocumentOf(proxy).CastToCharPtr());
        // Written before the call below, so the trace shows who pointed to the proxy until then.
        TracePointing(proxy);
    }
    const int count = (proxy->*change)(owner);
    if (trace.IsActive()) trace.Write("<< %s %s = %d (pas nul)\n", name, reason.CastToCharPtr(), count);
    return S_OK;
}
} // namespace

HRESULT QarZebProxiesServices::AddRefProxy(const QarBaseUnknown_var& object, const QarUnicodeString& owner,
                                           const QarUnicodeString& reason)
{
    return CountAndTrace(&QarIProxyObject::AddReference, "AddRef", object, owner, reason);
}

HRESULT QarZebProxiesServices::ReleaseProxy(const QarBaseUnknown_var& object, const QarUnicodeString& owner,
                                            const QarUnicodeString& reason)
{
    return CountAndTrace(&QarIProxyObject::RemoveReference, "Release", object, owner, reason);
}

QarZebProxiesServices::ListProtection::ListProtection(const QarListValQarBaseUnknown_var& list,
                                                      const QarUnicodeString& owner, const QarUnicodeString& reason)
    : list_(list), owner_(owner), reason_(reason)
{
    // The loop variable converts each entry, and those that are no proxies become null and are
    // skipped.
    for (const QarIProxyObject_var proxy : list_)
        if (proxy) AddRefProxy(proxy, owner_, "Protection " + reason_);
}

// Uses the same owner and the same test as the constructor, so each reference gets its release as
// long as the list holds the same entries. A proxy listed twice is referenced twice and released
// twice.
QarZebProxiesServices::ListProtection::~ListProtection()
{
    for (const QarIProxyObject_var proxy : list_)
        if (proxy) ReleaseProxy(proxy, owner_, "Deprotection " + reason_);
}
