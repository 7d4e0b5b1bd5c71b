#pragma once

#include "QarZebWayOut.h"
#include "QarZebWords.h"

// AVERAGE(D1:D3), where parameters have the names of such cells. Empty unless all of them exist.
QarZebWayOut QarZebInsteadOfCells(QarZebMajordome& names, const QarZebWords& words, std::size_t colon);
