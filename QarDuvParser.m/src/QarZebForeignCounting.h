#pragma once

#include "QarZebWayOut.h"

class QarZebMajordome;

// What is calculated otherwise where the words of a rule come from, though they can be read here, too: C cuts off what
// is left of a quotient of whole numbers, and the items of its lists count from 0, as those of Python do.
std::vector<QarZebTextChange> QarZebFindForeignCounting(QarZebMajordome& names);
