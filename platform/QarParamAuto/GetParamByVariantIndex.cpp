/*
 * Turns what a script passes as an index into a position from 1 to the size of the list, comparing
 * texts with each entry in list order, so the first match wins.
 */
#include "GetParamByVariantIndex.h"

#include "QarIAlias.h"
#include "QarIZebParm.h"

static int FindNamed(const QarUnicodeString& name, const QarListValQarBaseUnknown_var& list)
{
    for (int i = 1; i <= list.Size(); ++i) {
        const QarIZebParm_var parameter = list[i];
        if (QarAliasOf(list[i]) == name || (parameter && parameter->Name() == name)) return i;
    }
    return 0;
}

HRESULT GetParamByVariantIndex(const VARIANT& index, const QarListValQarBaseUnknown_var& list, int& position)
{
    HRESULT status = S_OK;
    position = 0;
    if (index.vt == VT_BSTR)
        position = FindNamed(QarUnicodeString(QarUnitsOf(index.bstrVal)), list);
    else if (index.vt == VT_I2 || index.vt == VT_I4 || index.vt == VT_R8)
        status = ReadVariant(index, position);
    // One range check serves all cases: a name not found and a type not handled both leave 0 here.
    if (position >= 1 && position <= list.Size()) return status;
    position = 0;
    return E_INVALIDARG;
}
