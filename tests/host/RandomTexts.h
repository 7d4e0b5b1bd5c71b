#pragma once

#include "RandomSeries.h"

// The texts over numbers that a series types. The series knows what they can read.
class RandomTexts : protected RandomChoices
{
  protected:
    using RandomChoices::RandomChoices;
    ~RandomTexts() = default;

    virtual std::string Input() = 0;
    std::string Constant() { return std::to_string(Below(9)); }
    std::string Number()
    {
        switch (Below(3)) {
        case 0:
            return Input() + " + " + Input();
        case 1:
            return "max(" + Input() + ", " + Input() + ")";
        default:
            return Input();
        }
    }
    std::string Comparison() { return Input() + Any(std::vector{" < ", " > "}) + Number(); }
};
