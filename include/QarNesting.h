#pragma once

// Counts how often something is under way inside itself, and is right again on every way out.
class QarNesting
{
  public:
    explicit QarNesting(int& depth) : depth_(++depth) {}
    QarNesting(const QarNesting&) = delete;
    QarNesting& operator=(const QarNesting&) = delete;
    ~QarNesting() { --depth_; }

  private:
    int& depth_;
};
