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
class QarZebEvalContext;
class QarZebRowFilter;
class QarZebSheet;
class QarZebSheetColumns;
class QarZebTableFile;
struct QarZebColumnBinding;
struct QarZebSheetContent;
struct QarZebSheetValues;

// A relation that takes the values of its outputs from a row of its sheet. Its only input is the configuration
// parameter, which holds the number of that row; each output is bound to a column by the column's name.
//
// A cell, or the name of a column, may hold a range and a default value: "[10;50]<20>". The parameter then has that
// range, and the user may edit it.
//
// Broken: the file of the sheet is missing or can't be read, and the document has no copy of it. Light broken: the
// chosen row is missing or rejected by the filter, or the bindings don't match the outputs.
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
    // The bound parameters that keep their values while no row is chosen: the names of their columns have no default.
    QarListValQarBaseUnknown_var KeptWithoutRow() const;
    QarZeb::Boolean Evaluate() override;
    // Called when the user chooses the present row again: it may be there by now, or he hears again why it isn't.
    void TryRowAgain();
    HRESULT Solve() override { return ManageSheetModifications(QarZeb::False) == DTNoError ? S_OK : E_FAIL; }

    // The filter, and the rows that it rejects

    QarIZebRelationExp_var GetConfigurationsFilter() override;
    void SetConfigurationsFilter(const QarIZebRelationExp_var& filter) override;
    const QarRawCollint* GetInvalidConfigurations(int recompute) override;

    // State. SetBroken(0) and SetLightBroken(0) do nothing while the table still has that fault.

    QarZeb::Boolean IsBroken() const override;
    virtual void SetBroken(int broken);
    virtual int IsLightBroken() const { return isLightBroken_; }
    virtual void SetLightBroken(int broken);
    int ComputeLightBroken();
    // Reads the sheet once; everything that needs its cells begins with this. The parameters only get new values when
    // the file has changed.
    void Load();
    int IsLoaded() const;
    // Whether the sheet's cells can be used: not while its file is missing, can't be read or was refused.
    bool HasCells() const { return IsLoaded() && !IsBroken(); }
    // Fails the evaluation of a text that needs the cells: else it would go on with values that stand nowhere. Nothing
    // for null.
    void RaiseUnread(const QarZebEvalContext* context) const;

    // Cells

    QarUnicodeString CellWithColumnType(int row, int column) const override;
    double CellAsDouble(int row, int column) const override;
    QarZeb::Boolean IsANumericalColumn(int column) const override;
    QarIZebType_var ColumnSupposedType(int column) override;
    // The cells of a column as a parameter of that type takes them, read once; null for no column.
    const QarZebSheetValues* ValuesOf(int column, const QarIZebType_var& type) const;
    // For callers without a type: numbers without unit stay plain, unless the column's name or other cells have a unit.
    const QarZebSheetValues* ValuesOf(int column) const;
    // The cells for a comparison with the value. If that is a quantity, such as a length, they are read as for a bound
    // parameter of its type: also numbers without unit are lengths.
    const QarZebSheetValues* ValuesLike(const QarIZebParm_var& value, int column) const;
    // Whether "equal" means equal numbers there, and not equal texts.
    bool ComparesNumbers(const QarIZebParm_var& value, int column) const;
    // The first configuration, from `first` on, whose cell reads as the value; 0 for none.
    int FindConfiguration(int column, const QarIZebParm_var& value, int first = 1) const;
    // The cell as the editor shows it: in the unit of its column's parameter.
    QarUnicodeString GetCellToShow(int row, int column);
    const QarListValQarUnicodeString* ColumnNames() const override;
    // 0 for none. The name may also have what stands in brackets behind it and is no unit, as in "Price (EUR)".
    int FindColumn(const QarUnicodeString& name) const;
    // Their names in the content that the document knows. The file, which others may have changed, is only read for
    // documents of former versions.
    QarListValQarUnicodeString KnownColumnNames() const;
    // The one that is meant by a name that no column has, such as "Width (mm)" as the sheet shows it. Empty for none.
    QarUnicodeString MeantColumn(const QarUnicodeString& name) const;

    // Bindings of columns and parameters

    const QarListValQarUnicodeString* Associations() const override;
    // Without reading the file, which others may have changed.
    int CountAssociations() const;
    DTError AddAssociation(const QarUnicodeString& column, const QarIZebParm_var& parameter) override;
    // Whether AddAssociation has nothing against this binding, and no two columns have the same name, which would keep
    // the table from applying rows.
    bool MayAssociate(const QarUnicodeString& column, const QarIZebParm_var& parameter);
    // What AddAssociation has against it, as the end of a message for the user. Empty without error.
    QarUnicodeString WhyNotBound(DTError error, const QarUnicodeString& column, const QarIZebParm_var& parameter) const;
    // The same for the unit in a name that the column could have.
    static QarUnicodeString WhyNotNamed(const QarUnicodeString& header, const QarIZebParm_var& parameter);
    QarZeb::Boolean RemoveAssociation(const QarUnicodeString& column) override;
    // Moves a binding from one place in Associations to another, both counted from 1. 0 when nothing moves.
    int MoveAssociation(int from, int to);
    void ResetAssociations();
    // Replaces the outputs, or their order. Parameters that were outputs before keep their columns.
    void SetOutputs(const QarListValQarBaseUnknown_var& outputs);
    // Replaces only the names of the columns; the outputs stay.
    HRESULT SetAssociations(const QarListValQarUnicodeString& columns);
    HRESULT CheckAssociationsSizes() const;
    void Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement) override;
    // The header is the column's name as the sheet has it, with unit and range.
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
    // Removes also the column's name from the list of bound columns. Else the following parameters would get the values
    // of wrong columns.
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
    // Called when cells have changed, or when others are in use, as after a change of the orientation. Columns, rows
    // and parameters follow as soon as the present change is complete.
    void SheetHasChanged();
    // What happens when the file has changed. AskUser asks only if the document has a copy of the cells, else it
    // follows.
    enum SheetUpdateMode { AskUser = 0, FollowFile = 1, IgnoreFile = 2, FollowWithoutCopy = 3 };
    void ActivateSheetUpdateMessage(int mode) override;
    void DeactivateSheetUpdateMessage() override;
    int IsSheetUpdateMessageActivated() const { return sheetSubscription_ != 0; }
    // If the file had changed when the document was opened: the bound parameters with other values than those that it
    // was saved with, and the checks that held then and fail now.
    QarListValQarBaseUnknown_var ChangedSinceSave() const;
    QarListValQarBaseUnknown_var FailedSinceSave() const;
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

    void ChangeComponentState(int from, int to) override;
    void LetGo(int closing) override;
    void Restore() override;
    void FollowSource() override;
    HRESULT ForceRestoreIfNeeded();
    void EndRestoration() override;
    void Reconnect() override;
    void WarnOrDelete(QarBaseUnknown* publication) override;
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
    // The binding of the column, or null. The sheet may write the name in another form than when it was bound.
    const QarZebColumnBinding* BindingOf(const QarUnicodeString& column) const;
    // The next use reads the bindings anew, and the filter has to try the rows again.
    void BindingsHaveChanged();
    struct GivenRow;
    void Valuate(const QarZebColumnBinding& binding, GivenRow& row);
    void Unbind(const std::vector<QarZebColumnBinding>& removed);
    void BindAnew(const std::vector<QarZebColumnBinding>& without);
    void KeepOnlyConfiguration();
    // Drops the bindings whose column no longer fits the parameter, if types are checked. Gives their number.
    int CheckAssociations(bool checkTypes);
    DTError CheckAssociation(const QarUnicodeString& column, const QarIZebParm_var& parameter);
    DTError CheckType(const QarUnicodeString& column, const QarIZebParm_var& parameter) const;
    // The type of the parameter that the column drives. Null without parameter, and for a quantity such as a length,
    // but not for a time or share, which cells may show as another number than the stored one.
    QarIZebType_var PlainTypeOf(int column) const;
    // The first row of the sheet whose cell the parameter doesn't take; 0 for none.
    int FindMisfit(int column, const QarIZebParm_var& parameter) const;
    QarUnicodeString WhyNotTaken(int row, int column, const QarIZebParm_var& parameter) const;

    // Reads the names in the sheet's first row. DTDuplicateColumn when one stands there twice.
    DTError UpdateColumnNames(bool tellUser);
    // The columns of the sheet, once it is read.
    const QarZebSheetColumns& Columns() const;
    // Those that a sheet with this first row has, for the present bindings.
    QarZebSheetColumns ColumnsNamed(const QarListValQarUnicodeString& headers) const;
    // Those of the content that the document knows, without reading the file. None where that isn't known.
    QarZebSheetColumns KnownColumns() const;
    static bool WriteRow(QarIZebSheet& sheet, QarListValQarUnicodeString& cells, bool isFirst, bool isLast);
    bool AppendsRows(QarIZebSheet& sheet);
    QarUnicodeString WhyRowCantStand(int row, const QarListValQarUnicodeString& cells) const;
    bool WriteCells(int row, const QarListValQarUnicodeString& cells, bool isFirst, bool isLast);
    QarZeb::Boolean RefuseRow(const QarUnicodeString& reason, bool isLast);
    void ReplaceConfigurationParameter();
    void NoteDeleted(const QarZebColumnBinding& binding);
    // Binds parameters again that were deleted in other documents and are back, unless their columns have others now.
    void BindReturned();
    // The configuration parameter takes numbers of rows only. True when others than before.
    bool LimitConfiguration();
    // The same, and lets a relation that computes the row try again.
    void ManageRanges();
    // The sheet's implementation, or null.
    QarZebSheet* SheetObject() const;

    // Lists of texts that only some tables have. The first has the columns whose parameters got a range from the sheet,
    // which may have none by now. The second has the default values that the chosen row has given, each as column, row
    // and cell: they aren't given again, since the user may have changed them. The third has the columns whose
    // parameters were deleted in other documents.
    static const QarISpecAttrKey_var &rangedColumns, &givenDefaults, &columnsOfDeleted;
    QarListValQarUnicodeString ReadNotes(const QarISpecAttrKey_var& key) const;
    void WriteNotes(const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& notes);
    void RenameInNotes(const std::unordered_map<QarUnicodeString, QarUnicodeString>& successors);
    // Removes the ranges that the sheet gave to these parameters. Once they are unbound, nobody else could do that.
    void RemoveRanges(const std::vector<QarZebColumnBinding>& bindings);
    // Removes those of the chosen row, as long as that isn't applied.
    void KeepLimitsOfAllRows();
    void HasBeenSwitchedOff() override { KeepLimitsOfAllRows(); }
    // The same for those that the change unbinds, or binds to other columns.
    void RemoveLostRanges(const std::function<void()>& change);

    bool IsRowMissing() const;
    void OnFilterEvaluate(const char*, void*, QarNotification*, void*, int);

    void OnSheetFileDateChanged(const char*, void*, QarNotification*, void*, int);
    // For a file that data management doesn't let the user change: keeps the changed one as "*.backup", and fetches the
    // managed version.
    void TakeBackFile(const QarIZebSheet_var& sheet);
    static void ReplaceAsInput(const QarISpecObject_var& former, const QarBaseUnknown_var& sheet);
    // Whether there should be a file, but none can be read.
    bool IsSourceMissing() const;
    void TakeUpFile();
    HRESULT GetTime(bool isOfFile, QarTime& time);

    // Takes up the columns and rows that the sheet has now; an evaluation gives their values to the parameters. The
    // user may be asked about a column that was given another name. Changes nothing when names aren't unique.
    DTError FollowSheet(bool mayAsk);
    void MarkReadersOfCells() const;
    // Called when the first reading since an opening has found other cells than the document knew, before the names of
    // the columns are read: tells it, and notes the former names.
    void NoteChangeSince(const QarZebSheetContent& known);
    void TellOfChange() const;
    // Lets relations that compute the row from the cells do so anew.
    void LetRowFollow();
    bool FitsColumns() const;
    void BindToChangedColumns(bool mayAsk);
    // The parameter of the document that has the name of the column. Null for none.
    QarIZebParm_var FindNamed(const QarUnicodeString& column) const;
    bool TakesOver(const QarZebColumnBinding& binding, const QarUnicodeString& successor, bool mayAsk) const;
    void SendModifyEvent();

    // Takes over the user's settings, finds whether the table may warn, and enters it in its container's list.
    void TakeUp();
    bool RestoreCells(QarIZebSheet& sheet, bool isFirst);
    bool ReadModifiedFile(bool isModified);
    void NoteSavedValues();
    bool FetchManagedSource(const QarIZebSheet_var& sheet, const QarUnicodeString& fileDate);
    void WarnOfSheet(const char* text, const char* title) const;
    // Has the synchronisation panel show the table.
    void Heal();
    // Shown later; nothing during an optimisation.
    void AddDelayedMessage(const QarUnicodeString& text, const QarUnicodeString& title,
                           const QarUnicodeString& kind) const;
    // Tells that the chosen row, or a cell of it, gives no value: as an error if the row was just chosen, else as a
    // warning.
    void TellOfLostRow(const QarUnicodeString& text, const QarUnicodeString& title) const;
    // Tells which bound columns the sheet lacks, and which ones have no parameter. Repeated only for a new row.
    void TellOfIdleColumns(const QarListValQarUnicodeString& missing);

    static inline int _CheckTypeDisabled = 0;

    std::unique_ptr<QarZebTableFile> file_;
    std::unique_ptr<QarZebRowFilter> filter_;
    std::unique_ptr<QarZebSheetColumns> columns_;
    std::unique_ptr<QarZebColumnHistory> columnHistory_;
    QarUnicodeString idleColumns_; // the last message of TellOfIdleColumns
    int sheetSubscription_ = 0;
    int sheetUpdateMode_ = AskUser;
    int evaluations_ = 0;        // nested ones that are under way
    int triedRow_ = 0;           // of the last evaluation; first the one that the opened document had chosen
    bool isRowNew_ = false;      // the present evaluation is the first one with this row
    int lastWrittenRow_ = 0;     // of a series of new rows
    QarFolderLock folder_;       // of the sheet, locked from the first of them to the last
    unsigned namesRevision_ = 0; // the sheet's revision when the names of its columns were read
    bool mayWarn_ = true, servesOptimization_ = false;
    bool isLightBroken_ = false;
    bool isRestoring_ = false, wasRestored_ = false;
    bool isFileModifiedSinceSave_ = false; // found when the document was opened
    bool mustFollowSheet_ = false;         // has to call FollowSheet before the next evaluation
    // For ChangedSinceSave and FailedSinceSave: what the parameters showed then, and the checks that held.
    std::vector<std::pair<QarIZebParm_var, QarUnicodeString>> savedValues_;
    QarListValQarBaseUnknown_var heldChecks_;
    std::unique_ptr<QarZebColumnBindings> bindings_;
    mutable unsigned readings_ = 0; // UsedParameters().Rereadings() when the bindings were read; 0: not yet
};
