#pragma once

#include "QarIZebArg.h"
#include "QarIZebParm.h"

// What a text with declared arguments gets for one of them. A quantity that the caller has computed is a plain number,
// of which only the unit check knows what it measures; the text gets it as the quantity that it declares.
QarIZebParm_var QarZebArgumentValue(const QarIZebParm_var& given, const QarIZebArg_var& argument);
