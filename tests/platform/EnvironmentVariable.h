#pragma once

#include <cstdlib>
#include <optional>
#include <string>

// Sets a variable of the environment, or unsets it with null, and puts back what it was.
class EnvironmentVariable
{
  public:
    EnvironmentVariable(const char* name, const char* value) : name_(name)
    {
        if (const char* former = std::getenv(name)) former_ = former;
        Set(value);
    }
    EnvironmentVariable(const EnvironmentVariable&) = delete;
    ~EnvironmentVariable() { Set(former_ ? former_->c_str() : nullptr); }

    void Set(const char* value) const { value ? setenv(name_, value, 1) : unsetenv(name_); }

  private:
    const char* name_;
    std::optional<std::string> former_;
};
