/*
 * Keeps an error's record and its message in step: the constructor and SetText both make the
 * message from the record by errmsg.
 */
#include "QarZebParseException.h"

#include "QarMsgCatalog.h"

QarZebParseException::QarZebParseException(QarZebParseError* error, int severity)
    : QarDuvError("", NULL_var, severity, " ", " "), error_(error)
{
    SetMessage(errmsg(*error_));
}

// Clones the record, since each exception deletes its own.
QarZebParseException::QarZebParseException(const QarZebParseException& other)
    : QarBaseUnknown(other), QarDuvError(other), error_(other.error_->Clone())
{
}

QarUnicodeString QarZebParseException::errmsg(const QarZebParseError& error)
{
    if (error.line < 1) return error.text;
    return QarGetNlsString("QarParamKernel", "ParseErrorLine", {QarNumberText(error.line), error.text});
}

void QarZebParseException::SetText(const QarUnicodeString& text)
{
    error_->text = text;
    SetMessage(errmsg(*error_));
}
