#pragma once

#include "QarUnicodeString.h"

#include <cstdint>

// Tells whether much is the same as before, without keeping it. Documents store such numbers. Not for what somebody
// could forge.
class QarQuickDigest
{
  public:
    void Add(std::uint64_t value) { digest_ = (digest_ ^ (value + 1)) * 0x100000001b3; } // FNV-1a
    void Add(const QarUnicodeString& text)
    {
        for (const char16_t unit : text.Units()) Add(unit);
    }
    std::uint64_t Value() const { return digest_; }

  private:
    std::uint64_t digest_ = 0;
};
