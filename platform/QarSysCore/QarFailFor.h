#pragma once

#include "QarStatus.h"
#include "QarUnicodeString.h"

// For a call that fails: leaves the reason as last error, for a script to tell, and gives the status.
HRESULT QarFailFor(HRESULT status, const QarUnicodeString& reason);
