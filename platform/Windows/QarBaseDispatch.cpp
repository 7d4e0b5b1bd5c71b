#include "QarBaseDispatch.h"

#include "QarUnicodeString.h"

HRESULT QarBaseDispatch::InvokeByName(const QarUnicodeString&, int, const VARIANT*, int, VARIANT*)
{
    return DISP_E_MEMBERNOTFOUND;
}
