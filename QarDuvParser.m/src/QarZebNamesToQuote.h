#pragma once

#include "QarZebWayOut.h"

#include <vector>

class QarZebMajordome;

// Puts back quotes around the names of parameters that are words of the language, too, as in "Inside > 3bar". For the
// text that the majordome has read.
std::vector<QarZebTextChange> QarZebFindNamesToQuote(QarZebMajordome& names);
