#pragma once

#include "QarIZebType.h"
#include "QarZebWayOut.h"

#include <functional>

class QarZebMajordome;

// A text that can't be read on.
struct QarZebUnreadText {
    QarZebMajordome& names;
    const QarUnicodeString &text, &scanned; // as for QarZebReading
    int start, end;                         // of what the user typed
    int wrong;                              // where the word is that can't stand there
    std::function<bool(int)> isExpected;    // whether a word of that kind could stand there
    QarIZebType_var result;                 // that the whole has to give. Null for any
};

// What is wrong with a text, and the way out. Often another word is to blame than the one that can't be read.
struct QarZebMistake {
    int position;
    QarZebWayOut wayOut;

    static QarZebMistake Find(const QarZebUnreadText& unread);
};
