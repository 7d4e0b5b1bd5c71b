#include "QarScriptError.h"

#include "QarMsgCatalog.h"

QarScriptError::QarScriptError(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    if (*key) text_ = QarGetNlsString("QarScriptError", key, parameters);
}

void QarScriptError::Fail(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    throw ThrowSmartPtr(QarMake<QarScriptError>(key, parameters));
}
