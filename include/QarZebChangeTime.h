#pragma once

#include <cstdint>

// When something has changed last. What was derived from several such things holds as long as none of them has changed
// since. Time goes by with every change of any of them.
class QarZebChangeTime
{
  public:
    static std::uint64_t Now() { return now_; }

    void Note() { last_ = ++now_; }
    bool IsAfter(std::uint64_t time) const { return last_ > time; }

  private:
    static inline std::uint64_t now_ = 0;

    std::uint64_t last_ = 0;
};
