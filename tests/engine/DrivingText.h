#pragma once

#include "QarDocument.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"

#include <algorithm>
#include <string>

// A text that computes "%3" from "%1" and "%2", and what it gives.
struct DrivingText {
    const char* text;
    bool isRule;
    double (*compute)(double, double);
};

inline constexpr DrivingText drivingTexts[] = {
    {"%1 + 2*%2", false, [](double a, double b) { return a + 2 * b; }},
    {"max(%1, %2)", false, [](double a, double b) { return std::max(a, b); }},
    {"%3 = %1 - %2", true, [](double a, double b) { return a - b; }},
    {"if %1 < %2 { %3 = 2*%1 } else { %3 = %2 }", true, [](double a, double b) { return a < b ? 2 * a : b; }},
};

// With the names that these parameters have in texts of the document.
std::string NameInputs(QarDocument& document, std::string text, const QarListValQarBaseUnknown_var& named);

// Makes a relation of the document, which computes the output instead of the one that does so now.
QarIZebRelation_var Drive(QarDocument& document, const QarIZebParm_var& output, const std::string& text, bool isRule,
                          QarListValQarBaseUnknown_var inputs, const std::string& name = "");
