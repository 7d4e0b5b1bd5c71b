#pragma once

#include "QarUnicodeString.h"

#include <cstdint>

// A moment in seconds, or none. Shown in local time.
class QarTime
{
  public:
    QarTime() = default;
    explicit QarTime(std::int64_t seconds) : seconds_(seconds), valid_(true) {} // since 1970 UTC
    QarTime(int year, int month, int day, int hour, int minute, int second);    // local

    // Not 0: valid.
    int GetStatus() const { return valid_; }
    // As strftime; empty for no time.
    QarUnicodeString Format(const char* format) const;

  private:
    std::int64_t seconds_ = 0;
    bool valid_ = false;
};

// Local date and time in days since 30 December 1899; the fraction is the time of day.
double QarGetCurrentDate();
