#include "QarScriptReferences.h"

#include "QarScriptUtilities.h"

HRESULT GetScriptServices(QarIScriptServices_var&) { return E_NOTIMPL; }
HRESULT QarScriptMemoryRef::CreateReference(const char*, QarIScriptReference_var&) { return E_NOTIMPL; }
HRESULT QarScriptDocumentRef::CreateReference(QarDocument*, QarIScriptReference_var&) { return E_NOTIMPL; }
HRESULT QarScriptDirectoryRef::CreateReference(const QarUnicodeString&, QarIScriptReference_var&) { return E_NOTIMPL; }
HRESULT QarScriptQarVBARef::CreateReference(const QarUnicodeString&, QarIScriptReference_var&) { return E_NOTIMPL; }
HRESULT QarScriptUtilities::FindFunction(const QarIScriptProgram_var&, const QarUnicodeString&, QarIScriptFunction_var&)
{
    return E_NOTIMPL;
}
HRESULT QarScriptUtilities::ExecuteReference(const QarIScriptReference_var&, int, int) { return E_NOTIMPL; }
void QarScriptUtilities::RunErrorPanel(HRESULT, QarDialog*) {}
