#pragma once

#include "QarUnicodeString.h"

#include <utility>
#include <vector>

class QarZebTerm;

// Hears which numbers of a text lack their unit, while it is checked. Only the innermost one hears.
class QarZebMissingUnits
{
  public:
    struct Number {
        const QarZebTerm* term;
        QarUnicodeString unit;
    };

    QarZebMissingUnits() : outer_(std::exchange(innermost_, this)) {}
    QarZebMissingUnits(const QarZebMissingUnits&) = delete;
    ~QarZebMissingUnits() { innermost_ = outer_; }

    static bool AreHeard() { return innermost_; }
    static void Note(const QarZebTerm& number, const QarUnicodeString& unit)
    {
        if (innermost_) innermost_->numbers_.push_back({&number, unit});
    }

    const std::vector<Number>& Numbers() const { return numbers_; }

    // While it lives, nobody hears: only the user knows the unit.
    class Unclear
    {
      public:
        explicit Unclear(bool isUnclear = true) : outer_(innermost_)
        {
            if (isUnclear) innermost_ = nullptr;
        }
        Unclear(const Unclear&) = delete;
        ~Unclear() { innermost_ = outer_; }

      private:
        QarZebMissingUnits* const outer_;
    };

  private:
    static inline QarZebMissingUnits* innermost_ = nullptr;
    QarZebMissingUnits* const outer_;
    std::vector<Number> numbers_;
};
