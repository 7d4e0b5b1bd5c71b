#pragma once

#include "QarFolderLock.h"
#include "QarISpecObject.h"
#include "QarZebSheet.h"

class QarNotification;

// A sheet whose source is a worksheet of a workbook. A feature of the document links the workbook, and its program
// reads and writes the cells.
class QarZebOleSheet : public QarZebSheet, public virtual QarIZebOleSheet
{
    QAR_CLASS(QarZebOleSheet, QarZebSheet, QarIZebOleSheet, QarIBreak)
  public:
    QarZebOleSheet();
    ~QarZebOleSheet() override;

    // The source

    void SetOleSource(const QarISpecObject_var& source) override;
    QarISpecObject_var GetOleSource() override;
    void SetSheetIndex(int index) override;
    int GetSheetIndex() override;
    QarUnicodeString GetSourceFilePath() override;
    // Only the empty path, which cuts the link. ChangeSourceFile takes another workbook.
    void SetSourceFilePath(const QarUnicodeString& path) override;
    QarZeb::Boolean ChangeSourceFile(const QarUnicodeString& path) override;
    void Restore() override;
    void AttributesChanged() override;
    void ChangeComponentState(int from, int to) override;
    // Its link goes with it.
    HRESULT remove(int closing) override;

    // Writing. The workbook stays open from the first cell of a series to the last one, which saves it, or to the first
    // that fails: nothing is saved then.
    QarZeb::Boolean SetCell(int row, int column, const QarUnicodeString& value, QarZeb::Boolean first,
                            QarZeb::Boolean last) override;
    QarZeb::Boolean SetTypedCell(int row, int column, const QarUnicodeString& value, const QarIZebType_var& type,
                                 QarZeb::Boolean first, QarZeb::Boolean last) override;
    // A row that fails is taken back. Earlier ones of the series stay.
    bool WriteRow(int row, const std::vector<TypedCell>& cells, bool isFirst, bool isLast) override;
    // Ends a series whose last cell hasn't come, and saves it.
    QarZeb::Boolean ForceClose() override;
    void SetAutoFormatMode(int mode) override { isAutoFormat_ = mode & 1; }

    // Editing in the program

    HRESULT LaunchEditor() override;
    void ActivateOleNotifications() override;
    const char* GetOleModifyAndCloseNotification() override { return EvtModifyAndCloseNotification(); }

  protected:
    bool IsSourceOpen() const override { return isOpen_; }
    static const char* EvtModifyAndCloseNotification();
    void DeactivateCallback();
    void OnOleSourceModification(const char*, void*, QarNotification*, void*, int);
    void OnOleSourceEditorClose(const char*, void*, QarNotification*, void*, int);

    // Whether the file's name tells that it is of the sheet's kind.
    virtual bool IsOwnKind(const QarUnicodeString& path) const = 0;
    // Into the open workbook. The type is null when nobody knows it.
    virtual bool WriteSourceCell(int line, int cell, const QarUnicodeString& value, const QarIZebType_var& type) = 0;
    virtual bool SaveSource() = 0;

    // Whether there is a workbook that can be opened.
    bool HasReadableSource();
    // A program may write a new file a little later than it says.
    static bool WaitForFile(const QarUnicodeString& path);

    bool isAutoFormat_ = true;
    bool isOpen_ = false; // the workbook, by InitSource

  private:
    bool StartSeries();
    bool EndSeries(bool isToBeSaved);

    QarFolderLock folder_;          // of the workbook, during a series
    QarISpecObject_var listenedTo_; // the source whose events are heard; may be a former one
    int knownIndex_ = 0;            // 0: nobody has looked yet
    bool isOleInitialized_, isSourceModified_ = false;
};
