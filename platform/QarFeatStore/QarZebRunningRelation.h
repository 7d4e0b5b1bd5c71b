#pragma once

#include "QarBaseUnknown.h"
#include "QarIExecLogEnv.h"

#include <utility>

// Lives while the text of a relation runs, which makes all changes meanwhile. They don't mark the relation itself for
// the next update, though it may read what it changes.
class QarZebRunningRelation
{
  public:
    explicit QarZebRunningRelation(const QarBaseUnknown* relation) : former_(std::exchange(current_, relation)) {}
    QarZebRunningRelation(const QarZebRunningRelation&) = delete;
    ~QarZebRunningRelation() { current_ = former_; }

    // Null when none runs.
    static const QarBaseUnknown* Current() { return current_; }

  private:
    static inline const QarBaseUnknown* current_ = nullptr;
    const QarBaseUnknown* const former_;
    const QarJournalPause journalPause_;
};
