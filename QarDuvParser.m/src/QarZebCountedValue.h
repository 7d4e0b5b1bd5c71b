#pragma once

#include "QarIZebType.h"
#include "QarZebWayOut.h"
#include "QarZebWords.h"

// A value with the unit in which it is to be told: Width in inch, and F/A [N/mm²] in handbooks. A quantity has its unit
// anyway, but a plain number has to be divided by it. The result is the type of what the whole text gives, if known.
QarZebWayOut QarZebInsteadOfCounted(QarZebMajordome& names, const QarZebWords& words, std::size_t word,
                                    const QarIZebType_var& result);
