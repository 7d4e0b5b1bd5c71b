#pragma once

#include <muParser.h>

// The formulas that are parsed and evaluated beside the library muParser.
inline constexpr struct {
    const char *text, *inMuParser;
} formulas[] = {
    {"a*b+1", "a*b+1"},
    {"sqrt(a*a+b*b)", "sqrt(a*a+b*b)"},
    {"1.1*a**2 + 2.2*b**3 + 3.3*c**4", "1.1*a^2 + 2.2*b^3 + 3.3*c^4"},
};

struct MuParser : mu::Parser {
    MuParser()
    {
        DefineVar("a", &a);
        DefineVar("b", &b);
        DefineVar("c", &c);
    }

    double a = 2, b = 2, c = 2;
};
