#pragma once

#include <cstdint>

// For whoever remembers where the values of parameters lie, to read and write them there. What was found holds as long
// as the version stays: each change that may lead somewhere else, or after which somebody would hear of a new value,
// makes a new one, for any parameter or variable. Values that are only overwritten stay where they are.
class QarZebValuePlaces
{
  public:
    static std::uint64_t Version() { return version_; }
    static void Change() { ++version_; }

  private:
    static inline std::uint64_t version_ = 1;
};
