/*
 * Follows a path of identifiers down through published children and keeps the object that carries
 * the last one, stepping into an object only when it matches the next place on the path.
 */
#include "QarUuidPathVisitor2.h"

#include "QarIParmPublisher.h"
#include "QarIUuid.h"

QarUuidPathVisitor2::QarUuidPathVisitor2(const QarOmxArray<QarUuid>& path) : path_(path)
{
    // Places count from 1, so with three entries the target is path_[3].
    if (path_.Size()) target_ = path_[path_.Size()];
}

HRESULT QarUuidPathVisitor2::Visit(QarBaseUnknown* object)
{
    if (!object) return E_FAIL;
    const QarIUuid_var identified = object;
    const QarUuid* uuid = identified ? identified->GetUuid() : nullptr;
    if (!uuid) return S_OK;
    if (*uuid == target_) {
        result_ = object;
        return E_FAIL;
    }
    if (next_ > path_.Size() || *uuid != path_[next_]) return S_OK;
    ++next_;
    if (const QarIParmPublisher_var publisher = object) publisher->VisitChildren(this, 0);
    return E_FAIL;
}
