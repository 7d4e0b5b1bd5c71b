#include "QarObjectExternalDocumentSource.h"

#include "QarDocEnvManager.h"

static QarIExternalSourceControl_var DataManagement() { return QarDocEnvManager::GetEnvironment("MORLAN5"); }

HRESULT QarObjectExternalDocumentSource::IsSynchronized(unsigned short flag)
{
    const QarIExternalSourceControl_var product = DataManagement();
    return product ? product->IsSynchronized(flag) : E_FAIL;
}

HRESULT QarObjectExternalDocumentSource::Synchronize(unsigned short flag)
{
    const QarIExternalSourceControl_var product = DataManagement();
    return product ? product->Synchronize(flag) : E_FAIL;
}
