/*
 * Makes programs from the texts that a store reads, and finds the store behind a reference. The
 * engine has no fields of its own: what it gives depends on the reference alone.
 */
#include "QarScriptStore.h"

#include "QarScriptProgram.h"

HRESULT QarScriptStore::FindProgram(const QarUnicodeString& name, QarIScriptProgram_var& program)
{
    // Cleared first, so that a failed read doesn't leave the caller with a former program.
    program = NULL_var;
    QarUnicodeString text;
    if (!Read(name, text)) return E_FAIL;
    program = QarMake<QarScriptProgram>(name, text, HasFiles());
    return S_OK;
}

// The engine leads from references to stores

namespace
{
class QarScriptEngine : public virtual QarIScriptServices, public virtual QarIScriptEngine
{
    QAR_CLASS(QarScriptEngine, QarBaseUnknown, QarIScriptServices, QarIScriptEngine)
  public:
    HRESULT GetEngine(QarIScriptEngine_var& engine) override { return engine = this, S_OK; }
    HRESULT FindStore(const QarIScriptReference_var& reference, QarIScriptStore_var& store) override;
    // A store is made with its reference.
    HRESULT MakeStore(const QarIScriptReference_var& reference, QarIScriptStore_var& store) override
    {
        return FindStore(reference, store);
    }
};

HRESULT QarScriptEngine::FindStore(const QarIScriptReference_var& reference, QarIScriptStore_var& store)
{
    // A reference of another kind gives null here, and ends in `E_FAIL` just as a store that
    // doesn't exist.
    auto* found = QarCast<QarScriptStore>(reference);
    store = found && found->Exists() ? found : nullptr;
    return store ? S_OK : E_FAIL;
}
} // namespace

HRESULT GetScriptServices(QarIScriptServices_var& services) { return services = QarMake<QarScriptEngine>(), S_OK; }
