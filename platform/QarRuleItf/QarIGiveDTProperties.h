#pragma once

#include "QarKnowledgeInterfaces.h"

// Tells what data management does with the file of a design table. The table's father may answer it.
class QarIGiveDTProperties : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIGiveDTProperties)

    virtual HRESULT IntegrateFile(const QarIDesignTable_var& table) = 0;
    // 1: the file is fetched again when it is missing.
    virtual HRESULT GetIntegrationMode(int& mode) = 0;
    virtual HRESULT ViewDTInEditLinks(const QarIDesignTable_var& table) = 0;
};
