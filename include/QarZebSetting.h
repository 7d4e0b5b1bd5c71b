#pragma once

#include <utility>

// Sets a flag, and puts back what it was.
class QarZebSetting
{
  public:
    QarZebSetting(bool& flag, bool value) : flag_(flag), former_(std::exchange(flag, value)) {}
    QarZebSetting(const QarZebSetting&) = delete;
    ~QarZebSetting() { flag_ = former_; }

  private:
    bool& flag_;
    bool former_;
};
