#pragma once

#include <cstdint>
#include <utility>

// For whoever remembers what a list has. As long as its number stays, entries have only joined at the end. Lists that
// are copies have numbers of their own.
class QarListEdition
{
  public:
    QarListEdition() = default;
    QarListEdition(const QarListEdition&) {}
    QarListEdition(QarListEdition&& other) noexcept : number_(std::exchange(other.number_, unasked)) {}
    QarListEdition& operator=(QarListEdition other) noexcept
    {
        number_ = other.number_;
        return *this;
    }

    // 0 when an entry may change at any time.
    std::uint64_t Number() const
    {
        if (number_ == unasked) number_ = ++last_;
        return number_;
    }

    // For the list

    void End()
    {
        if (number_) number_ = unasked;
    }
    // Somebody was given an entry to write, and can do so at any time.
    void GiveUp() { number_ = 0; }

  private:
    static constexpr std::uint64_t unasked = 1;
    static inline std::uint64_t last_ = unasked;

    mutable std::uint64_t number_ = unasked;
};
