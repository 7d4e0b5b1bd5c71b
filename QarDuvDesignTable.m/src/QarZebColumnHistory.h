#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"

#include <unordered_map>

// Where the columns of a sheet stood each time it was read. Tells which one was given another name, also when an undo
// has brought back a binding to a name that went long ago.
class QarZebColumnHistory
{
  public:
    void Note(const QarListValQarUnicodeString& names);
    // The column that came when this one went, and stands in its place. Empty for none.
    QarUnicodeString SuccessorOf(const QarUnicodeString& name) const;

  private:
    struct Stay {
        int place;
        unsigned since, until; // readings
    };

    std::unordered_map<QarUnicodeString, Stay> stays_;
    QarListValQarUnicodeString names_;
    unsigned reading_ = 0;
};
