#pragma once

#include <cstdint>

// Counts the changes of one thing. What was derived from several of them holds as long as their numbers stay, and so
// for sure as long as nothing at all has changed.
class QarZebChanges
{
  public:
    static std::uint64_t OfAll() { return all_; }

    void Note()
    {
        ++own_;
        ++all_;
    }
    unsigned Number() const { return own_; }

  private:
    static inline std::uint64_t all_ = 0;

    unsigned own_ = 0;
};
