#pragma once

#include "QarListVal.h"
#include "Variant.h"

// How scripts name an entry of a list: by its position, or by its alias or parameter name. E_INVALIDARG when there is
// none.
HRESULT GetParamByVariantIndex(const VARIANT& index, const QarListValQarBaseUnknown_var& list, int& position);
