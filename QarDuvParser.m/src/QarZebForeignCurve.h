#pragma once

#include "QarZebStatementAround.h"

#include <vector>

// For interp(x, [0mm, 10mm], [0N, 50N]): the statements that find the value on the line through such points. It stays
// the same before the first point and behind the last one. The arguments are those of the call.
QarZebWayOut QarZebInsteadOfCurve(QarZebMajordome& names, const QarZebStatementAround& statement,
                                  const std::vector<QarUnicodeString>& arguments);
