#pragma once

// Texts of users in use, each inside the one before: a text may run itself, but not without end.
class QarZebTextNesting
{
  public:
    QarZebTextNesting() { isEndless_ = ++depth_ > 50 || isEndless_; }
    QarZebTextNesting(const QarZebTextNesting&) = delete;
    ~QarZebTextNesting() { isEndless_ = --depth_ > 0 && isEndless_; }

    // Until the outermost one ends, or each of its objects would begin anew.
    bool IsEndless() const { return isEndless_; }

  private:
    static inline int depth_ = 0;
    static inline bool isEndless_ = false;
};
