/*
 * Prefers an error's own text and falls back on the base class's message when that is empty.
 */
#include "QarJUXError.h"

QarUnicodeString QarJUXError::GetNLSMessage() const
{
    const QarUnicodeString text = ToString();
    return text.GetLengthInChar() ? text : QarError::GetNLSMessage();
}
