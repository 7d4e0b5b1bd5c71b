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

void QarScriptError::FailMember(const QarUnicodeString& name, HRESULT status, std::size_t count)
{
    switch (status) {
    case DISP_E_MEMBERNOTFOUND:
        Fail("NoSuchMember", {name});
    case DISP_E_BADPARAMCOUNT:
        Fail("MemberArgumentCount", {name, QarUnicodeString::BuildFromNum(count, "%d")});
    case DISP_E_TYPEMISMATCH:
        Fail("TypeMismatch");
    case DISP_E_OVERFLOW:
        Fail("Overflow");
    case DISP_E_EXCEPTION:
        if (const QarVar<QarError> reason = QarTake(QarGetLastError(status)))
            throw ThrowSmartPtr(QarMake<QarScriptError>(reason->GetNLSDiagnostic()));
        [[fallthrough]];
    default:
        Fail("MemberFailed", {name, QarUnicodeString::BuildFromNum(status, "%x")});
    }
}
