#include "QarJuxVBScript.h"

#include "QarJuxScriptServices.h"

QarJuxVBScript::QarJuxVBScript() {}
QarJuxVBScript::~QarJuxVBScript() {}
HRESULT QarJuxVBScript::Run(int) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::GetScriptText(QarUnicodeString&) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::SetScriptText(const QarUnicodeString&) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::GetCompleteScriptText(QarUnicodeString&) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::GetEntryPoint(QarUnicodeString&) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::SetEntryPoint(const QarUnicodeString&) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::GetArgumentsString(QarUnicodeString&) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::SetArgumentsString(const QarUnicodeString&) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::GetParameters(VARIANT*&, int&) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::SetParameters(VARIANT*, int) { return E_NOTIMPL; }
HRESULT QarJuxVBScript::GetErrorInfo(QarIJuxVBScriptError*&) { return E_NOTIMPL; }

VARIANT* BuildVariantArgumentsList(int, const QarListValQarBaseUnknown_var&, const QarListValQarUnicodeString&)
{
    return nullptr;
}
void FillArguments(const QarIJuxVBScript_var&, int, QarListValQarUnicodeString*, QarListValQarBaseUnknown_var*) {}
int ExtractArguments(const QarUnicodeString&, QarListValQarUnicodeString&) { return 0; }
QarBaseDispatch* GetBaseDispatch(const QarBaseUnknown_var&) { return nullptr; }
void _RunWithArgs_(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {}
