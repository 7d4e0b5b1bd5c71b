#include "QarApplicationFrame.h"
#include "QarDTDelayedCmd.h"
#include "QarEnvironment.h"
#include "QarIContainer.h"
#include "QarIExternalSourceControl.h"
#include "QarIGiveDTProperties.h"
#include "QarIRedrawEvent.h"
#include "QarIZebCheck.h"
#include "QarIZebMorlanObjectLog.h"
#include "QarIZebRelationFactory.h"
#include "QarMessageBoxes.h"
#include "QarSpecUpdate.h"
#include "QarUserHandler.h"
#include "QarZebColumnBindings.h"
#include "QarZebDesignTable.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebRelationFactory.h"
#include "QarZebRowFilter.h"
#include "QarZebSetting.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebTableFile.h"

#include <algorithm>
#include <utility>
#include <vector>

// Loading a design table, and its place among other relations.

namespace
{
enum Synchronization { Automatic = 0, Ask = 1 }; // by the user's setting; anything else: never
}

// A table that was made from another one, instead of the start-up, was copied as a part of something else. It isn't
// restored by itself.
//
// Each step needs what the one before has found: the cells tell whether the table is broken and how its columns are
// named, by that the relation takes its outputs, and only then it is known whether it is active and has to follow its
// sheet.
void QarZebDesignTable::Restore()
{
    if (isRestoring_ || !Feature()) return;
    const QarISpecObject_var startUp = Feature()->GetStartUp();
    if (!startUp || startUp != Feature()->GetReference()) return SetSubscribed(false);
    const QarZebSetting restoring(isRestoring_, true);
    const bool isFirst = !std::exchange(wasRestored_, true);
    TakeUp();
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) {
        QarZebRelation::Restore();
        return Desactivate();
    }
    if (const QarIParmRestore_var source = sheet) source->Restore();
    const bool isChanged = RestoreCells(*sheet, isFirst);
    const bool isFileBack = !file_->WasRefused() && SheetObject()->NoteMissing(IsBroken());
    if (IsLoaded()) UpdateColumnNames(false);
    CheckAssociations(false);
    QarZebRelation::Restore();
    ActivateSheetUpdateMessage(sheetUpdateMode_);
    filter_->Subscribe();
    if (isFirst && isChanged) NoteSavedValues();
    const bool hasFailed = IsActivated() && QarSpecUpdate::IsOutdated(*QarSpecObject::Of(Feature()));
    if (isChanged || (isFirst && hasFailed))
        SheetHasChanged();
    else if (isFileBack)
        HaveTurnOnceRestored(); // others may have set the parameters meanwhile
    BindReturned();
    ComputeLightBroken();
}

void QarZebDesignTable::EndRestoration()
{
    ManageRanges();
    QarZebRelation::EndRestoration();
}

void QarZebDesignTable::TakeUp()
{
    const int setting = GetSynchronizationSetting();
    sheetUpdateMode_ = setting == Automatic ? FollowFile : setting == Ask ? AskUser : IgnoreFile;
    if (UserAccess() == AccessNone || UserAccess() == AccessInternal) mayWarn_ = false;
    AddInContainerList();
    triedRow_ = ConfigurationRow();
}

// Others may have changed the file, and nothing has followed that yet.
void QarZebDesignTable::NoteSavedValues()
{
    for (const auto& [column, parameter, entry] : Bindings().All())
        savedValues_.emplace_back(parameter, parameter->Show());
    QarListValQarBaseUnknown_var checks;
    Feature()->GetFeatContainer()->ListMembers(QarIZebCheck::ClassName(), checks);
    for (const QarIZebCheck_var check : checks)
        if (IsTrue(check->GetResultParameter())) heldChecks_.Append(check);
}

QarListValQarBaseUnknown_var QarZebDesignTable::ChangedSinceSave() const
{
    QarListValQarBaseUnknown_var changed;
    for (const auto& [parameter, saved] : savedValues_)
        if (parameter->Show() != saved) changed.Append(parameter);
    return changed;
}

QarListValQarBaseUnknown_var QarZebDesignTable::FailedSinceSave() const
{
    QarListValQarBaseUnknown_var failed;
    for (const QarIZebCheck_var check : heldChecks_) {
        const QarIZebParm_var result = check ? check->GetResultParameter() : QarIZebParm_var();
        if (result && result->IsSet() && !IsTrue(result)) failed.Append(check);
    }
    return failed;
}

// True when the cells are others than those that the document was saved with.
bool QarZebDesignTable::RestoreCells(QarIZebSheet& sheet, bool isFirst)
{
    const QarUnicodeString fileDate = SheetObject()->ShownFileDate();
    const bool isModified = SheetObject()->HasUnseenContent();
    const bool isCopied = sheet.CopyMode();
    const bool isFetched = !isFirst || FetchManagedSource(&sheet, fileDate);
    const bool follows = !mayWarn_ || GetSynchronizationSetting() == Automatic;
    const bool isOutOfStep = !isFetched || IsSourceMissing() || (isCopied && isModified);
    if (isFirst && isOutOfStep && !follows && GetSynchronizationSetting() == Ask) Heal();
    const bool isRefused = file_->IsRefused();
    SetBroken(!isRefused && !DataAvailable());
    if (IsBroken() || file_->IsUnfetched()) return false;
    if (!isCopied) return !isRefused && !IsLoaded() && ReadModifiedFile(isModified);

    const QarZebTableFile::Reading reading(*file_);
    sheet.UpdateLocalCopyFromSpec();
    if (!isFirst || !isFetched || !isModified || isRefused) return false;
    if (!follows) {
        file_->Ignore(fileDate);
        return false;
    }
    UpdateColumnNames(false); // the former names, which tell afterwards what was renamed
    if (file_->Read()) return true;
    WarnOfSheet("UpdateMessage", "UpdateHeader");
    return false;
}

// An unchanged file is read when somebody needs the cells.
bool QarZebDesignTable::ReadModifiedFile(bool isModified)
{
    isFileModifiedSinceSave_ = isModified;
    if (!isModified) return false;
    const QarZebTableFile::Reading reading(*file_);
    if (file_->Read()) return true;
    SetBroken(1);
    return false;
}

// Fetches a file that data management keeps. False when it doesn't give the file.
bool QarZebDesignTable::FetchManagedSource(const QarIZebSheet_var& sheet, const QarUnicodeString& fileDate)
{
    constexpr int fetch = 1;

    int isThere = 0, mode = 0, isSame = 0;
    if (FAILED(QarZebSheet::IsProjectionDone(sheet, isThere)) || isThere) return true;
    const QarIGiveDTProperties_var properties = Feature()->GetFather();
    if (!properties || FAILED(properties->GetIntegrationMode(mode)) || mode != fetch) return false;
    if (SUCCEEDED(QarZebSheet::IsSynchroWithPDMVersion(sheet, isSame)) && isSame == 1) {
        file_->FetchFirst();
        file_->Ignore(fileDate);
        return true;
    }
    const QarIExternalSourceControl_var source = sheet;
    return !source || SUCCEEDED(source->Synchronize(4));
}

void QarZebDesignTable::WarnOfSheet(const char* text, const char* title) const
{
    if (mayWarn_ && QarApplicationFrame::GetFrame() && IsActivated())
        AddDelayedMessage(QarDesignTableText(text, {Name()}), QarDesignTableText(title), "W");
}

HRESULT QarZebDesignTable::ForceRestoreIfNeeded()
{
    if (!Feature()) return E_FAIL;
    if (!wasRestored_) Restore();
    return S_OK;
}

// Synchronising on demand

QarListValQarBaseUnknown_var* QarZebDesignTable::GetListDTToHeal()
{
    static auto& tables = *new QarListValQarBaseUnknown_var;
    return &tables;
}

void QarZebDesignTable::Heal()
{
    if (!GetListDTToHeal()->Locate(Feature())) GetListDTToHeal()->Append(Feature());
    QarDTDelayedCmd::ShowDTSynchroPanelDelayed();
}

HRESULT QarZebDesignTable::SynchronizeStatus(int& status)
{
    constexpr int isOld = 0, isUpToDate = 1, unknown = 2;

    const QarIZebSheet_var sheet = Sheet();
    QarUnicodeString storedDate, fileDate;
    if (!sheet || !sheet->CopyMode() || sheet->GetSourceStatus() == QarIZebSheet::SourceNoPath)
        status = unknown;
    else
        status = sheet->IsFileModified(storedDate, fileDate) ? isOld : isUpToDate;
    return S_OK;
}

HRESULT QarZebDesignTable::Synchronize() { return ManageSheetModifications(QarZeb::True) == DTNoError ? S_OK : E_FAIL; }

// Undo and deletion

void QarZebDesignTable::UndoCreate(unsigned char keepOutputs)
{
    DeactivateSheetUpdateMessage();
    filter_->Unsubscribe();
    RemoveFromContainerList();
    QarZebRelation::UndoCreate(keepOutputs);
}

// Called after an undo, which may have changed bindings, filter and cells. If it has brought back the sheet or the
// table itself, these read the file at once: else the table would follow it as soon as somebody looks at the cells, and
// nothing could be redone.
void QarZebDesignTable::RestoreEvents()
{
    if (!Feature()) return;
    BindingsHaveChanged();
    QarZebRelation::RestoreEvents();
    const bool isBack = !std::exchange(wasRestored_, true);
    if (isBack)
        TakeUp();
    else
        AddInContainerList();
    triedRow_ = ConfigurationRow();
    idleColumns_ = {};
    QarZebSheet* sheet = SheetObject();
    if (file_->WasRefused()) file_->IsRefused(); // it may have another file now
    const bool isSheetBack = IsLoaded() && !(sheet && sheet->HasCells());
    if (isSheetBack) file_->Forget();
    if (isBack || isSheetBack) {
        file_->LoadAgain();
        if (sheet && !DataAvailable()) SetBroken(1);
    }
    ActivateSheetUpdateMessage(sheetUpdateMode_);
    filter_->Subscribe();
    // The table follows its sheet with the next change, and not now: the next undo would know nothing of bindings and
    // values that change here.
    mustFollowSheet_ = HasCells();
    if (mustFollowSheet_) {
        UpdateColumnNames(false);
        if (sheet && sheet->HasFollowedCells()) LimitConfiguration();
    }
    BindReturned();
    ComputeLightBroken();
}

// A series of new rows may have no end.
void QarZebDesignTable::ChangeComponentState(int from, int to)
{
    lastWrittenRow_ = 0;
    folder_ = {};
    QarZebRelation::ChangeComponentState(from, to);
}

void QarZebDesignTable::LetGo(int closing)
{
    if (const QarIZebMorlanObjectLog_var log = Sheet(); log && !closing) log->Log(2, "QarZebDesignTable::remove");
    if (!closing && Feature()) RemoveRanges(std::vector(Bindings().All()));
    RemoveFromContainerList();
    GetListDTToHeal()->RemoveValue(Feature());
    QarZebRelation::LetGo(closing);
}

void QarZebDesignTable::Reconnect()
{
    EmptyLists(); // publications may lead to others now
    CheckAssociations(true);
    QarZebRelation::Reconnect();
}

// The design tables of its container

namespace
{
QarListValQarBaseUnknown_var* TablesBeside(const QarISpecObject_var& table)
{
    const QarIZebRelationFactory_var factory = table ? table->GetFeatContainer() : QarIContainer_var();
    return factory ? QarCast<QarZebRelationFactory>(factory->GetImpl())->GetListOfDesignTables() : nullptr;
}
} // namespace

void QarZebDesignTable::AddInContainerList()
{
    auto* tables = TablesBeside(Feature());
    if (tables && !tables->Locate(Feature())) tables->Append(Feature());
}

void QarZebDesignTable::RemoveFromContainerList()
{
    if (auto* tables = TablesBeside(Feature())) tables->RemoveValue(Feature());
}

// Its place in the document's tree

namespace
{
// The library that declares the interface needn't be there.
bool Answers(const QarISpecObject_var& object, const char* interfaceName)
{
    IID id;
    return object && QueryDicoIIDNameByName(interfaceName, id) && object->FindInterface(id);
}
} // namespace

// Leaves out parameters that the user hasn't made, except for the two that each table has.
void QarZebDesignTable::GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    static const bool hidesSheet = QarGetEnv("DTNoSheetDisplay") != nullptr;

    QarListValQarISpecObject_var all;
    QarZebRelation::GetDirectChildren(interfaceName, all);
    const QarISpecObject_var activity = ActivityFacet(), configuration = ConfigurationParameter();
    for (const QarISpecObject_var& child : all) {
        const QarIZebParm_var parameter = child;
        const bool isOwn = child == activity || child == configuration;
        if (!isOwn && (!parameter || parameter->UserAccess() == QarIZebParm::ParmUser)) children.Append(child);
    }
    for (const QarISpecObject_var& own : {activity, configuration})
        if (all.Locate(own)) children.Append(own);
    const QarISpecObject_var sheet = Sheet();
    if (!hidesSheet && (!interfaceName || Answers(sheet, interfaceName)) && sheet) children.Append(sheet);
}

// Other relations

QarZeb::Boolean QarZebDesignTable::ManageCycles(QarZeb::Boolean interactive) const
{
    const bool isLoop = LeadsToItself();
    if (isLoop && interactive && mayWarn_ && QarApplicationFrame::GetFrame())
        AddDelayedMessage(QarDesignTableText("CycleMessage"), QarDesignTableText("CycleHeader"), "W");
    return !isLoop;
}

QarZeb::Boolean QarZebDesignTable::ManageRelationsConflicts(QarZeb::Boolean interactive)
{
    std::vector<QarZebColumnBinding> taken;
    std::vector<QarIZebRelation_var> drivers;
    for (const QarZebColumnBinding& binding : Bindings().All()) {
        const QarIZebRelation_var driver = binding.parameter->Relation();
        if (!driver || driver == this) continue;
        taken.push_back(binding);
        drivers.push_back(driver);
    }
    if (taken.empty()) return QarZeb::True;
    if (!interactive || !QarApplicationFrame::GetFrame()) return QarZeb::False;
    const int answer = QarAskQuestionWithCancel(QarDesignTableText("ConflictsQuestion"),
                                                QarDesignTableText("ConflictsHeader"), "QuestionCancel");
    if (answer != QarUserHandler::Yes && answer != QarUserHandler::No) return QarZeb::False;
    if (answer == QarUserHandler::Yes)
        Unbind(taken);
    else
        for (const QarIZebRelation_var& driver : drivers) driver->Desactivate();
    return QarZeb::True;
}

int QarZebDesignTable::IsDTLinkedWithOptimization()
{
    const QarISpecObject_var father = Feature() ? Feature()->GetFather() : QarISpecObject_var();
    return Answers(father, "QarIOptimizationLog");
}
