/*
 * Fills parse errors with catalog texts.
 */
#include "QarZebParseErrors.h"

#include "QarMsgCatalog.h"

QarZebKernelParseError::QarZebKernelParseError(int line)
    : QarZebParseException(new QarZebParseError("", line, QarZeb::True), QarJUXErrorSeverity::Error)
{
}

// Not done by the constructor above, where the object isn't yet of the derived class.
void QarZebKernelParseError::SetMsg(const QarUnicodeString& first, const QarUnicodeString& second)
{
    SetText(QarGetNlsString("QarParamKernel", IsA(), {first, second}));
}
