#pragma once

#include "QarListVal.h"

class QarDocument;

// Most relations follow their inputs at once, but some wait for the next update, such as those that read a sheet. These
// are the ones of the document that wait now. What an update can't compute either isn't among them.
QarListValQarBaseUnknown_var QarZebFindWaitingForUpdate(const QarDocument& document);
// The parameters that they compute, directly or through others, with the results of checks.
QarListValQarBaseUnknown_var QarZebFindOutOfDate(const QarDocument& document);
