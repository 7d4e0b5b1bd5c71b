/*
 * Ties the names that scripts use to the methods of a design table. Names with both Get and Put
 * can be read and set; ConfigurationCount and ColumnCount have only Get, so scripts can't assign
 * them. Inherited members such as Rename and Activate stand in the tables of their own interfaces.
 */
#include "QarosDesignTable.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosDesignTable)
    .Sub("AddColumnAssociation", &QarosDesignTable::AddColumnAssociation)
    .Sub("RemoveColumnAssociation", &QarosDesignTable::RemoveColumnAssociation)
    .Sub("AddConfigurationRow", &QarosDesignTable::AddConfigurationRow)
    .Get("SheetCopyMode", &QarosDesignTable::get_SheetCopyMode)
    .Put("SheetCopyMode", &QarosDesignTable::put_SheetCopyMode)
    .Get("CurrentConfiguration", &QarosDesignTable::get_CurrentConfiguration)
    .Put("CurrentConfiguration", &QarosDesignTable::put_CurrentConfiguration)
    .Get("ConfigurationCount", &QarosDesignTable::get_ConfigurationCount)
    .Get("SheetFilePath", &QarosDesignTable::get_SheetFilePath)
    .Put("SheetFilePath", &QarosDesignTable::put_SheetFilePath)
    .Get("ColumnCount", &QarosDesignTable::get_ColumnCount)
    .Function("GetCellText", &QarosDesignTable::GetCellText)
    .Sub("SynchronizeSheet", &QarosDesignTable::SynchronizeSheet);
