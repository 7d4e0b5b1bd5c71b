#pragma once

#include "QarZebValuePlaces.h"

#include <cstdint>

// Notes the changes of a node of an expression tree, or of a signature. Rows of steps (QarZebStepRow) are made from
// these, and are outdated once the version is another one. What isn't in a row yet changes without a new version, since
// trees are built all the time.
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
