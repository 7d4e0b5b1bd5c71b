#pragma once

#include "QarUnicodeString.h"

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

    // One that isn't needed changes nothing.
    explicit QarZebMissingUnits(bool isNeeded = true) : outer_(innermost_)
    {
        if (isNeeded) innermost_ = this;
    }
    QarZebMissingUnits(const QarZebMissingUnits&) = delete;
    ~QarZebMissingUnits() { innermost_ = outer_; }

    static bool AreHeard() { return innermost_; }
    static void Note(const QarZebTerm& number, const QarUnicodeString& unit)
    {
        if (innermost_) innermost_->numbers_.push_back({&number, unit});
    }

    const std::vector<Number>& Numbers() const { return numbers_; }

  private:
    static inline QarZebMissingUnits* innermost_ = nullptr;
    QarZebMissingUnits* const outer_;
    std::vector<Number> numbers_;
};
