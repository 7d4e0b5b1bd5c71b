#pragma once

#include "QarBaseUnknown.h"
#include "QarListVal.h"

#include <algorithm>
#include <vector>

// The parameters on which an expression has run last. A relation gives the same list each time, whose edition tells at
// once that it still has them.
class QarZebLastArguments
{
  public:
    bool Are(const QarListValQarBaseUnknown_var& arguments)
    {
        const bool isSameList = edition_ && edition_ == arguments.Edition().Number() && count_ == arguments.Size();
        return isSameList || AreIn(arguments);
    }
    void Take(const QarListValQarBaseUnknown_var& arguments)
    {
        parameters_.assign(arguments.begin(), arguments.end());
        Note(arguments);
    }

  private:
    bool AreIn(const QarListValQarBaseUnknown_var& arguments)
    {
        const auto isSame = [](const QarBaseUnknown* last, const QarBaseUnknown* given) { return last == given; };
        if (!std::ranges::equal(parameters_, arguments, isSame)) return false;
        Note(arguments);
        return true;
    }
    void Note(const QarListValQarBaseUnknown_var& arguments)
    {
        edition_ = arguments.Edition().Number();
        count_ = arguments.Size();
    }

    std::vector<const QarBaseUnknown*> parameters_; // not held
    std::uint64_t edition_ = 0;                     // 0: of a list that may change at any time
    int count_ = 0;
};
