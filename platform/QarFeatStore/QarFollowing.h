#pragma once

#include <utility>

// Tells who makes the changes while an object of this class lives: relations that follow others, or a program that
// hears of it, such as a reaction or a host's listener. Otherwise it is the user. Relations would do the same again by
// themselves, so what they change is no step of undo of its own.
class QarFollowing
{
  public:
    enum By { Relations, Program };

    explicit QarFollowing(By by) : former_(std::exchange(isUnderWay_, by == Relations)) {}
    QarFollowing(const QarFollowing&) = delete;
    ~QarFollowing() { isUnderWay_ = former_; }

    // Whether relations make the present changes.
    static bool IsUnderWay() { return isUnderWay_; }

  private:
    static inline bool isUnderWay_ = false;
    const bool former_;
};
