#pragma once

#include "QarZebValuePlaces.h"

#include <cstdint>

// The changes of one thing that rows of steps were made from, a node or its signature. A row holds as long as the
// version stays. What isn't in a row yet may change without a new one: trees are built all the time.
class QarZebChanges
{
  public:
    static std::uint64_t Version() { return version_; }

    void EnterRow() { isInRow_ = true; }
    void Note()
    {
        if (!isInRow_) return;
        isInRow_ = false; // until a new row has it: all are outdated
        ++version_;
        QarZebValuePlaces::Change();
    }

  private:
    static inline std::uint64_t version_ = 1;

    bool isInRow_ = false;
};
