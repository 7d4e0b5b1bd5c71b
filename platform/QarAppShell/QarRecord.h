#pragma once

#include "QarNewest.h"

#include <map>
#include <string>

// The record of user actions, which are captured into a script or replayed from one. A session has one at most; the
// newest counts.
class QarRecord : public QarNewest<QarRecord>
{
  public:
    enum State { Idle, Capture, Replay };

    // Null while nothing records or replays.
    static QarRecord* GetMain() { return Newest(); }

    int IsCapture() const { return state_ == Capture; }
    int IsReplay() const { return state_ == Replay; }
    void SetState(State state) { state_ = state; }

    // Levels are kept in the record, so that a replay behaves as what was captured. 0 when absent.
    int GetSoftwareRecordLevel(const char* name) const
    {
        const auto found = levels_.find(name);
        return found == levels_.end() ? 0 : found->second;
    }
    void SetSoftwareRecordLevel(const char* name, int level) { levels_[name] = level; }

  private:
    State state_ = Idle;
    std::map<std::string, int> levels_;
};
