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
    // For a document that was just opened, and whose tables have followed their files.
    explicit SheetWatch(const QarISpecObject_var& root);

    // Whether others have saved some since the tables last followed them. Has to be asked before each command, also
    // before one that then leaves them as they are: later, nobody can tell what the document itself has written.
    bool AreChanged();
    // Those that AreChanged has found, once they are written. The user hears of those that can't be followed.
    void Follow();

  private:
    struct Changed {
        QarIDesignTable_var table;
        QarFileState state = {};
        // When the file was first and last seen in this state.
        std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now(), seen = since;
    };

    static QarFileState LookClosely(const QarUnicodeString& file);
    bool IsChanged(const QarIDesignTable_var& table);
    void WaitUntilWritten();

    const QarISpecObject_var root_;
    std::unordered_map<const void*, QarFileState> followed_; // by table: the state that it has followed, or tried to
    std::vector<Changed> changed_;
};
