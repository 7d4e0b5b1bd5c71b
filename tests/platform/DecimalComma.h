#pragma once

#include "EnvironmentVariable.h"

// While it stands, this process has a locale that writes numbers with a comma, as many users have it. Makes that
// locale, since few machines have one installed.
class DecimalComma
{
  public:
    DecimalComma();
    DecimalComma(const DecimalComma&) = delete;
    ~DecimalComma();

    // False where the tool is missing that makes the locale.
    bool IsUsed() const { return isUsed_; }

  private:
    const EnvironmentVariable folder_;
    const bool isUsed_;
};
