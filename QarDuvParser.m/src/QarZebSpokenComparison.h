#pragma once

#include "QarZebWayOut.h"
#include "QarZebWords.h"

// A comparison in words that begins there: Mat is not "Steel", Gap is at least 0.2 mm, Rod between 100 and 200 mm
QarZebWayOut QarZebInsteadOfSpoken(const QarZebWords& words, std::size_t word);
