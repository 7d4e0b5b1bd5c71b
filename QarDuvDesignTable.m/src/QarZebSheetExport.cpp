#include "QarZebSheet.h"

// The content of a sheet as a new file.

HRESULT QarZebSheet::ExportContentToFile(const QarUnicodeString&, int) { return E_FAIL; }
