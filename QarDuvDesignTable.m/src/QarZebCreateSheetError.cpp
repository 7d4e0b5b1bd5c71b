/*
 * Hands blank texts to the base error and keeps the id.
 */
#include "QarZebCreateSheetError.h"

QarZebCreateSheetError::QarZebCreateSheetError(const QarBaseUnknown_var& source, ErrorID id)
    : QarDuvError(" ", source, QarJUXErrorSeverity::Error, " ", " "), id_(id)
{
}
