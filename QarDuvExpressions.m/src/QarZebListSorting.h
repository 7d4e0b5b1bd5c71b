#pragma once

#include "QarIZebFunction.h"
#include "QarIZebParm.h"
#include "QarZebEvalContextSimple.h"

#include <vector>

// Finds the order in which a comparison of the language wants the items of a list. A merge sort that takes the left of
// two items only when it is lower: equal ones change places. No answer of the comparison loses an item.
class QarZebListSorting
{
  public:
    // Items that are no parameters reach the comparison through one that holds them.
    QarZebListSorting(const QarListValQarBaseUnknown_var& items, const QarIZebFunction_var& isLower);

    // Positions of the items, the lowest item's first. Compares no further once an error is recorded; the order then
    // means nothing.
    std::vector<int> Order();

  private:
    using Positions = std::vector<int>;

    void Merge(Positions& source, Positions& target, int low, int high);
    bool IsLower(int a, int b);

    std::vector<QarIZebParm_var> compared_;
    const QarIZebFunction_var isLower_;
    const QarZebEvalContextSimple context_{QarZebEvalContext::SourceExpression};
    // Used for all comparisons.
    QarListValQarBaseUnknown_var arguments_;
    QarIZebParm_var buffer_;
};
