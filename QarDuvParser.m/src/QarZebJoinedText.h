#pragma once

#include "QarUnicodeString.h"

class QarZebMajordome;

// What gives a text here that is made of fixed parts and values: "M" + Size + "x" + Length
class QarZebJoinedText
{
  public:
    void Write(const QarUnicodeString& part) { part_ += part; }
    // As it has to stand there.
    void Join(const QarUnicodeString& value);
    QarUnicodeString Own() const;

  private:
    QarUnicodeString own_, part_; // the part isn't in it yet
};

// A value as it has to stand between texts where other languages join plain numbers: Width/1mm. The unit is the one
// with which the text behind it begins, as in Width & " in", or else that which `print` shows.
QarUnicodeString QarZebValueInText(const QarUnicodeString& value, const QarUnicodeString& behind,
                                   QarZebMajordome& names);
