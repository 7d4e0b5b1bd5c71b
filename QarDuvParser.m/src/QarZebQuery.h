#pragma once

#include "QarZebListText.h"
#include "QarZebWayOut.h"
#include "QarZebWords.h"

#include <vector>

// What other languages ask about the items of lists within a value, as in sum(m for m in Masses if m > 1kg). Here
// methods of a list tell that, or a loop, which only a rule can have.
struct QarZebQuery {
    struct Item {
        QarUnicodeString name, list;
    };
    // The part with the items at a place of their lists, which are in the same order.
    static QarUnicodeString AtPlace(const QarUnicodeString& place, const std::vector<Item>& items,
                                    const std::vector<QarZebListText>& lists, const QarUnicodeString& part);

    QarUnicodeString function;  // such as "sum", "all" and "list". Others take a list here, too
    QarUnicodeString value;     // for each item
    std::vector<Item> items;    // from several lists at once
    QarUnicodeString condition; // for those that count. May be empty

    // What to write instead of these words of the text that the majordome has read. Empty when that can't be told.
    QarZebWayOut Instead(QarZebMajordome& names, const QarZebWords& words, std::size_t begin, std::size_t end) const;
};
