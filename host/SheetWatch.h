#pragma once

#include "QarIDesignTable.h"
#include "QarISpecObject.h"

#include <chrono>
#include <cstdint>
#include <unordered_map>
#include <vector>

// The files behind the design tables of a document. Others save them at any time, and nothing watches them here: the
// engine's own watch needs an application that goes on while the user thinks.
class SheetWatch
{
  public:
    // For a document that was just opened, and whose tables have followed their files.
    explicit SheetWatch(const QarISpecObject_var& root);

    // Whether others have saved some since the tables last followed them. Has to be asked before each command, also
    // before one that then leaves them as they are: later, nobody can tell what the document itself has written.
    bool AreChanged();
    // Those that AreChanged has found, once they are written. The user hears of those that can't be followed.
    void Follow();

  private:
    // The state of a file. The initial one means that there is no file that can be read.
    struct State {
        bool operator==(const State&) const = default;

        std::int64_t date = 0, size = -1; // in nanoseconds and bytes
    };
    struct Changed {
        QarIDesignTable_var table;
        State state = {};
        // When the file was first and last seen in this state.
        std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now(), seen = since;
    };

    static State Look(const QarUnicodeString& file);
    static State LookClosely(const QarUnicodeString& file);
    bool IsChanged(const QarIDesignTable_var& table);
    void WaitUntilWritten();

    const QarISpecObject_var root_;
    std::unordered_map<const void*, State> followed_; // by table: the state that it has followed, or tried to
    std::vector<Changed> changed_;
};
