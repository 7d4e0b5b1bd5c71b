#pragma once

#include <utility>

// Lives while a relation or an expression evaluates and tells others of what it changes. With false: while somebody is
// told who acts for himself.
class QarEvaluating
{
  public:
    explicit QarEvaluating(bool isUnderWay = true) : former_(std::exchange(isUnderWay_, isUnderWay)) {}
    QarEvaluating(const QarEvaluating&) = delete;
    ~QarEvaluating() { isUnderWay_ = former_; }

    static bool IsUnderWay() { return isUnderWay_; }

  private:
    static inline bool isUnderWay_ = false;
    const bool former_;
};
