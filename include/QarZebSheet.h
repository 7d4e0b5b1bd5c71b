#pragma once

#include "QarFileState.h"
#include "QarFolderLock.h"
#include "QarIBreak.h"
#include "QarIParmRestore.h"
#include "QarISpecFollower.h"
#include "QarIZebManageUndo.h"
#include "QarIZebSheet.h"
#include "QarIZebUnit.h"
#include "QarSequence.h"
#include "QarSpecLifeCycleObjectExt.h"
#include "QarVar.h"
#include "QarZebFilledCells.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

class QarDocument;
class QarIDocId;
class QarSheetCommand;
class QarSpecObject;
class QarZebDesignTable;

// What a document knows of the content of a sheet's file: digests of the file and of its cells, which are the same in
// more files, and the first row. Documents of former versions have only the first.
struct QarZebSheetContent {
    QarUnicodeString file, cells;
    QarListValQarUnicodeString headers;

    bool IsKnown() const { return file.GetLengthInChar(); }
    bool HasSameCells(const QarZebSheetContent& other) const
    {
        const bool areCellsKnown = cells.GetLengthInChar() && other.cells.GetLengthInChar();
        return areCellsKnown ? cells == other.cells : file == other.file;
    }
};

// Base of every sheet: a feature of the document, owned by its design table.
//
// A sheet reads its source once and then gives cells from its own copy, which lies in memory or, in copy mode, in the
// document. It reads again when the file has other content; sheets on the same file share one reading. Derived classes
// open, read and write their kind of source. Its lines and their cells are those of the source; the orientation decides
// which of them are rows and columns of the sheet.
class QarZebSheet : public QarSpecLifeCycleObjectExt,
                    public virtual QarIZebSheet,
                    public virtual QarIBreak,
                    public virtual QarIParmRestore,
                    public virtual QarIZebManageUndo,
                    public virtual QarISpecFollower
{
    QAR_CLASS(QarZebSheet, QarSpecLifeCycleObjectExt, QarIParmRestore, QarIZebManageUndo, QarISpecFollower)
  public:
    QarZebSheet();
    ~QarZebSheet() override;

    // Not 0 while the source of a sheet is open in its editor: nobody looks at the files meanwhile.
    static inline int DuringSheetEdition_ = 0;
    // Not 0: a sheet that is removed forgets its cells.
    static void ForceMemoryCleanAtRemove(int on) { _ForceMemoryClean = on; }

    // The design table that it belongs to, or null.
    QarZebDesignTable* Owner() const;

    // Cells

    int Columns() override;
    int Rows() override;
    QarListValQarUnicodeString* Row(int row) override;
    QarListValQarUnicodeString* Column(int column) override;
    QarUnicodeString Cell(int row, int column) override;
    int WhichColumn(int row, const QarUnicodeString& text) override;
    int WhichRow(int column, const QarUnicodeString& text) override;
    // The first row, which names the columns.
    QarListValQarUnicodeString Headers();
    // The cell as a parameter of that type takes it. A spreadsheet program can show a number with a unit or with zeros
    // in front, which the cell's text doesn't have: only quantities take the one, only texts the other. Null for a type
    // that isn't known: with a unit, as it is shown. Only times take a number of days that is shown as a duration.
    QarUnicodeString CellAs(const QarIZebType_var& type, int row, int column);
    // The cell as it is shown, when a quantity takes another one: "12.5 inches" for a length, or "1.5 kg" for a mass of
    // 1500kg. Empty for others.
    QarUnicodeString CellTakenOtherwise(const QarIZebMagnitude_var& quantity, int row, int column);
    // The same for a type that isn't known, when the cell shows a unit that it isn't read with.
    QarUnicodeString CellWithUnreadUnit(int row, int column);
    // Whether a cell may show such a quantity in another unit than that of its number, as it does with times and
    // shares.
    static bool MayBeStoredOtherwise(const QarIZebType_var& type);
    // The cell as the program shows it, with such a unit or such zeros, whoever may read it.
    QarUnicodeString CellAsShown(int row, int column);
    // The unit that the cell has by the name of its column. Empty for none, and for the names themselves.
    QarUnicodeString UnitOfName(int row, int column);
    // What the number format of a cell adds to its text, such as a unit; and whether any format adds something.
    QarUnicodeString AddedByFormat(int row, int column);
    bool HasAddedByFormats() { return !Copy().added.IsEmpty(); }
    // Of these rows, those in which the column has a text, and no number that a program shows. Looks into the source.
    virtual std::vector<int> FindTexts(std::vector<int> rows, int) { return rows; }
    // The same for a text of a workbook that reads as another number, such as "007" or "1E5".
    virtual std::vector<int> FindTextsLikeNumbers(std::vector<int>, int) { return {}; }
    struct MergedCell {
        int column;
        QarUnicodeString place, shown; // the cell and the one with the value for both, as "B3" and "B2"
    };
    // Of each column the first cell that is empty because it is merged with another one, unless that is the column's
    // name. Looks into the source.
    virtual std::vector<MergedCell> FindMergedCells(std::vector<int>) { return {}; }
    // The name of the worksheet, if its file has several. Looks into the source.
    virtual QarUnicodeString NameAmongOthers() { return {}; }
    // Whether a cell takes up several rows, so that all below it are shifted. Known of a source that was just read.
    virtual bool HasSplitCell() const { return false; }
    int GetOrientation() override;
    void SetOrientation(int verticalColumns) override;
    // A truth value in any case, also between spaces, becomes "true" or "false". False for other texts, which stay.
    static bool ReadTruthValue(QarUnicodeString& text);
    // SetCell with what a parameter of this type shows, which keeps a text from being taken for a number.
    virtual QarZeb::Boolean SetTypedCell(int row, int column, const QarUnicodeString& value, const QarIZebType_var&,
                                         QarZeb::Boolean first, QarZeb::Boolean last)
    {
        return SetCell(row, column, value, first, last);
    }
    struct TypedCell {
        int column;
        QarUnicodeString text;
        QarIZebType_var type;
    };
    // Writes a new row, which may be the first or last one of a series.
    virtual bool WriteRow(int row, const std::vector<TypedCell>& cells, bool isFirst, bool isLast);
    // Grows whenever a cell may read differently.
    unsigned Revision() const { return revision_; }
    // Whether there are cells without reading the source.
    bool HasCells() { return CopyMode() || copy_.lines; }
    // Whether columns are left out, since the one before them has no name. Known of a source that was just read.
    bool LacksColumns() { return GetOrientation() && copy_.isCut && !WhyUnread(Columns() + 1).GetLengthInChar(); }
    // Whether rows are left out behind an empty one. Looks into the source.
    bool LacksRows();
    // Whether the table can grow by this row or column without taking in what stands behind it.
    bool HasRoomForRow(int row);
    bool HasRoomForColumn(int column);
    // Why these cells can't be filled to make the table grow by that row. Empty when they can.
    QarUnicodeString WhyNotAdded(int row, const std::vector<int>& columns);
    // Whether the table would go on with what stands behind that row, once a cell in it is filled.
    bool LeadsToOthers(int row);
    // Tells of cells that the last reading left empty, since the program can't give their value. It is an error where a
    // parameter needs one.
    void TellOfUnreadCells();
    // Whether that cell is empty only since the program can't give its value. Known of the first ones in a row.
    bool IsUnread(int row, int column);
    // Why some cells of a column are empty that have a value. Empty when all could be read.
    QarUnicodeString WhyUnread(int column) const;

    // The copy

    struct FormattedCell {
        QarUnicodeString text;
        QarUnicodeString added = {}; // by its number format: " cm" behind the text, or "000" in front of it

        bool IsEmpty() const { return !text.GetLengthInChar(); }
    };
    struct Table {
        QarZebFilledCells cells;
        QarZebFilledCells added; // to these by their formats
        int lines = 0, width = 0;
        bool isCut = false;      // the first line goes on behind its first empty cell
        QarUnicodeString digest; // of the file from which it was read

        void Append(int line, int cell, const FormattedCell& read);
        // The same for equal cells, whatever the file has besides.
        QarUnicodeString CellsDigest() const;
        bool HasSameCells(const Table& other) const
        {
            return lines == other.lines && width == other.width && cells == other.cells && added == other.added;
        }
    };
    // The copy in use with its cells, wherever they lie.
    Table WholeCopy();

    // As the least number of rows: all in the source, also those behind an empty one. The first one names no columns.
    static constexpr int allRows = -1;
    QarZeb::Boolean UpdateLocalCopy(int minColumns, int minRows) override;
    // The same, but the document doesn't learn of the file, and its content stays new to the table.
    bool ReadCells(int minColumns, int minRows);
    QarZeb::Boolean UpdateLocalCopyFromSpec() override;
    void SetCopyMode(QarZeb::Boolean copy) override;
    QarZeb::Boolean CopyMode() override;
    // What the document keeps, in the order of the source. New, or null.
    QarListValQarUnicodeString* GetSheetCopy() const;
    // E_FAIL out of copy mode. The lines of the source and the cells of each are counted apart from the cells: the
    // counts may be written first, and tell of more than there is.
    HRESULT SetSheetCopy(const QarListValQarUnicodeString& cells);
    HRESULT SetRowsNb(int lines);
    HRESULT SetColumnsNb(int width);
    int GetRowsNb();
    int GetColumnsNb();
    // In memory only, once a row was written to the source.
    void ForceRowsNb(int lines);

    // The source. Dates are as documents store them: "New" and the seconds since 1970.

    // As the user sees them.
    static constexpr const char* shownDate = "%d/%m/%Y %H:%M:%S";
    QarZeb::Boolean CompareAndUpdateFileDate() override;
    int IsFileModified(QarUnicodeString& storedDate, QarUnicodeString& fileDate) override;
    // The file's date alone, as IsFileModified gives it. Reads nothing.
    QarUnicodeString ShownFileDate();
    // Compares it with what the document knows: 1 changed, 0 the same, -1 when no digest was stored.
    int HasFileContentChanged(QarUnicodeString& digest);
    // Whether there is something in the file for the table to follow: others have saved it since the sheet last read or
    // wrote it. What an undo has taken back isn't new, though the document knows an older file then.
    bool HasUnseenContent();
    // Whether the source couldn't be read as it is now. It may be half written, and is tried again once it differs.
    bool HasFailed();
    // Whether the table has followed the cells in use, which an undo leaves.
    bool HasFollowedCells() { return seen_.digest == DigestOfCells(); }
    // Of the content that the document knows; empty for none.
    QarUnicodeString StoredDigest() const;
    QarZebSheetContent StoredContent() const;
    // Whether the cells in use aren't known to be those of the file: others may have changed it, and an undo gives the
    // document older cells.
    bool IsBehindFile();
    // For whoever writes into the file what depends on the cells in use. Where these aren't the file's, `follow` makes
    // them so, without the lock, since relations may run.
    QarFolderLock LockOnceFollowed(const std::function<void()>& follow);
    // An undo gives the document the former digest of the file, but leaves the newer cells in memory. Relations that
    // read these have to do so again once the document catches up.
    bool IsAheadOfDocument();
    void CatchUpDocument();
    static std::vector<QarVar<QarZebSheet>> FindAheadOf(const QarDocument& document);
    // After an undo, the first lets the readers of such sheets wait for the next update, which begins with the second.
    static void MarkReadersAfterUndo(QarDocument& document);
    static void FollowFilesAfterUndo(QarDocument& document);
    void MarkReadersOfCells();
    // Notes in the document whether the file is missing. True when it was, and is back.
    bool NoteMissing(bool isMissing);
    // Lets the tables with the same file follow what this sheet has written.
    void TellOtherTables();
    static HRESULT GenerateCheckSum(const QarUnicodeString& path, QarUnicodeString& digest);
    HRESULT SynchronizeFileCheckSum(const QarUnicodeString& digest);
    SourceStatus GetSourceStatus() override;
    // What the user is told of a file that can't be a sheet.
    static QarUnicodeString WhyNoSheet(const QarUnicodeString& path);
    // Whether the file is there, but isn't to be read for this document (QarZebScriptScreen.h).
    bool IsKeptFromFile();
    // Whether the sheet may be given that file, and whether its own one may be written. Hosts hear when not.
    bool MayTake(const QarUnicodeString& path);
    bool MayWrite();
    // 0 the document settings don't lead to the file, 2 they lead to the same one under another path, 1 otherwise.
    int GetSourceAccess(QarUnicodeString& path);
    void ForceRefreshOfFilePath() { isPathCached_ = false; }
    HRESULT ExportContentToFile(const QarUnicodeString& path, int overwrite) override;
    // The file that the user chose, as a design table can use it.
    static HRESULT GetRealDTPathFromDocChooser(QarIDocId* id, QarUnicodeString& path, QarUnicodeString& environment,
                                               _SEQUENCE_octet& linkableName);
    HRESULT BreakStatus(int& status) override;
    HRESULT Break() override;

    // Whether the programs are installed.
    static int IsExcelAvailable();
    static int IsExcelXMLAvailable();
    static int IsLotusAvailable();

    // Sources that data management keeps

    static int IsSheetPDMBased(const QarIZebSheet_var& sheet);
    static HRESULT IsProjectionDone(const QarIZebSheet_var& sheet, int& done);
    static HRESULT IsProjectionLastVersion(const QarIZebSheet_var& sheet, int& last);
    static HRESULT IsEditableVersion(const QarIZebSheet_var& sheet, int& editable);
    // 1, 0, or -1 when nobody knows.
    static HRESULT IsSynchroWithPDMVersion(const QarIZebSheet_var& sheet, int& synchronized);
    static HRESULT Synchronize(const QarIDesignTable_var& table);
    int IsSheetLinkedWithOptimization();

    // Life

    void LetGo(int closing) override;
    void Restore() override;
    void SuppressEvents() override { DeactivateFileModifNotif(); }
    void RestoreEvents() override { Restore(); }
    void AttributesChanged() override;
    void BeingDeleted() override {}
    void ChangeComponentState(int from, int to) override;
    // Takes the sheet out of the list of living sheets, in which those on the same file find each other.
    void RemoveFromStaticList();

    // The file is looked at now and then.
    QarCommand* GetCallbackCommand() override;
    const char* GetFileDateChangedNotification() override { return EvtDateChangedNotification(); }
    // Looks at the file now, and tells if it has changed. The design table then follows as its user wants it.
    void TellOfChangedFile();
    virtual QarZeb::Boolean ForceClose() = 0;

  protected:
    static const char* EvtDateChangedNotification();
    virtual void ActivateFileModifNotif();
    virtual void DeactivateFileModifNotif();

    // Mode 0 opens the source for reading, 1 for writing. Whoever opened it closes it, also after a failure.
    virtual QarZeb::Boolean InitSource(unsigned char mode) = 0;
    virtual void UnInitSource() = 0;
    virtual bool IsSourceOpen() const { return false; }
    // Closes the source, also when the user stops what reads it.
    struct SourceCloser {
        ~SourceCloser() { sheet.UnInitSource(); }
        QarZebSheet& sheet;
    };
    // Opens the source for the question, unless a series of writes has it open, and still needs it. False when it can't
    // be opened.
    template <class Question>
    bool AskSource(const Question& question)
    {
        if (IsSourceOpen()) return question();
        const SourceCloser closer{*this};
        return InitSource(0) && question();
    }
    // A cell of the open source, in the source's own layout.
    virtual QarUnicodeString SourceCell(int, int) { return {}; }
    virtual FormattedCell FormattedSourceCell(int line, int cell) { return {SourceCell(line, cell)}; }
    // A sheet with more cells comes from a mistaken row or column number, and would fill the memory with empty ones.
    static constexpr std::int64_t mostCells = 1 << 26;
    static bool IsPossibleSize(int lines, int width)
    {
        return lines >= 0 && width >= 0 && std::int64_t(lines) * width <= mostCells;
    }
    // All of the open source. The first line ends with its first empty cell and the table before its first empty line,
    // but not before these minimums.
    virtual Table ReadSource(int minWidth, int minLines);
    // Whether the open source can tell at once that so many cells of a line are empty.
    virtual bool AreKnownEmpty(int, int, int) { return false; }
    // Of the open source: "B3" when that cell has a formula, else empty.
    virtual QarUnicodeString AddressOfFormula(int, int) { return {}; }
    // Of the open source, the last one that isn't empty; 0 when that can't be told.
    virtual int LastSourceLine() { return 0; }
    // Whether the document stores the cells as they were read. If not, numbers get a decimal point there.
    virtual bool KeepsTextsAsRead() const { return false; }
    // A text as it is read now. Documents of former versions have some as they stand in the file.
    virtual QarUnicodeString ReadStored(const QarUnicodeString& text) const { return text; }
    // Notes a cell whose value the program can't give, such as a formula that it doesn't compute.
    void NoteUnreadCell(int line, int cell, const QarUnicodeString& reason);
    // A message with the table's name; a later one with the same key replaces it.
    void Tell(const QarUnicodeString& text, const char* key, const char* kind) const;
    // Whether a parameter of that type takes what a format adds to a cell of the column.
    bool Takes(const QarIZebType_var& type, const QarUnicodeString& added, int row, int column);
    // The unit of a number that is shown in another one: of days as "0:15", or of a share in percent. Null for others.
    static QarIZebUnit_var StoredUnit(const QarUnicodeString& added);
    // Such a number in the unit of the column, and the other way round.
    QarUnicodeString FromStored(const QarUnicodeString& text, const QarIZebUnit_var& stored, int row, int column);
    QarUnicodeString ToStored(const QarUnicodeString& value, const QarIZebUnit_var& stored, int row, int column);
    // Where a cell of the sheet stands in the source.
    std::pair<int, int> LineAndCell(int row, int column)
    {
        return GetOrientation() ? std::pair(row, column) : std::pair(column, row);
    }
    // Whether the program that reads the source is installed, if it needs one.
    bool HasProgram();

    // The design table reads its sheet before anybody else does.
    void ForceParentLoad();
    // The copy in use with its counts. In copy mode the document has the cells.
    const Table& Copy() { return TableInUse(); }
    void SendErrorMsg(const QarUnicodeString& code);

    // For a path that was given: it counts even if the file is missing.
    void SetSourcePath(const QarUnicodeString& path);
    // Where the source is now. A missing one is looked for again: the user may put it beside the document.
    void SetFoundPath(const QarUnicodeString& path);
    void SourceWasAssigned()
    {
        isSourceAssigned_ = true;
        seen_ = {};
    }
    // What the sheet itself has written isn't new to it.
    void NoteOwnWrite();
    // The next reading doesn't trust what was read before.
    void ForgetReading();
    // Called when the sheet gets another source.
    void ForgetCells();
    // For whoever edits the cells that the document has: they are no longer those of the source, and the table follows.
    void Edited();
    // Cells, counts or orientation have changed.
    void Changed()
    {
        ++revision_;
        unitsOfNames_.clear();
    }

    // The feature; null once it is deleted.
    QarSpecObject* feature_ = nullptr;
    QarUnicodeString sourcePath_;
    bool isPathCached_ = false;

    // The source's path. Empty when it isn't to be read.
    QarUnicodeString ReadablePath();

  private:
    friend class QarSheetCommand;

    static inline int _ForceMemoryClean = 0;

    static inline const QarUnicodeString checkSum{"FileCheckSum"};
    static const QarISpecAttrKey_var& addedByFormats; // attribute of sheets whose formats add something
    static const QarISpecAttrKey_var &headers, &cellsDigest;
    static const QarISpecAttrKey_var& isCopyEdited; // attribute of sheets whose copy isn't the file's on purpose

    // What was read, and how.
    struct Reading {
        QarFileState file;
        QarUnicodeString date, digest; // of the file; no date when nothing was read
        int minColumns = 0, minRows = 0;
        int lastLine = 0; // the last one in the source that isn't empty; 0: not known

        bool IsSameAs(const Reading& other) const
        {
            return digest.GetLengthInChar() && digest == other.digest && minColumns == other.minColumns &&
                   minRows == other.minRows;
        }
    };

    Table& TableInUse();
    // Lines and their cells in the document, up to the last one that it has.
    std::pair<int, int> StoredSize();
    QarUnicodeString At(int row, int column);
    // The unit that a symbol in a number format means, though it may be written otherwise here. Null for none.
    const QarIZebMagnitude_var& MeasuredIn(const QarUnicodeString& symbol);
    // Appends a line of the open source. False when it is empty.
    bool ReadLine(int line, Table& table);
    int CountKnownEmpty(int line, int cell, int count);
    // Why the program can't give all cells of a row. Empty when it can.
    QarUnicodeString WhyUnreadRow(int row);
    // Of the open source. `isLine`: the place is that of a line, else that of a cell in each line.
    bool IsFilled(int line, int cell);
    bool GoesOnAt(int place, bool isLine);
    bool HasCellsBeside(int place);
    bool HasRoom(int place, bool isLine);
    // Whether all below that row was empty when the source was read, which answers most questions without opening it.
    bool IsLast(int row) { return GetOrientation() && reading_.lastLine && reading_.lastLine <= row; }
    // Whether parameters take values from that column.
    bool IsNeeded(int column);
    bool TakeFromOtherSheet(const Reading& reading);
    bool TakeFromSource(Reading reading);
    void Keep(Table table, const Reading& reading);
    // In the document.
    void Store(const Table& table, bool asRead);
    void StoreAdded(const QarListValQarUnicodeString& added);
    QarListValQarUnicodeString UpdateSpecSheet(QarListValQarUnicodeString cells, int width);
    HRESULT SetCount(const QarISpecAttrKey_var& key, int count, int other);
    // Tells the design table, or without one the relations that read the sheet, that there are other cells.
    void TellTable();

    // With the cells of this sheet.
    bool WriteNewFile(const QarUnicodeString& path);
    // What the user sees.
    QarISpecObject_var TableOrItself() const;
    bool MayRead(const QarUnicodeString& path) const;
    // Whether the document settings lead to the file. The user is told when they don't.
    bool IsWithinReach(const QarUnicodeString& path);
    // Whether the document has other cells than the file, though nobody has edited them: somebody may show harmless
    // cells in the file, and have others in the document. Looks into the file once for each of its states.
    bool HasFalseCopy();
    // False when the file can't be read.
    bool HasOtherCells();
    // That the table follows the last reading.
    void NoteReading(const QarUnicodeString& digest);
    void StoreContent(const QarUnicodeString& digest);
    QarUnicodeString StoredDate() const;
    // Of the content to which the cells in use belong; empty when nobody knows.
    QarUnicodeString DigestOfCells();
    // Empty when there is no file.
    QarUnicodeString DateOfFile();

    // In copy mode the document has the cells: `copy_` stays as it was, for undo, and `stored_` has only their counts.
    Table copy_, stored_;
    // Cells whose values the program can't give.
    struct UnreadCells {
        std::map<int, int> lines;                // with the first one of each
        std::map<int, QarUnicodeString> columns; // with the reason for the first one of each
    };
    UnreadCells unread_;
    QarListValQarUnicodeString row_, column_;
    QarVar<QarSheetCommand> command_;
    Reading reading_;
    // The file as the table last followed it or the sheet wrote it, and the content that was followed. An undo leaves
    // both. The last one is the file that has been tried in vain since.
    struct Seen {
        QarFileState file;
        QarUnicodeString digest;
        std::optional<QarFileState> unreadable = {};
    } seen_;
    struct Compared {
        QarFileState file;
        unsigned revision = 0;
        bool isOther = false;
    } compared_; // with the copy in the document
    std::unordered_map<int, QarUnicodeString> unitsOfNames_;
    std::unordered_map<QarUnicodeString, QarIZebMagnitude_var> measuredIn_; // by the symbols in number formats
    unsigned revision_ = 1;
    int orientation_ = -1; // -1: not read yet
    bool isCounted_ = false, isSourceAssigned_ = false, isParentLoaded_ = false;
};
