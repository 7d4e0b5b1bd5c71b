#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"

#include <unordered_map>

// Where the columns of a sheet stood each time it was read. Tells the new name of a renamed column, also when an undo
// has brought back a binding to a name that the sheet lost long ago.
class QarZebColumnHistory
{
  public:
    void Note(const QarListValQarUnicodeString& names);
    // The column that came when this one went, and stands in its place. Empty for none.
    QarUnicodeString SuccessorOf(const QarUnicodeString& name) const;

  private:
    struct Stay {
        int place;
        unsigned since, until; // the first and the last reading with the column, counted from 1
    };

    std::unordered_map<QarUnicodeString, Stay> stays_;
    QarListValQarUnicodeString names_;
    unsigned reading_ = 0;
};
