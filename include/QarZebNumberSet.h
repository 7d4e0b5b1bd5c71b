#pragma once

#include <array>
#include <cstdint>
#include <memory>

// Numbers from 0. Sets that are made from each other share what they have in common, so that each costs little, however
// many numbers it has.
class QarZebNumberSet
{
  public:
    bool IsEmpty() const { return !root_; }
    bool Contains(unsigned number) const
    {
        const Part* part = root_.get();
        unsigned word = number / 64;
        for (; part && word; word = Above(word)) part = part->rest[IsRight(word)].get();
        return part && (part->members & Bit(number));
    }
    void Add(unsigned number) { root_ = With(root_, number / 64, Bit(number)); }
    void Add(const QarZebNumberSet& other) { root_ = Unite(root_, other.root_); }

  private:
    struct Part;
    using Pointer = std::shared_ptr<const Part>;
    // Has 64 numbers, and leads to two parts for the others.
    struct Part {
        std::uint64_t members = 0;
        std::array<Pointer, 2> rest;

        bool operator==(const Part&) const = default;
    };

    // Which way the word is from a part that doesn't have it, and its place among those there.
    static bool IsRight(unsigned word) { return word % 2 == 0; }
    static unsigned Above(unsigned word) { return (word - 1) / 2; }
    static std::uint64_t Bit(unsigned number) { return std::uint64_t(1) << number % 64; }

    static Pointer With(const Pointer& part, unsigned word, std::uint64_t bit)
    {
        Part changed = part ? *part : Part();
        if (word)
            changed.rest[IsRight(word)] = With(changed.rest[IsRight(word)], Above(word), bit);
        else
            changed.members |= bit;
        return std::make_shared<const Part>(std::move(changed));
    }

    static Pointer Unite(const Pointer& a, const Pointer& b)
    {
        if (a == b || !b) return a;
        if (!a) return b;
        Part both{a->members | b->members, {Unite(a->rest[0], b->rest[0]), Unite(a->rest[1], b->rest[1])}};
        if (both == *a) return a; // shared again from here on
        return std::make_shared<const Part>(std::move(both));
    }

    Pointer root_;
};
