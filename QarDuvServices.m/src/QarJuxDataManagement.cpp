/*
 * Tells whether an object's document is a product and which context number its storage gives. The
 * vault is asked first, and the file environment only if the vault gives 0; a document without
 * persistency keeps context 0. The environment variables are read once per process.
 */
#include "QarDocEnvManager.h"
#include "QarDocument.h"
#include "QarEnvironment.h"
#include "QarIPDMNomadNaming.h"
#include "QarIPrdPLMPersistency.h"
#include "QarJuxServices.h"
#include "QarZebContext.h"

#include <string_view>

namespace
{
// 0 for a document that isn't in the vault.
int VaultContext(QarDocument* document, const QarIPrdPLMPersistency_var& persistency)
{
    int state = 0;
    if (FAILED(persistency->GetVaultState(state))) return 0;
    // State 0 gives 4. State 1 gives 50 if the MORLAN5 environment finds an object for the
    // document, else 5; other states give 0 and so lead on to FileContext.
    if (state == 0) return 4;
    if (state != 1) return 0;
    const QarIPDMNomadNaming_var names = QarDocEnvManager::GetEnvironment("MORLAN5");
    QarBaseUnknown_var object;
    return names && SUCCEEDED(names->GetDocumentObject(document, object)) && object ? 50 : 5;
}

int FileContext(const QarDocument* document)
{
    static const QarUnicodeString given = QarGetEnv("ZEB_KZM_VERSION");
    const QarBaseUnknown_var environment = document->GetDocEnvironment();
    return environment && environment->IsAKindOf("File") ? QarZebContext::AtoI(given) : 0;
}
} // namespace

HRESULT QarJuxServices::GetPDMContext(const QarBaseUnknown_var& object, int& productFlag, int& context)
{
    static const bool isProductByClass = QarGetEnvValue("ZEB_KZMPRODUCT_EXPLOSED") == 0;

    productFlag = context = 0;
    const QarILinkableObject_var linkable = object;
    if (!linkable) return E_FAIL;
    QarDocument* document = QarZebParmServices::GetDocument(linkable);
    if (const QarIPrdPLMPersistency_var persistency = document) {
        int state = 0;
        productFlag = SUCCEEDED(persistency->GetProductState(state)) && state == 1;
        context = VaultContext(document, persistency);
        if (!context) context = FileContext(document);
    }
    // Replaces the persistency's answer, also for a document that has none.
    if (isProductByClass) productFlag = document && std::string_view(document->IsA()) == "QarProduct";
    return S_OK;
}
