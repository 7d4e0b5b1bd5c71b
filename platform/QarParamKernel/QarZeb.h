#pragma once

#include <concepts>

namespace QarZeb
{
// One byte, made from `bool` and nothing else, and an overload of its own beside `int` and `double`.
class Boolean
{
  public:
    constexpr Boolean() = default;
    template <std::same_as<bool> Value>
    constexpr Boolean(Value value) : value_(value)
    {
    }
    constexpr operator bool() const { return value_; }

  private:
    bool value_ = false;
};

// X11 has macros of these names: include its headers after this one.
inline constexpr Boolean True = true;
inline constexpr Boolean False = false;

// Stands around names that are no identifiers.
inline constexpr char encadreKanji_ = '`';
} // namespace QarZeb
