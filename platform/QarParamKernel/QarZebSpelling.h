#pragma once

#include "QarUnicodeString.h"

// Finds out which of the known names is meant by one that nothing has. All messages that tell it ask here.
class QarZebSpelling
{
  public:
    explicit QarZebSpelling(const QarUnicodeString& written) : written_(written), composed_(written.Composed()) {}

    // Whether one of the two could be meant by the other.
    bool IsLike(const QarUnicodeString& known) const;
    void Compare(const QarUnicodeString& known);
    // The one that differs in the case of its letters only; else the one in which two neighbours have changed places.
    // Empty when there is none, when it could be several, or when the name is written as it has to be.
    QarUnicodeString Found() const;
    // Whether one of them is written just so.
    bool IsKnown() const { return isKnown_; }

  private:
    struct Names {
        void Add(const QarUnicodeString& name);
        QarUnicodeString Only() const { return count == 1 ? first : QarUnicodeString(); }

        QarUnicodeString first;
        int count = 0; // of different ones
    };

    const QarUnicodeString written_, composed_;
    Names sameLetters_, swappedLetters_;
    bool isKnown_ = false;
};
