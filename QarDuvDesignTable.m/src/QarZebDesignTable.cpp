/*
 * Ties the configuration parameter, an integer input that holds the chosen row, to the rows of the
 * sheet, and keeps column names, row filter and broken marks in step with both. Queries that need
 * rows or names call Load first, which then refreshes the names and the parameter's range. The
 * header isn't counted: configuration 3 is sheet row 4, and 0 means that no row is chosen. A
 * missing source and the light broken state are separate marks, and each sends a notification when
 * it flips.
 */
#include "QarZebDesignTable.h"

#include "QarApplicationFrame.h"
#include "QarDuvEvaluationError.h"
#include "QarIContainer.h"
#include "QarIParmManipulator.h"
#include "QarIRedrawEvent.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarZebColumnBindings.h"
#include "QarZebColumnHistory.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebParmLimits.h"
#include "QarZebRowFilter.h"
#include "QarZebRunningText.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebSpecKeys.h"
#include "QarZebTableFile.h"

#include <algorithm>

// The chosen row, the sheet's columns, and what is wrong with the table.

QAR_EXTENSION(QarZebDesignTable, "DesignTable");

// The file and the filter receive the table before its construction is finished, so their
// constructors mustn't call back into it.
QarZebDesignTable::QarZebDesignTable()
    : file_(std::make_unique<QarZebTableFile>(*this)),
      filter_(std::make_unique<QarZebRowFilter>(*this, &QarZebDesignTable::OnFilterEvaluate)),
      columns_(std::make_unique<QarZebSheetColumns>()),
      columnHistory_(std::make_unique<QarZebColumnHistory>()),
      bindings_(std::make_unique<QarZebColumnBindings>())
{
}
// Defaulted here, where the includes make the held types complete, as unique_ptr needs for
// deleting them.
QarZebDesignTable::~QarZebDesignTable() = default;

QarZebSheet* QarZebDesignTable::SheetObject() const
{
    const QarIZebSheet_var sheet = Sheet();
    return QarCast<QarZebSheet>(sheet);
}

// The chosen row

QarIZebParm_var QarZebDesignTable::ConfigurationParameter()
{
    // The first input is the configuration parameter. When there is none, one is created with the
    // value 0, so even asking for it can change the document; ConfigurationRow reads the row
    // without that effect. Null without a feature or its factory.
    if (InParameters()->Size()) return (*InParameters())[1];
    const QarIZebParmFactory_var factory = Feature() ? Feature()->GetFeatContainer() : QarIContainer_var();
    if (!factory) return NULL_var;
    const QarIZebParm_var configuration = factory->CreateInteger("Configuration", 0);
    Add(configuration, QarIZebArg::In);
    Append(configuration);
    return configuration;
}

int QarZebDesignTable::ConfigurationRow() const
{
    const QarIZebParm_var configuration = InParameters()->Size() ? (*InParameters())[1] : QarBaseUnknown_var();
    return configuration && configuration->IsSet() ? configuration->Value()->AsInteger() : 0;
}

QarIDesignTable::DTError QarZebDesignTable::SetCurrentConfiguration(int row)
{
    // Keeps the table alive until the method returns, whatever the steps below set off.
    const QarVar<QarZebDesignTable> untilTheEnd(this);
    Load();
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return DTNoSheet;
    // Row 0 passes even for an empty sheet. With 5 sheet rows, header included, 0 to 4 are
    // accepted.
    if (row < 0 || (row && row >= sheet->Rows())) return DTBadRow;
    LimitConfiguration(); // after an undo there may be rows that the parameter doesn't take yet
    if (!Feature()) return DTNoSheet;
    Feature()->SetInteger(QARZEB_SPECKEY_configrow, row);
    if (const QarIZebParm_var configuration = ConfigurationParameter()) configuration->Valuate(row);
    ComputeLightBroken();
    return DTNoError;
}

// One of another document, which only a forged file names, keeps the limits that its owner has given it.
bool QarZebDesignTable::LimitConfiguration()
{
    Load();
    const QarIZebParm_var configuration = ConfigurationParameter();
    const QarIZebSheet_var sheet = Sheet();
    if (!configuration || LiesElsewhere(configuration) || !sheet || !HasCells()) return false;
    // The header doesn't count: 5 sheet rows give the range 0 to 4, and an empty sheet gives 0 to
    // 0.
    const int last = std::max(sheet->Rows() - 1, 0);
    const QarZebParmLimits limits = QarZebParmLimits::Of(configuration->Manipulator());
    // A range that already fits isn't written again, and the false tells ManageRanges that nothing
    // has changed.
    if (limits.hasLow && limits.hasHigh && limits.low == 0 && limits.high == last) return false;
    const QarZebRunningText ownChange(*Feature(), QarZebRunningText::Event); // doesn't mark the table
    configuration->CreateManipulator()->SetRange(0, 1, last, 1);
    return true;
}

// A relation that drives the configuration parameter itself gets its turn only when the range was
// really rewritten.
void QarZebDesignTable::ManageRanges()
{
    if (!LimitConfiguration()) return;
    if (const QarZebRelation_var driver = ConfigurationParameter()->Relation()) driver->HaveTurnNext();
}

// Reading the sheet

void QarZebDesignTable::Load()
{
    // Makes repeated calls cheap, and also ends the recursion, since UpdateColumnNames and
    // LimitConfiguration call Load themselves.
    if (file_->IsLoaded() || file_->IsRefused()) return;
    const QarZebSheet* sheet = SheetObject();
    // Must be taken before the file is read, so that NoteChangeSince can compare the new cells
    // with the former content.
    const QarZebSheetContent known = sheet ? sheet->StoredContent() : QarZebSheetContent();
    const bool isChanged = file_->Load();
    if (!Sheet()) return;
    if (!DataAvailable()) SetBroken(1); // until the file is there again
    if (isChanged) NoteChangeSince(known);
    UpdateColumnNames(false);
    ManageRanges();
    if (isChanged) SheetHasChanged();
}

int QarZebDesignTable::IsLoaded() const { return file_->IsLoaded(); }

void QarZebDesignTable::RaiseUnread(const QarZebEvalContext* context) const
{
    if (context) QarDuvEvaluationError::RaiseInContext(QarDesignTableText("UnreadSheet", {Name()}), context);
}

QarIDesignTable::DTError QarZebDesignTable::UpdateColumnNames(bool tellUser)
{
    Load();
    QarZebSheet* sheet = SheetObject();
    if (!sheet) {
        *columns_ = {};
        return DTNoSheet;
    }
    // Noted before the headers are read: if reading them raised the revision, Columns would see
    // the difference and read the names again.
    const unsigned revision = sheet->Revision();
    *columns_ = ColumnsNamed(sheet->Headers());
    namesRevision_ = revision;
    // Names that aren't unique stay in columns_, but they don't enter the history.
    if (!columns_->AreUnique()) {
        if (mayWarn_ && tellUser)
            AddDelayedMessage(QarDesignTableText("ColumnNamesNotUnique", {columns_->RefusedName()}),
                              QarDesignTableText("ColumnNamesNotUniqueHd"), "W");
        return DTDuplicateColumn;
    }
    columnHistory_->Note(columns_->Names());
    return DTNoError;
}

// Const for its callers, yet it may load the file, and it reads the names again when the sheet's
// revision differs from the one they were read at. The reference is to the member itself, whose
// content a later call may replace.
const QarZebSheetColumns& QarZebDesignTable::Columns() const
{
    auto& self = const_cast<QarZebDesignTable&>(*this);
    self.Load();
    const QarZebSheet* sheet = SheetObject();
    if (IsLoaded() && sheet && sheet->Revision() != namesRevision_) self.UpdateColumnNames(false);
    return *columns_;
}

QarZebSheetColumns QarZebDesignTable::ColumnsNamed(const QarListValQarUnicodeString& headers) const
{
    return {headers, ReadNotes(QARZEB_SPECKEY_associations)};
}

const QarListValQarUnicodeString* QarZebDesignTable::ColumnNames() const { return &Columns().Names(); }

int QarZebDesignTable::FindColumn(const QarUnicodeString& name) const { return Columns().Find(name); }

QarZebSheetColumns QarZebDesignTable::KnownColumns() const
{
    // Without cells, the headers stored with the sheet stand in for those of the file.
    if (HasCells()) return Columns();
    const QarZebSheet* sheet = SheetObject();
    return sheet ? ColumnsNamed(sheet->StoredContent().headers) : QarZebSheetColumns();
}

QarListValQarUnicodeString QarZebDesignTable::KnownColumnNames() const
{
    const QarZebSheetColumns known = KnownColumns();
    return known.Size() ? known.Names() : *ColumnNames();
}

QarUnicodeString QarZebDesignTable::MeantColumn(const QarUnicodeString& name) const
{
    return Columns().FindMeant(name);
}

// The filter

QarIZebRelationExp_var QarZebDesignTable::GetConfigurationsFilter()
{
    const QarIZebRelationExp_var filter =
        Feature() ? Feature()->GetSpecObject(QARZEB_SPECKEY_request) : QarISpecObject_var();
    if (filter && filter->UserAccess() != AccessInternal) filter->SetUserAccess(AccessInternal);
    return filter;
}

// The old filter is unsubscribed before it is replaced, and the new one is subscribed last, so
// that its evaluations while the rows are tried don't arrive in OnFilterEvaluate.
void QarZebDesignTable::SetConfigurationsFilter(const QarIZebRelationExp_var& filter)
{
    if (!Feature()) return;
    filter_->Unsubscribe();
    if (filter)
        Feature()->SetSpecObject(QARZEB_SPECKEY_request, filter);
    else
        Feature()->ClearValue(QARZEB_SPECKEY_request);
    filter_->ForgetRejected();
    GetInvalidConfigurations(0);
    filter_->Subscribe();
}

void QarZebDesignTable::OnFilterEvaluate(const char*, void*, QarNotification*, void*, int)
{
    if (!Feature() || !IsLoaded()) return; // there are no rows to judge yet
    filter_->FollowCheck();
    ComputeLightBroken();
}

// Returns the remembered result unless a recomputation is asked for or none is there. Otherwise
// the rows are tried one after another, which is why the busy cursor is set. Null when there is no
// configuration parameter to try them with.
const QarRawCollint* QarZebDesignTable::GetInvalidConfigurations(int recompute)
{
    Load();
    if (recompute) filter_->ForgetRejected();
    const QarRawCollint* rejected = filter_->RejectedRows();
    if (!rejected) {
        const QarIZebParm_var configuration = ConfigurationParameter();
        if (!configuration) return nullptr;
        QarApplicationFrame::SetBusyCursor();
        std::vector<QarZebRowFilter::RowParameter> parameters{{configuration, false}};
        for (const auto& [column, parameter, entry] : Bindings().All()) {
            const QarZebSheetValues* values = ValuesOf(columns_->Find(column), parameter->Type());
            parameters.push_back({parameter, !values || values->isFirstOpen});
        }
        const QarIZebSheet_var sheet = Sheet();
        // The callback puts a row into effect: first the values of the driven parameters, then the
        // row number itself. The count leaves out the header.
        rejected = &filter_->TryRows(sheet ? sheet->Rows() - 1 : 0, parameters, [&](int row) {
            ValuateParameters(row);
            configuration->Valuate(row);
        });
    }
    ComputeLightBroken();
    return rejected;
}

// What is wrong

bool QarZebDesignTable::DataAvailable() const
{
    const QarIZebSheet_var sheet = Sheet();
    // A sheet in copy mode counts as available whatever became of its source. The test for a sheet
    // has to come first, because IsSourceMissing uses it unchecked.
    return sheet && (sheet->CopyMode() || !(IsSourceMissing() || SheetObject()->HasFailed()));
}

// Whether the document expects a file and doesn't find it.
bool QarZebDesignTable::IsSourceMissing() const
{
    const QarIZebSheet::SourceStatus status = Sheet()->GetSourceStatus();
    return status == QarIZebSheet::SourceNotFound || status == QarIZebSheet::SourceUnreadable;
}

QarZeb::Boolean QarZebDesignTable::IsBroken() const { return file_->IsMissing() ? QarZeb::True : QarZeb::False; }

// The mark can't be cleared while the data is still unavailable, and setting it to what it already
// is sends no notification.
void QarZebDesignTable::SetBroken(int broken)
{
    if (file_->IsMissing() == (broken != 0) || (!broken && !DataAvailable())) return;
    file_->SetMissing(broken != 0);
    SendChangeVisuNotification();
}

// Row 0 is never missing, as it chooses nothing. Without a sheet, only a negative row counts as
// missing.
bool QarZebDesignTable::IsRowMissing() const
{
    const int row = ConfigurationRow();
    const QarIZebSheet_var sheet = Sheet();
    return row < 0 || (row && sheet && row >= sheet->Rows());
}

// Decides afresh from three causes: lists of unequal length, a chosen row beyond the known cells,
// or a chosen row that the filter rejects. The notification goes out only when the answer differs
// from the last one.
int QarZebDesignTable::ComputeLightBroken()
{
    const bool isBroken = FAILED(CheckAssociationsSizes()) || (HasCells() && IsRowMissing()) ||
                          filter_->RejectsChosen(ConfigurationRow());
    if (std::exchange(isLightBroken_, isBroken) != isBroken) SendChangeVisuNotification();
    return isLightBroken_;
}

// Setting the mark needs no cause, and it lasts until ComputeLightBroken decides again. Clearing
// it is ignored while a cause remains.
void QarZebDesignTable::SetLightBroken(int broken)
{
    if (isLightBroken_ == (broken != 0)) return;
    if (!broken && (FAILED(CheckAssociationsSizes()) || IsRowMissing() || filter_->RejectsChosen(ConfigurationRow())))
        return;
    isLightBroken_ = broken != 0;
    SendChangeVisuNotification();
}
