#include "QarScriptError.h"

#include "QarBaseDispatch.h"
#include "QarMsgCatalog.h"

QarScriptError::QarScriptError(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    if (*key) text_ = QarGetNlsString("QarScriptError", key, parameters);
}

void QarScriptError::Fail(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    throw ThrowSmartPtr(QarMake<QarScriptError>(key, parameters));
}

void QarScriptError::FailMember(const QarUnicodeString& name, HRESULT status)
{
    if (status == DISP_E_MEMBERNOTFOUND) Fail("NoSuchMember", {name});
    const QarVar<QarError> reason = QarTake(QarGetLastError(status));
    if (status == DISP_E_EXCEPTION && reason) throw ThrowSmartPtr(QarMake<QarScriptError>(reason->GetNLSDiagnostic()));
    Fail("MemberFailed", {name, QarUnicodeString::BuildFromNum(status, "%x")});
}
