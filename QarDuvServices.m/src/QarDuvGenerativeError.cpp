#include "QarDuvGenerativeError.h"

#include "QarMsgCatalog.h"

QarDuvGenerativeError::QarDuvGenerativeError(const QarUnicodeString&, const QarISpecObject_var& feature,
                                             const QarUnicodeString& key)
    : QarDuvError(QarGetNlsString("QarDuvGenerativeErrors", "MainMessageGenerativeParser", {"??"}), feature,
                  QarJUXErrorSeverity::Error, key, " ")
{
}
