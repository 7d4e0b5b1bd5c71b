#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"

// Fails, with a reason for the script, when another parameter that the user made there has the name: texts would find
// only one of them.
HRESULT QarCheckNameIsFree(const QarIParmPublisher_var& place, const QarUnicodeString& name,
                           const QarIZebParm_var& parameter);
