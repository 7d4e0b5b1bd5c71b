#pragma once

#include <type_traits>
#include <utility>

// Sets a variable, and puts back what it was.
template <class Value>
class QarZebSetting
{
  public:
    QarZebSetting(Value& variable, std::type_identity_t<Value> value)
        : variable_(variable), former_(std::exchange(variable, std::move(value)))
    {
    }
    QarZebSetting(const QarZebSetting&) = delete;
    ~QarZebSetting() { variable_ = std::move(former_); }

  private:
    Value& variable_;
    Value former_;
};
