#pragma once

#include <utility>

// Who makes the changes while one lives: relations that follow others, or a program that these have started. Relations
// do the same again by themselves, so nobody needs to take it back alone. Otherwise, it is the user.
class QarFollowing
{
  public:
    enum By { Relations, Program };

    explicit QarFollowing(By by) : former_(std::exchange(isUnderWay_, by == Relations)) {}
    QarFollowing(const QarFollowing&) = delete;
    ~QarFollowing() { isUnderWay_ = former_; }

    // By relations.
    static bool IsUnderWay() { return isUnderWay_; }

  private:
    static inline bool isUnderWay_ = false;
    const bool former_;
};
