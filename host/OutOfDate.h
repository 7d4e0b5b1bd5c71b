#pragma once

#include "QarISpecObject.h"

#include <unordered_set>
#include <vector>

class QarDocument;

// Tells the user which values wait for the next update, though something that they depend on has changed.
class OutOfDate
{
  public:
    explicit OutOfDate(const QarDocument& document) : document_(document) {}

    void Tell();
    // Leaves out those that were out of date at the last call.
    void TellOfNew();

  private:
    using Names = std::vector<QarUnicodeString>;

    Names Find() const;

    const QarDocument& document_;
    std::unordered_set<QarUnicodeString> known_;
    unsigned marksWhenFound_ = 0; // as QarSpecUpdate counts them
};
