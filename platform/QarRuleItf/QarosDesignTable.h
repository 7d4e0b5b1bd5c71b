#pragma once

#include "QarosRelation.h"

QAR_INTERFACE(QarosDesignTable, QarosRelation);

// A design table as scripts see it. Rows and columns count from 1; row 1 of the sheet has the names of the columns,
// each further one is a configuration.
class QarosDesignTable : public virtual QarosRelation
{
    QAR_INTERFACE_CLASS(QarosDesignTable)

    virtual HRESULT AddColumnAssociation(QarosParameter* parameter, BSTR column) = 0;
    virtual HRESULT RemoveColumnAssociation(BSTR column) = 0;
    // From the present values of the parameters.
    virtual HRESULT AddConfigurationRow() = 0;
    // Whether the document keeps the cells, too.
    virtual HRESULT get_SheetCopyMode(short& copies) = 0;
    virtual HRESULT put_SheetCopyMode(short copies) = 0;
    virtual HRESULT get_CurrentConfiguration(short& row) = 0;
    virtual HRESULT put_CurrentConfiguration(short row) = 0;
    virtual HRESULT get_ConfigurationCount(short& count) = 0;
    virtual HRESULT get_SheetFilePath(BSTR& path) = 0;
    virtual HRESULT put_SheetFilePath(BSTR path) = 0;
    virtual HRESULT get_ColumnCount(short& count) = 0;
    virtual HRESULT GetCellText(short row, short column, BSTR& text) = 0;
    // Follows the file if it has changed.
    virtual HRESULT SynchronizeSheet() = 0;
};
