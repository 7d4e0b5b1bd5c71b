#pragma once

#include "QarZebParseException.h"

#include <functional>

class QarZebMajordome;

QarUnicodeString QarZebChangeText(QarUnicodeString text, std::vector<QarZebTextChange> changes);

// In one line, and without the blanks that indent it. Texts and quoted names in it keep theirs.
QarUnicodeString QarZebWithSingleBlanks(const QarUnicodeString& text);

// The text as it is understood once each of its mistakes is mended as its message tells. Empty where only the user
// knows what he means, and where a note belongs to a change. `read` reads a text and gives its first mistake, which is
// deleted here, or null. Only rules and the like may have several lines.
QarUnicodeString QarZebMendText(const QarUnicodeString& text,
                                const std::function<QarZebParseError*(const QarUnicodeString&)>& read,
                                bool hasStatements = false);

// Has the mistake tell all changes that the statements of the text need, which the majordome has read: they belong
// together. None where one of them can't be understood. False when nothing about them has to change.
bool QarZebMendStatements(QarZebParseError& mistake, QarZebMajordome& names);

// Whether the message about the first mistake tells as much as the mended text.
bool QarZebTellsAll(const QarZebParseError& mistake, const QarUnicodeString& text, const QarUnicodeString& mended);
