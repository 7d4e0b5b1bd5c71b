#pragma once

#include "QarIGiveDTProperties.h"

// What data management does with the files of design tables, unless a library knows better: nothing.
class QarGiveDTProperties : public virtual QarIGiveDTProperties
{
    QAR_CLASS(QarGiveDTProperties, QarBaseUnknown, QarIGiveDTProperties)
  public:
    HRESULT IntegrateFile(const QarIDesignTable_var& table) override;
    HRESULT GetIntegrationMode(int& mode) override;
    // S_OK for tables that the user may change.
    HRESULT ViewDTInEditLinks(const QarIDesignTable_var& table) override;
};
