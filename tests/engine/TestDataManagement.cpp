#include "TestDataManagement.h"

#include "QarDocEnvManager.h"
#include "QarDocument.h"

namespace
{
class ManagedId : public virtual QarIDocId
{
    QAR_CLASS(ManagedId, QarBaseUnknown, QarIDocId)
  public:
    explicit ManagedId(const QarUnicodeString& name) : name_(name) {}
    QarBaseUnknown_var GetEnvironment() override { return QarDocEnvManager::GetEnvironment("MORLAN5"); }
    QarUnicodeString GetPath() override { return name_; }

  private:
    QarUnicodeString name_;
};
} // namespace

QarIDocId* MORLAN5::GetDocId(const QarUnicodeString& path, const char*)
{
    return path.SearchSubString("vault:") == 0 ? QarGive(QarIDocId_var(QarMake<ManagedId>(path))) : nullptr;
}

HRESULT MORLAN5::GetDocumentObject(QarDocument* document, QarBaseUnknown_var& object)
{
    if (document == known) object = document->Root();
    return S_OK;
}
