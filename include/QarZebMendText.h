#pragma once

#include "QarZebParseException.h"

#include <functional>

QarUnicodeString QarZebChangeText(QarUnicodeString text, std::vector<QarZebTextChange> changes);

// The text as it is understood once each of its mistakes is mended as its message tells. Empty where only the user
// knows what he means. `read` reads a text and gives its first mistake, which is deleted here, or null.
QarUnicodeString QarZebMendText(const QarUnicodeString& text,
                                const std::function<QarZebParseError*(const QarUnicodeString&)>& read);

// Whether the message about the first mistake tells as much as the mended text.
bool QarZebTellsAll(const QarZebParseError& mistake, const QarUnicodeString& text, const QarUnicodeString& mended);
