#pragma once

#include "QarZebParseException.h"

// What is told about a mistake in a text, and the changes of the text that it tells. Without any, only the user knows
// what he means. Empty where no way out is known.
struct QarZebWayOut {
    QarZebWayOut(const QarUnicodeString& message = "", std::vector<QarZebTextChange> changes = {})
        : message(message), changes(std::move(changes))
    {
    }
    explicit operator bool() const { return message.GetLengthInChar(); }

    QarUnicodeString message;
    std::vector<QarZebTextChange> changes;
    QarUnicodeString note; // where the changed text does something else in rare cases
};
