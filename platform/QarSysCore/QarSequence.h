#pragma once

#include <utility>
#include <vector>

class QarBaseUnknown;

// A row of items that is handed over as a whole. Counts from 0.
template <class Item>
class QarSequence
{
  public:
    QarSequence() = default;
    explicit QarSequence(std::vector<Item> items) : items_(std::move(items)) {}

    unsigned length() const { return static_cast<unsigned>(items_.size()); }
    Item& operator[](unsigned index) { return items_[index]; }
    const Item& operator[](unsigned index) const { return items_[index]; }
    const Item* data() const { return items_.data(); }

    friend bool operator==(const QarSequence&, const QarSequence&) = default;

  private:
    std::vector<Item> items_;
};

using _SEQUENCE_octet = QarSequence<unsigned char>;
using _SEQUENCE_QarBaseUnknown_ptr = QarSequence<QarBaseUnknown*>; // null allowed, without references
