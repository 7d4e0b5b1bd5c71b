#pragma once

#include "QarUnicodeString.h"
#include "QarZebCppParseType.h"

#include <string>

// Cuts a text into words. Positions are those of its characters.
class QarZebScanner
{
  public:
    explicit QarZebScanner(const QarUnicodeString& text);
    QarZebScanner(const QarZebScanner&) = delete;
    QarZebScanner& operator=(const QarZebScanner&) = delete;
    ~QarZebScanner();

    // The kind of the next word, one of the grammar's tokens; 0 at the end.
    int NextWord(QarZebCppParseType& word);

  private:
    QarZebScanner();

    std::string text_; // one byte for each character, and the two zeros that flex wants
    void* flex_ = nullptr;
};
