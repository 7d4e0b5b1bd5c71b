#pragma once

#include "QarListVal.h"

class QarDocument;

// Most relations follow their inputs at once, but some wait for the next update, such as those that read a sheet. Gives
// the parameters that they compute, directly or through others, with the results of checks. What an update can't
// compute either isn't among them.
QarListValQarBaseUnknown_var QarZebFindOutOfDate(const QarDocument& document);
