/*
 * Hands out document environments by name: the file system is built in, others are instantiated as
 * components. The built-in one makes identifiers from paths and describes a document by its
 * identifier and file extension.
 */
#include "QarDocEnvManager.h"

#include "QarFileId.h"
#include "QarInstantiateComponent.h"
#include "QarLinkableNames.h"

namespace
{
// The file system. Others compare the name of this class.
class File : public virtual QarIDocEnvironment
{
    QAR_CLASS(File, QarBaseUnknown, QarIDocEnvironment)
  public:
    QarIDocId* GetDocId(const QarUnicodeString& path, const char*) override
    {
        return path.GetLengthInChar() ? QarGive(QarIDocId_var(QarMake<QarFileId>(path))) : nullptr;
    }
    HRESULT GetDescriptor(QarIDocId* id, QarDocDescriptor& descriptor) override
    {
        // Without an identifier the descriptor stays as it was.
        if (!id) return E_FAIL;
        descriptor = {id, GetFileExtensionName(id->GetPath())};
        return S_OK;
    }
};
} // namespace

QarIDocEnvironment_var QarDocEnvManager::GetEnvironment(const char* name)
{
    static auto* files = new QarIDocEnvironment_var(QarMake<File>()); // identifiers are asked after `main`, too
    if (std::string_view(name) == File::ClassName()) return *files;
    // Nothing is kept here for other names: each call asks for the component again.
    return QarInstantiateComponent<QarIDocEnvironment>(name);
}
