#pragma once

#include <string>

class QarUnicodeString;

// An 8-bit text: names of catalogs and keys, and what the lexer reads.
class QarString
{
  public:
    QarString() = default;
    QarString(const char* text) : text_(text ? text : "") {}
    QarString(const QarUnicodeString& text);
    explicit QarString(std::string text) : text_(std::move(text)) {}

    const char* CastToCharPtr() const { return text_.c_str(); }
    int GetLengthInChar() const { return static_cast<int>(text_.size()); }

    friend bool operator==(const QarString&, const QarString&) = default;

  private:
    std::string text_;
};
