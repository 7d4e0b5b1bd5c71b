#pragma once

#include "CellPlace.h"

#include <algorithm>
#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

// Finds the ranges of a worksheet that contain a cell.
//
// The worksheet is covered with tiles of every size, doubling in height and in width. A range stands at the smallest
// size of which at most two tiles cover it in each direction; a cell looks at one tile of each size in use.
class RangeIndex
{
  public:
    void Add(const CellRange& range, int id);

    // Calls visit(id) for each range with the cell, and takes out those for which that is true.
    template <class Visitor>
    void Visit(CellPlace place, Visitor visit)
    {
        for (const Size& size : sizes_) {
            const auto tile = tiles_.find(Key(size, place.row >> size.height, place.column >> size.width));
            if (tile == tiles_.end()) continue;
            steps_ += static_cast<std::int64_t>(tile->second.size());
            std::erase_if(tile->second,
                          [&](const Entry& entry) { return entry.range.Contains(place) && visit(entry.id); });
        }
    }
    // Ranges looked at so far: a crafted file could make that endless.
    std::int64_t Steps() const { return steps_; }

  private:
    struct Size {
        int height = 0, width = 0; // powers of 2
        friend bool operator==(const Size&, const Size&) = default;
    };
    struct Entry {
        CellRange range;
        int id = 0;
    };
    static std::uint64_t Key(const Size& size, std::uint64_t row, std::uint64_t column)
    {
        return ((row << 16 | column) << 8 | size.height) << 8 | size.width;
    }

    std::unordered_map<std::uint64_t, std::vector<Entry>> tiles_;
    std::vector<Size> sizes_;
    std::int64_t steps_ = 0;
};
