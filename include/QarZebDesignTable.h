#pragma once

#include "QarFolderLock.h"
#include "QarIDesignTable.h"
#include "QarISynchronize.h"
#include "QarIZebSheet.h"
#include "QarIZebSolve.h"
#include "QarZebRelation.h"

#include <memory>
#include <unordered_map>
#include <vector>

class QarDTDelayedCmd;
class QarZebColumnBindings;
class QarZebColumnHistory;
class QarZebRowFilter;
class QarZebSheet;
class QarZebSheetColumns;
class QarZebTableFile;
struct QarZebColumnBinding;
struct QarZebSheetValues;

// A relation that takes the values of its outputs from a row of its sheet. Its only input is the configuration
// parameter, which holds the number of that row; each output is bound to a column by the column's name.
//
// A cell, or the name of a column, may hold a range and a default value: "[10;50]<20>". The parameter then has that
// range, and the user may edit it.
//
// Broken: the file of the sheet is missing and the document has no copy of it. Light broken: the chosen row is missing
// or rejected by the filter, or the bindings don't match the outputs.
class QarZebDesignTable : public QarZebRelation,
                          public virtual QarIDesignTable,
                          public virtual QarIZebSolve,
                          public virtual QarISynchronize
{
    QAR_CLASS(QarZebDesignTable, QarZebRelation, QarIDesignTable, QarIDescendants, QarIJuxActivable, QarIParmPublisher,
              QarIParmRestore, QarIParmValuator, QarIPublicationImpacts, QarIPublicationImpacts2, QarIRelationEvents,
              QarISynchronize, QarIZebManageUndo, QarIZebRelation, QarIZebSolve)
  public:
    QarZebDesignTable();
    ~QarZebDesignTable() override;

    // The chosen row

    QarIZebParm_var ConfigurationParameter() override;
    DTError SetCurrentConfiguration(int row) override;
    int ConfigurationRow() const override;
    QarZeb::Boolean Evaluate() override;
    // For whoever chooses the present row again: it may be there by now, or the user hears again why not.
    void TryRowAgain();
    HRESULT Solve() override { return ManageSheetModifications(QarZeb::False) == DTNoError ? S_OK : E_FAIL; }

    // The filter, and the rows that it rejects

    QarIZebRelationExp_var GetConfigurationsFilter() override;
    void SetConfigurationsFilter(const QarIZebRelationExp_var& filter) override;
    const QarRawCollint* GetInvalidConfigurations(int recompute) override;

    // State. The setters with 0 do nothing while there is a reason.

    QarZeb::Boolean IsBroken() const override;
    virtual void SetBroken(int broken);
    virtual int IsLightBroken() const { return isLightBroken_; }
    virtual void SetLightBroken(int broken);
    int ComputeLightBroken();
    // Reads the sheet once; everything that needs it begins with this. Parameters follow only a file that has changed.
    void Load();
    int IsLoaded() const;

    // Cells

    QarUnicodeString CellWithColumnType(int row, int column) const override;
    double CellAsDouble(int row, int column) const override;
    QarZeb::Boolean IsANumericalColumn(int column) const override;
    QarIZebType_var ColumnSupposedType(int column) override;
    // The cells of a column as a parameter of that type takes them, read once; null for no column.
    const QarZebSheetValues* ValuesOf(int column, const QarIZebType_var& type) const;
    // For those who know no type: numbers without unit stay plain, unless the column's name or other cells have one.
    const QarZebSheetValues* ValuesOf(int column) const;
    // To be compared with the value. A quantity needs numbers without unit read as the table reads them.
    const QarZebSheetValues* ValuesLike(const QarIZebParm_var& value, int column) const;
    // As the editor shows it: in the unit of the parameter.
    QarUnicodeString GetCellToShow(int row, int column);
    const QarListValQarUnicodeString* ColumnNames() const override;

    // Bindings of columns and parameters

    const QarListValQarUnicodeString* Associations() const override;
    DTError AddAssociation(const QarUnicodeString& column, const QarIZebParm_var& parameter) override;
    // Whether AddAssociation has nothing against it, and rows are applied then.
    bool MayAssociate(const QarUnicodeString& column, const QarIZebParm_var& parameter);
    // What AddAssociation has against it, as the end of a message for the user. Empty without error.
    QarUnicodeString WhyNotBound(DTError error, const QarUnicodeString& column, const QarIZebParm_var& parameter) const;
    QarZeb::Boolean RemoveAssociation(const QarUnicodeString& column) override;
    // From one place to another, both counted from 1. 0 when nothing moves.
    int MoveAssociation(int from, int to);
    void ResetAssociations();
    // Others, or in another order: each keeps its column.
    void SetOutputs(const QarListValQarBaseUnknown_var& outputs);
    // Only the names; the outputs stay.
    HRESULT SetAssociations(const QarListValQarUnicodeString& columns);
    HRESULT CheckAssociationsSizes() const;
    void Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement) override;
    // By its name as the sheet has it, with unit and range.
    bool IsColumnBound(const QarUnicodeString& header) const;
    int ParameterColumn(const QarIZebParm_var& parameter) override;
    QarIZebParm_var ColumnParameter(int column, QarUnicodeString* name) override;
    int AutomaticAssociations(const QarIParmPublisher_var& names, const QarIParmPublisher_var& search,
                              const QarListValQarBaseUnknown_var* candidates) override;
    // The next check of types passes.
    static void DisableTypeCheckingForNextUpdate() { _CheckTypeDisabled = 1; }
    int IsParamReadOnly(const QarIZebParm_var& parameter) override;
    // The configuration parameter stays.
    void ClearParameters() override;
    // A bound one goes with its column, or the others would get the values of wrong ones.
    void Suppress(const QarIZebParm_var& parameter) override;
    virtual HRESULT ClearInParameters();

    // Writing the sheet

    QarZeb::Boolean AddRowWithParmValues(int refresh, int firstWrite = 1, int lastWrite = 1) override;
    HRESULT AddColumnForParameter(const QarIZebParm_var& parameter, const QarIParmPublisher_var& names);
    // Into an empty sheet.
    QarZeb::Boolean WriteColumnNames(const QarListValQarBaseUnknown_var& parameters,
                                     const QarIParmPublisher_var& names);

    // The sheet and its file

    QarIZebSheet_var Sheet() const override;
    void SetSheet(const QarIZebSheet_var& sheet) override;
    // 1 when the table reads that file now.
    int ChangeDTFile(const QarUnicodeString& path);
    DTError ManageSheetModifications(QarZeb::Boolean interactive) override;
    // For whoever changes the cells, or which ones are in use: columns, rows and parameters follow as soon as the
    // present change is complete.
    void SheetHasChanged();
    // What happens when the file has changed. Without a copy in the document, AskUser follows, too.
    enum SheetUpdateMode { AskUser = 0, FollowFile = 1, IgnoreFile = 2, FollowWithoutCopy = 3 };
    void ActivateSheetUpdateMessage(int mode) override;
    void DeactivateSheetUpdateMessage() override;
    int IsSheetUpdateMessageActivated() const { return sheetSubscription_ != 0; }
    int IsDTFileModifiedSinceQarosSave() const { return isFileModifiedSinceSave_; }
    HRESULT SynchronizeStatus(int& status) override;
    HRESULT Synchronize() override;
    HRESULT GetLastSynchronizedTime(QarTime& time) override;
    HRESULT GetReferenceTime(QarTime& time) override;
    // The user's settings; 0 without.
    static int GetCopyModeSetting();
    static int GetSynchronizationSetting();
    static QarDTDelayedCmd* GetDelayedCmdInstance();
    // Tables that wait for the synchronisation panel.
    static QarListValQarBaseUnknown_var* GetListDTToHeal();

    // Other relations

    QarZeb::Boolean ManageCycles(QarZeb::Boolean interactive) const override;
    QarZeb::Boolean ManageRelationsConflicts(QarZeb::Boolean interactive) override;
    int IsDTLinkedWithOptimization();
    // While on, the table serves an optimisation and tells the user nothing.
    void SetWZTContextFlag(int on) { servesOptimization_ = on & 1; }

    // Life

    HRESULT remove(int closing) override;
    void Restore() override;
    void FollowSource() override;
    HRESULT ForceRestoreIfNeeded();
    // What the engine hands over when it loads.
    static void FollowFilesOnceRestored();
    void Reconnect() override;
    void UndoCreate(unsigned char keepOutputs) override;
    void RestoreEvents() override;
    void GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children) override;
    // The design tables of its container.
    void AddInContainerList();
    void RemoveFromContainerList();

  protected:
    void OnParameterDeletion(const QarIZebParm_var& parameter) override;
    // Gives the bound parameters the values of that configuration.
    virtual void ValuateParameters(int configuration);
    bool DataAvailable() const;

  private:
    const QarZebColumnBindings& Bindings() const;
    // That of the column; null for none. A sheet can write its names in another form than when they were bound.
    const QarZebColumnBinding* BindingOf(const QarUnicodeString& column) const;
    // They are read again, and the filter tries its rows with them.
    void BindingsHaveChanged();
    struct GivenRow;
    void Valuate(const QarZebColumnBinding& binding, GivenRow& row);
    void Unbind(const std::vector<QarZebColumnBinding>& removed);
    void BindAnew(const std::vector<QarZebColumnBinding>& without);
    // Drops those whose column doesn't fit any more, if types are checked, and gives their number.
    int CheckAssociations(bool checkTypes);
    DTError CheckAssociation(const QarUnicodeString& column, const QarIZebParm_var& parameter);
    DTError CheckType(const QarUnicodeString& column, const QarIZebParm_var& parameter) const;
    // Of the parameter that the column drives, unless that is a quantity; null without one.
    QarIZebType_var PlainTypeOf(int column) const;
    // The first row of the sheet whose cell the parameter doesn't take; 0 for none.
    int FindMisfit(int column, const QarIZebParm_var& parameter) const;
    QarUnicodeString WhyNotTaken(int row, int column, const QarIZebParm_var& parameter) const;

    // Reads the names in the sheet's first row. DTDuplicateColumn when one stands there twice.
    DTError UpdateColumnNames(bool tellUser);
    // The columns of the sheet, once it is read.
    const QarZebSheetColumns& Columns() const;
    static bool WriteRow(QarIZebSheet& sheet, QarListValQarUnicodeString& cells, bool isFirst, bool isLast);
    bool AppendsRows(QarIZebSheet& sheet);
    QarUnicodeString WhyRowCantStand(int row, const QarListValQarUnicodeString& cells) const;
    bool WriteCells(int row, const QarListValQarUnicodeString& cells, bool isFirst, bool isLast);
    QarZeb::Boolean RefuseRow(const QarUnicodeString& reason, bool isLast);
    void ReplaceConfigurationParameter();
    // The configuration parameter takes numbers of rows only.
    void ManageRanges();
    // The sheet's implementation, or null.
    QarZebSheet* SheetObject() const;

    // Lists of texts that only some tables have: the columns whose parameters have a range from the sheet, which may
    // have none by now, and the values that the chosen row left to the user once it had given them. The name of the
    // column comes first.
    static const QarISpecAttrKey_var &rangedColumns, &givenDefaults;
    QarListValQarUnicodeString ReadNotes(const QarISpecAttrKey_var& key) const;
    void WriteNotes(const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& notes);
    void RenameInNotes(const std::unordered_map<QarUnicodeString, QarUnicodeString>& successors);
    // Nobody else could remove those that a table leaves behind.
    void RemoveRanges(const std::vector<QarZebColumnBinding>& bindings);

    bool IsRowMissing() const;
    void OnFilterEvaluate(const char*, void*, QarNotification*, void*, int);

    void OnSheetFileDateChanged(const char*, void*, QarNotification*, void*, int);
    // Gives the user's change a name of its own and fetches the version that data management has.
    void TakeBackFile(const QarIZebSheet_var& sheet);
    static void ReplaceAsInput(const QarISpecObject_var& former, const QarBaseUnknown_var& sheet);
    // Whether others have written the file since the document was saved. Its date is too coarse to tell.
    bool HasFileOtherContent() const;
    // Whether there should be a file, but none can be read.
    bool IsSourceMissing() const;
    void TakeUpFile();
    HRESULT GetTime(bool isOfFile, QarTime& time);

    // Takes up the columns and rows that the sheet has now; an evaluation gives their values to the parameters. The
    // user may be asked about a column that was given another name. Changes nothing when names aren't unique.
    DTError FollowSheet(bool mayAsk);
    void MarkReadersOfCells() const;
    bool FitsColumns() const;
    void BindToChangedColumns(bool mayAsk);
    // The parameter of the document that has the name of the column. Null for none.
    QarIZebParm_var FindNamed(const QarUnicodeString& column) const;
    bool TakesOver(const QarZebColumnBinding& binding, const QarUnicodeString& successor, bool mayAsk) const;
    void SendModifyEvent();

    // The user's settings and rights hold for it, and its container lists it.
    void TakeUp();
    bool RestoreCells(QarIZebSheet& sheet, bool isFirst);
    bool ReadModifiedFile(bool isModified);
    bool FetchManagedSource(const QarIZebSheet_var& sheet, const QarUnicodeString& fileDate);
    // Nothing reacts to a restoration, but reactions have to hear of what others have written into the file.
    void HaveTurnOnceRestored();
    void WarnOfSheet(const char* text, const char* title) const;
    // Has the synchronisation panel show the table.
    void Heal();
    // Shown later; nothing during an optimisation.
    void AddDelayedMessage(const QarUnicodeString& text, const QarUnicodeString& title,
                           const QarUnicodeString& kind) const;
    // That the chosen row, or a cell of it, gives no value. An error for whoever has just chosen it.
    void TellOfLostRow(const QarUnicodeString& text, const QarUnicodeString& title) const;
    // That the chosen row can't give the values of these, and which columns have no parameter to give theirs. Once.
    void TellOfIdleColumns(const QarListValQarUnicodeString& missing);

    static inline int _CheckTypeDisabled = 0;

    std::unique_ptr<QarZebTableFile> file_;
    std::unique_ptr<QarZebRowFilter> filter_;
    std::unique_ptr<QarZebSheetColumns> columns_;
    std::unique_ptr<QarZebColumnHistory> columnHistory_;
    QarUnicodeString idleColumns_; // what was told of them with the last row
    int sheetSubscription_ = 0;
    int sheetUpdateMode_ = AskUser;
    int evaluations_ = 0;        // inside each other
    int triedRow_ = 0;           // by the last evaluation, or chosen before the document was opened
    bool isRowNew_ = false;      // in the present evaluation
    int lastWrittenRow_ = 0;     // of a series
    QarFolderLock folder_;       // of the sheet, during a series
    unsigned namesRevision_ = 0; // of the sheet when the names of its columns were read
    bool mayWarn_ = true, servesOptimization_ = false;
    bool isLightBroken_ = false;
    bool isRestoring_ = false, wasRestored_ = false;
    bool isFileModifiedSinceSave_ = false; // found when the document was opened
    bool mustFollowSheet_ = false;         // before it is evaluated
    std::unique_ptr<QarZebColumnBindings> bindings_;
    mutable unsigned readings_ = 0; // of the outputs when the bindings were read; 0: not yet
};
