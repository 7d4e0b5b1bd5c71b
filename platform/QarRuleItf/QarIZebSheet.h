#pragma once

#include "QarKnowledgeInterfaces.h"

class QarCommand;

// The table behind a design table: a grid of texts. Rows and columns count from 1; row 1 holds the names of the
// columns. The cells come from a source, such as a file, or lie in the document.
class QarIZebSheet : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebSheet)

    enum SourceStatus {
        SourceReadable = 0,
        SourceNotFound = 1,
        SourceWritable = 2,
        SourceNoPath = 3,
        SourceUnreadable = 4 // or the program that reads it is missing
    };
    enum SourceFormat { TextFormat = 0, ExcelFormat = 1, LotusFormat = 2, ModelFormat = 3 };

    virtual int Columns() = 0;
    // The number of rows, with that of the names.
    virtual int Rows() = 0;
    // The sheet's own list, filled anew at each call; null for a bad number.
    virtual QarListValQarUnicodeString* Row(int row) = 0;
    virtual QarListValQarUnicodeString* Column(int column) = 0;
    // Empty for a bad position.
    virtual QarUnicodeString Cell(int row, int column) = 0;
    // Writes into the source. `first` and `last` are true for the first and the last cell of a series.
    virtual QarZeb::Boolean SetCell(int row, int column, const QarUnicodeString& value, QarZeb::Boolean first,
                                    QarZeb::Boolean last) = 0;
    // 0 for none.
    virtual int WhichColumn(int row, const QarUnicodeString& text) = 0;
    virtual int WhichRow(int column, const QarUnicodeString& text) = 0;
    // Reads the source again when it has changed. False when it can't be read: the old cells stay.
    virtual QarZeb::Boolean UpdateLocalCopy(int minColumns, int minRows) = 0;
    // True keeps the cells in the document.
    virtual void SetCopyMode(QarZeb::Boolean copy) = 0;
    virtual QarZeb::Boolean CopyMode() = 0;
    // Empties an existing text file.
    virtual QarZeb::Boolean CreateSourceFile(const QarUnicodeString& path) = 0;
    // Takes the cells that the document keeps. False without any.
    virtual QarZeb::Boolean UpdateLocalCopyFromSpec() = 0;
    virtual void SetSourceFilePath(const QarUnicodeString& path) = 0;
    virtual QarUnicodeString GetSourceFilePath() = 0;
    // The file's date counts as known from now on. False when another one was stored.
    virtual QarZeb::Boolean CompareAndUpdateFileDate() = 0;
    virtual SourceStatus GetSourceStatus() = 0;
    virtual QarZeb::Boolean ChangeSourceFile(const QarUnicodeString& path) = 0;
    virtual SourceFormat GetSourceFormat() = 0;
    // Publishes the sheet's events. Comes without a reference for the caller.
    virtual QarCommand* GetCallbackCommand() = 0;
    virtual const char* GetFileDateChangedNotification() = 0;
    // 1: the names stand in the source's first line; 0: in its first column.
    virtual int GetOrientation() = 0;
    virtual void SetOrientation(int verticalColumns) = 0;
    // 1 when the file has changed since the stored date. Both dates as "%d/%m/%Y %H:%M:%S".
    virtual int IsFileModified(QarUnicodeString& storedDate, QarUnicodeString& fileDate) = 0;
    virtual HRESULT ExportContentToFile(const QarUnicodeString& path, int overwrite) = 0;
    virtual HRESULT LaunchEditor() = 0;
};

// A text file, a line for each row, with tabs between the cells.
class QarIZebTextSheet : public virtual QarIZebSheet
{
    QAR_INTERFACE_CLASS(QarIZebTextSheet)

    // At the end of the file, which isn't watched between the first row of a series and its last.
    virtual QarZeb::Boolean AddRow(QarListValQarUnicodeString& cells, QarZeb::Boolean stopWatch,
                                   QarZeb::Boolean resumeWatch) = 0;
};

// A worksheet of a workbook, which its program reads and writes.
class QarIZebOleSheet : public virtual QarIZebSheet
{
    QAR_INTERFACE_CLASS(QarIZebOleSheet)

    // The feature that links the workbook; may be null.
    virtual void SetOleSource(const QarISpecObject_var& source) = 0;
    virtual QarISpecObject_var GetOleSource() = 0;
    virtual const char* GetOleModifyAndCloseNotification() = 0;
    // From 1.
    virtual void SetSheetIndex(int index) = 0;
    virtual int GetSheetIndex() = 0;
    // Its lowest bit: whether columns are made to fit when the workbook is saved.
    virtual void SetAutoFormatMode(int mode) = 0;
    virtual void ActivateOleNotifications() = 0;
};

// Cells that only the document has.
class QarIZebModelSheet : public virtual QarIZebSheet
{
    QAR_INTERFACE_CLASS(QarIZebModelSheet)

    // Before that row; 0 appends.
    virtual HRESULT PutRow(const QarListValQarUnicodeString& cells, int row) = 0;
    virtual HRESULT WriteRow(const QarListValQarUnicodeString& cells, int row) = 0;
    virtual HRESULT EmptyRow(int row) = 0;
    virtual HRESULT DeleteRow(int row) = 0;
    virtual HRESULT EmptySheet() = 0;
    virtual HRESULT ResetSheet() = 0;
    virtual void DisplayContentInConsole() = 0;
};
