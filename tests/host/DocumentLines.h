#pragma once

#include "QarDocument.h"

#include <set>
#include <string>

// What a document shows, read from itself and not through commands, which could follow a changed file.
using Lines = std::set<std::string>;

// Which copy of a deleted parameter is the first one, nobody expects.
std::string WithoutNumbers(const std::string& line);

// Such as "a = 1" and "Formula.1\Activity = true": the parameters that the document and its relations have.
Lines ValuesOf(QarDocument& document);
// Such as "Formula.1 (inactive): a = b + 1".
Lines RelationsOf(QarDocument& document);

// Empty when there is no such line.
std::string ValueIn(const Lines& values, const std::string& name);
// The lines that only one of them has.
std::string Difference(const Lines& before, const Lines& now);
