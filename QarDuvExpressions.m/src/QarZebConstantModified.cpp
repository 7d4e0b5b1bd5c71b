#include "QarZebConstantModified.h"

#include "QarMsgCatalog.h"

QarZebConstantModified::QarZebConstantModified(const QarUnicodeString& kind, const QarUnicodeString& name, int position,
                                               int line)
    : QarZebParseException(new QarZebParseError("", line, QarZeb::True), QarJUXErrorSeverity::Error)
{
    SetText(QarGetNlsString("QarZebErrors", ClassName(), {QarNumberText(position), kind, name}));
}
