#pragma once

#include "QarEventTable.h"
#include "QarUndoHistory.h"

#include <vector>

// What is done while one lives is only tried: at its end, all features are as they were, with their marks, and no step
// of undo knows of it. What was built for values that are gone is outdated then.
//
// Nobody hears of anything meanwhile, and no relation follows by itself. Whoever tries values runs the relations over
// which he wants to know more (QarZebRelation::RunInTrial).
class QarTrial
{
  public:
    QarTrial();
    QarTrial(const QarTrial&) = delete;
    ~QarTrial();

    static bool IsUnderWay() { return innermost_; }
    static const QarTrial* Innermost() { return innermost_; }
    // Keep what features change while one lives.
    static QarUndoHistory& Changes() { return innermost_->changes_; }
    // Called when a feature is built that doesn't follow its inputs by itself. What it makes may be more than its
    // attributes tell.
    static void NoteBuilt(QarSpecObject& feature)
    {
        if (innermost_) innermost_->built_.emplace_back(&feature);
    }

  private:
    static inline QarTrial* innermost_ = nullptr;
    QarTrial* const outer_;
    const QarOneChange untilAllIsPutBack_;
    const QarEventTable::Silence nobodyHears_;
    QarUndoHistory changes_;
    std::vector<QarVar<QarSpecObject>> built_;
};
