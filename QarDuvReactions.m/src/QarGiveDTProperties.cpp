/*
 * Accepts a design table file without doing anything, reports mode 0, and lets a table be viewed
 * only when its user access is full.
 */
#include "QarGiveDTProperties.h"

#include "QarIDesignTable.h"
#include "QarIZebNaming.h"

HRESULT QarGiveDTProperties::IntegrateFile(const QarIDesignTable_var&) { return S_OK; }

HRESULT QarGiveDTProperties::GetIntegrationMode(int& mode)
{
    mode = 0;
    return S_OK;
}

HRESULT QarGiveDTProperties::ViewDTInEditLinks(const QarIDesignTable_var& table)
{
    const QarIZebNaming_var naming = table;
    return naming && naming->UserAccess() == QarIZebNaming::AccessFull ? S_OK : E_FAIL;
}
