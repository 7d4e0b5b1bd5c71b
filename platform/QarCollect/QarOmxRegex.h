#pragma once

#include "QarUnicodeString.h"

#include <regex>

// Looks for a pattern in a text. Its escape character is "/": /s is a blank, /w a letter, digit or "_", and /( the
// bracket itself. Groups, character classes, + and * are as everywhere.
class QarOmxRegex
{
  public:
    QarOmxRegex(const QarUnicodeString& pattern);

    // 1 when the pattern is found anywhere. The time grows with the length of the text, whatever it contains.
    int Search(const QarUnicodeString& text) const;

  private:
    std::wregex regex_;
};
