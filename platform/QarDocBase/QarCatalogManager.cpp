#include "QarICatalogManager.h"
#include "QarStartUps.h"

namespace
{
// All catalogs are in memory, so any start-up stands for its own.
class QarCatalogManager : public virtual QarICatalogManager
{
    QAR_CLASS(QarCatalogManager, QarBaseUnknown, QarICatalogManager)
  public:
    HRESULT RetrieveCatalog(const QarUnicodeString& catalog, const char*, QarBaseUnknown*& object) override
    {
        object = QarGive(QarBaseUnknown_var(QarStartUps::FindAny(catalog)));
        return object ? S_OK : E_FAIL;
    }
};
QAR_EXTENSION(QarCatalogManager, "QarContainer");
} // namespace
