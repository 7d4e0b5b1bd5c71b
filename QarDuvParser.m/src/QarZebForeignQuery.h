#pragma once

#include "QarZebQuery.h"

// Finds what other languages ask about the items of lists: all(w > 3mm for w in Walls), Walls.every(w => w > 3mm) and
// Thread in ["M6", "M8"]
class QarZebForeignQuery
{
  public:
    // For the text that the majordome has read.
    explicit QarZebForeignQuery(QarZebMajordome& names);

    // For an "in" that stands there, or a bracket with a loop around that word. Empty
    // for anything else.
    QarZebWayOut InsteadOf(std::size_t word) const;
    // For a loop through several lists, up to the end of its block: for n, m in zip(Counts, Masses): Total += n*m
    QarZebWayOut InsteadOfPairs(std::size_t loop, std::size_t end) const;

  private:
    QarZebWayOut InsteadOfMembership(std::size_t in) const;
    QarZebWayOut InsteadOfGenerator(std::size_t bracket) const;
    QarZebWayOut InsteadOfArrow(std::size_t bracket) const;
    std::vector<QarZebQuery::Item> Items(std::size_t begin, std::size_t end) const;

    QarZebMajordome& names_;
    const QarZebWords words_;
};
