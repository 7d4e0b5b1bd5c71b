#include "QarZebParseErrors.h"

#include "QarKernelText.h"

QarZebKernelParseError::QarZebKernelParseError(int line)
    : QarZebParseException(new QarZebParseError("", line, QarZeb::True), QarJUXErrorSeverity::Error)
{
}

void QarZebKernelParseError::SetMsg(const QarUnicodeString& first, const QarUnicodeString& second)
{
    SetText(QarKernelText(IsA(), {first, second}));
}
