/*
 * Resolves an identifier as seen from a source document, then lets the file environment describe
 * the file.
 */
#include "QarDocLocatorManager.h"

#include "QarDocEnvManager.h"
#include "QarFileId.h"
#include "QarFiles.h"

QarDocLocatorManager* QarDocLocatorManager::GetDocLocatorManager()
{
    static QarDocLocatorManager manager;
    return &manager;
}

HRESULT QarDocLocatorManager::Retrieve(QarIDocId* id, QarIDocId* source, void*, QarDocDescriptor& descriptor)
{
    if (!id) return E_FAIL;
    const QarUnicodeString path = QarFileId::Locate(id->GetPath(), source);
    // The located path counts only if a file is there; otherwise the descriptor stays untouched.
    if (QarFileAccess(path, 0) != 0) return E_FAIL;
    const QarIDocId_var found = QarMake<QarFileId>(path);
    return QarDocEnvManager::GetEnvironment("File")->GetDescriptor(found, descriptor);
}
