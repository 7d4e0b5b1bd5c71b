#pragma once

// Texts of users in use, each inside the one before: a text may run itself, but not without end.
class QarZebTextNesting
{
  public:
    static constexpr int deepest = 50;

    QarZebTextNesting()
    {
        if (++depth_ > deepest) EndAll();
    }
    QarZebTextNesting(const QarZebTextNesting&) = delete;
    ~QarZebTextNesting() { isEndless_ = --depth_ > 0 && isEndless_; }

    // Once true, it stays so until the outermost text ends: else a text that runs itself for each of many objects would
    // go on with the next one.
    bool IsEndless() const { return isEndless_; }
    // For who finds out by himself that a text doesn't end.
    static void EndAll() { isEndless_ = depth_ > 0; }

  private:
    static inline int depth_ = 0;
    static inline bool isEndless_ = false;
};
