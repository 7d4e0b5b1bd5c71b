#pragma once

#include "QarFileState.h"
#include "QarIDesignTable.h"
#include "QarISpecObject.h"

#include <chrono>
#include <unordered_map>
#include <vector>

// The files behind the design tables of a document. Others save them at any time, and nothing watches them here: the
// engine's own watch needs an application that goes on while the user thinks.
class SheetWatch
{
  public:
    // For a document that was just opened: its tables have followed their files, or told why not.
    explicit SheetWatch(const QarISpecObject_var& root);

    // Whether others have saved some since the tables last followed them.
    bool AreChanged();
    // Those that AreChanged has found, once they are written. The user hears of those that can't be followed.
    void Follow();
    // The tables stay as they are, which the user hears once.
    void LeaveForLater();

  private:
    struct Changed {
        QarIDesignTable_var table;
        QarFileState state = {};
        // When the file was first and last seen in this state.
        std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now(), seen = since;
    };

    using States = std::unordered_map<QarUnicodeString, QarFileState>; // by the path of the file

    static QarFileState Look(const QarUnicodeString& file);
    bool IsChanged(const QarIDesignTable_var& table);
    void WaitUntilWritten();

    const QarISpecObject_var root_;
    States failed_; // in which a table couldn't follow the file
    States left_;   // of which the user knows that tables follow later
    std::vector<Changed> changed_;
};
