#pragma once

#include "QarIList.h"
#include "QarIZebParm.h"

#include <cstdint>
#include <map>
#include <utility>

// The list as a text of the language makes it: List(3kg, "wall", Width). Values stand for themselves, objects of the
// document are called by their names. Where lists inside it are very deep or have very many items, "..." follows.
QarUnicodeString ShowList(const QarIList_var& list);

// Numbers that tell whether lists show something else than before, also behind "...". Takes each list once, however
// many hold it, so one object only serves until something changes.
class ListDigests
{
  public:
    std::uint64_t Of(const QarIList_var& list) { return Of(list, 0); }

  private:
    struct Known {
        QarIList_var list; // held, since another one could be made in its place
        std::uint64_t digest;
    };

    std::uint64_t Of(const QarIList_var& list, int level);

    std::map<std::pair<const QarBaseUnknown*, int>, Known> known_; // by list and level
};

// The list that is the parameter's value. Null for any other; a pointer only names its list.
QarIList_var ListIn(const QarIZebParm_var& parameter);
