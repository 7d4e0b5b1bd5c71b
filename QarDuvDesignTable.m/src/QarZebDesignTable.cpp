#include "QarZebDesignTable.h"

#include "QarIContainer.h"
#include "QarIExternalSourceControl.h"
#include "QarIParmManipulator.h"
#include "QarIRedrawEvent.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarZebColumnBindings.h"
#include "QarZebColumnHistory.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebParmLimits.h"
#include "QarZebRunningText.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebSpecKeys.h"

#include <algorithm>

// The chosen row, the sheet's columns, and what is wrong with the table.

QAR_EXTENSION(QarZebDesignTable, "DesignTable");

QarZebDesignTable::QarZebDesignTable()
    : columns_(std::make_unique<QarZebSheetColumns>()),
      columnHistory_(std::make_unique<QarZebColumnHistory>()),
      bindings_(std::make_unique<QarZebColumnBindings>())
{
}
QarZebDesignTable::~QarZebDesignTable() = default;

QarZebSheet* QarZebDesignTable::SheetObject() const
{
    const QarIZebSheet_var sheet = Sheet();
    return sheet ? QarCast<QarZebSheet>(sheet->GetImpl()) : nullptr;
}

// The chosen row

QarIZebParm_var QarZebDesignTable::ConfigurationParameter()
{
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
    Load();
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return DTNoSheet;
    if (row < 0 || (row && row >= sheet->Rows())) return DTBadRow;
    Feature()->SetInteger(QARZEB_SPECKEY_configrow, row);
    if (const QarIZebParm_var configuration = ConfigurationParameter()) configuration->Valuate(row);
    ComputeLightBroken();
    return DTNoError;
}

void QarZebDesignTable::ManageRanges()
{
    Load();
    const QarIZebParm_var configuration = ConfigurationParameter();
    const QarIZebSheet_var sheet = Sheet();
    if (!configuration || !sheet || !isLoaded_) return;
    const int last = std::max(sheet->Rows() - 1, 0);
    const QarZebParmLimits limits = QarZebParmLimits::Of(configuration->Manipulator());
    if (limits.hasLow && limits.hasHigh && limits.low == 0 && limits.high == last) return;
    const QarZebRunningText ownChange(*Feature(), QarZebRunningText::Event); // doesn't mark the table
    configuration->CreateManipulator()->SetRange(0, 1, last, 1);
    if (const QarZebRelation_var driver = configuration->Relation()) driver->HaveTurnNext();
}

// Reading the sheet

void QarZebDesignTable::Load()
{
    if (isLoaded_ || isBroken_ || IsKeptFromFile()) return;
    isLoaded_ = true;
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return;
    if (std::exchange(mustFetchSource_, false))
        if (const QarIExternalSourceControl_var source = sheet) source->Synchronize(4);
    ignoredSheetDate_ = {};
    const QarUnicodeString followed = SheetObject()->StoredDigest();
    sheet->UpdateLocalCopy(0, 0);
    UpdateColumnNames(false);
    ManageRanges();
    if (SheetObject()->StoredDigest() != followed) SheetHasChanged();
}

QarIDesignTable::DTError QarZebDesignTable::UpdateColumnNames(bool tellUser)
{
    Load();
    const QarIZebSheet_var sheet = Sheet();
    const QarZebSheet* implementation = sheet ? SheetObject() : nullptr;
    const unsigned revision = implementation ? implementation->Revision() : namesRevision_;
    QarZebSheetColumns read;
    for (int i = 1, last = sheet && sheet->Rows() ? sheet->Columns() : 0; i <= last; ++i)
        if (!read.Append(QarZebSheetColumns::Column(sheet->Cell(1, i)))) break;
    *columns_ = std::move(read); // whole, also when the memory ends meanwhile
    namesRevision_ = revision;
    if (!sheet) return DTNoSheet;
    if (!columns_->AreUnique()) {
        if (mayWarn_ && tellUser)
            AddDelayedMessage(QarDesignTableText("ColumnNamesNotUnique", {columns_->RefusedName()}),
                              QarDesignTableText("ColumnNamesNotUniqueHd"), "W");
        return DTDuplicateColumn;
    }
    columnHistory_->Note(columns_->Names());
    return DTNoError;
}

const QarZebSheetColumns& QarZebDesignTable::Columns() const
{
    auto& self = const_cast<QarZebDesignTable&>(*this);
    self.Load();
    const QarZebSheet* sheet = SheetObject();
    if (isLoaded_ && sheet && sheet->Revision() != namesRevision_) self.UpdateColumnNames(false);
    return *columns_;
}

const QarListValQarUnicodeString* QarZebDesignTable::ColumnNames() const { return &Columns().Names(); }

// What is wrong

bool QarZebDesignTable::DataAvailable() const
{
    const QarIZebSheet_var sheet = Sheet();
    return sheet && (sheet->CopyMode() || !IsSourceMissing());
}

// Whether the document expects a file and doesn't find it.
bool QarZebDesignTable::IsSourceMissing() const
{
    const QarIZebSheet::SourceStatus status = Sheet()->GetSourceStatus();
    return status == QarIZebSheet::SourceNotFound || status == QarIZebSheet::SourceUnreadable;
}

bool QarZebDesignTable::IsKeptFromFile()
{
    QarZebSheet* sheet = SheetObject();
    const bool wasKept = std::exchange(isKeptFromFile_, sheet && sheet->IsKeptFromFile());
    if (isKeptFromFile_ && !wasKept) TellOfRefusedFile();
    return isKeptFromFile_;
}

void QarZebDesignTable::TellOfRefusedFile() const
{
    const QarZebRunningText missesIt(*Feature(), QarZebRunningText::Event);
    SheetObject()->MayTake(SheetObject()->GetSourceFilePath());
}

bool QarZebDesignTable::HasFileOtherContent() const
{
    QarZebSheet* sheet = SheetObject();
    QarUnicodeString digest;
    return sheet && sheet->HasFileContentChanged(digest) == 1 && digest.GetLengthInChar();
}

void QarZebDesignTable::SetBroken(int broken)
{
    if (isBroken_ == (broken != 0) || (!broken && !DataAvailable())) return;
    isBroken_ = broken != 0;
    SendChangeVisuNotification();
}

bool QarZebDesignTable::IsRowMissing() const
{
    const int row = ConfigurationRow();
    const QarIZebSheet_var sheet = Sheet();
    return row < 0 || (row && sheet && row >= sheet->Rows());
}

bool QarZebDesignTable::IsRowRejected()
{
    const QarIZebRelationExp_var filter = GetConfigurationsFilter();
    const QarIZebCheck_var check = filter;
    if (!check || !filter->IsActivated()) return false;
    if (areInvalidConfigurationsKnown_) return invalidConfigurations_.Locate(ConfigurationRow()) != 0;
    const QarIZebParm_var result = check->GetResultParameter();
    return result && result->IsSet() && !result->Value()->AsBoolean();
}

int QarZebDesignTable::ComputeLightBroken()
{
    const bool isBroken = FAILED(CheckAssociationsSizes()) || (isLoaded_ && IsRowMissing()) || IsRowRejected();
    if (std::exchange(isLightBroken_, isBroken) != isBroken) SendChangeVisuNotification();
    return isLightBroken_;
}

void QarZebDesignTable::SetLightBroken(int broken)
{
    if (isLightBroken_ == (broken != 0)) return;
    if (!broken && (FAILED(CheckAssociationsSizes()) || IsRowMissing() || IsRowRejected())) return;
    isLightBroken_ = broken != 0;
    SendChangeVisuNotification();
}
