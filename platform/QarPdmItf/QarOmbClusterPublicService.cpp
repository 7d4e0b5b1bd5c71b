/*
 * Supplies a session context and asks a plug for its owner, recording a failed answer as the last
 * error.
 */
#include "QarOmbClusterPublicService.h"

#include "QarError.h"
#include "QarOmbSessionContextFactory.h"

namespace
{
class SessionContext : public virtual QarBaseUnknown
{
    QAR_CLASS(SessionContext, QarBaseUnknown)
};
} // namespace

QarOmbSessionContextFactory* QarOmbSessionContextFactory::GetSessionContextFactory()
{
    // Made at the first call and shared by all later ones; callers must not delete it.
    static QarOmbSessionContextFactory factory;
    return &factory;
}

QarBaseUnknown* QarOmbSessionContextFactory::GetDefaultSessionContext() { return new SessionContext; }

HRESULT QarOmbClusterPublicService::GetOwnerForPlug(QarIOmiClusterPlug* plug, QarBaseUnknown_var& owner)
{
    const HRESULT status = plug->GetOwner(owner);
    const auto failure = QarMake<QarError>();
    if (FAILED(status)) QarError::QarSetLastError(status, failure);
    return status;
}
