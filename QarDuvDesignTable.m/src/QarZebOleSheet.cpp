/*
 * Links a sheet to a workbook file, writes cells into it and follows its editing in another
 * program. Cells are written in series: StartSeries locks the folder, opens the source and stops
 * listening, the cells follow, and EndSeries saves, closes, unlocks and restores. A series may
 * span many calls, with isOpen_ and folder_ carrying its state between them. For editing,
 * LaunchEditor subscribes to the source and opens it. Changes are merely noted until the program
 * closes the workbook, and the sheet's command is then told at an idle moment.
 */
#include "QarZebOleSheet.h"

#include "Ole.h"
#include "QarApplication.h"
#include "QarApplicationFrame.h"
#include "QarCallbackManager.h"
#include "QarEnvironment.h"
#include "QarErrorScope.h"
#include "QarFiles.h"
#include "QarIZebType.h"
#include "QarNotificationClass.h"
#include "QarOleLink.h"
#include "QarSheetCommand.h"
#include "QarSpecObject.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <utility>

// What workbook sheets share, whichever program reads them.

QarZebOleSheet::QarZebOleSheet() : isOleInitialized_(SUCCEEDED(OleInitialize(nullptr))) {}

QarZebOleSheet::~QarZebOleSheet()
{
    // OleInitialize also succeeds if OLE was already set up on this thread. Each success needs its
    // own OleUninitialize, a failure none.
    if (isOleInitialized_) OleUninitialize();
}

// The source

QarISpecObject_var QarZebOleSheet::GetOleSource()
{
    return feature_ ? feature_->GetSpecObject(QARZEB_SPECKEY_excelsheet) : QarISpecObject_var();
}

void QarZebOleSheet::SetOleSource(const QarISpecObject_var& source)
{
    if (!feature_) return;
    // The listening to the former source must end before the link to it is replaced.
    DeactivateCallback();
    DeactivateFileModifNotif();
    if (source) {
        feature_->SetSpecObject(QARZEB_SPECKEY_excelsheet, source);
        SourceWasAssigned();
    } else {
        feature_->ClearValue(QARZEB_SPECKEY_excelsheet);
    }
    isPathCached_ = false; // Restore already needs the new path
    Restore();
}

int QarZebOleSheet::GetSheetIndex() { return feature_ ? feature_->GetInteger(QARZEB_SPECKEY_sheetIndex) : 1; }

void QarZebOleSheet::SetSheetIndex(int index)
{
    if (!feature_) return;
    // Noted before the feature changes, so that AttributesChanged finds the index it knows and
    // doesn't take this for a change from elsewhere.
    knownIndex_ = std::max(index, 1);
    if (knownIndex_ == GetSheetIndex()) return;
    feature_->SetInteger(QARZEB_SPECKEY_sheetIndex, knownIndex_);
    ForgetReading();
}

void QarZebOleSheet::AttributesChanged()
{
    const int former = std::exchange(knownIndex_, GetSheetIndex());
    // 0 means that no index was known yet, so there is nothing to forget. A change from 2 to 3
    // makes the cells stale.
    if (former && former != knownIndex_) ForgetCells();
    QarZebSheet::AttributesChanged();
}

QarUnicodeString QarZebOleSheet::GetSourceFilePath()
{
    if (isPathCached_) return sourcePath_;
    const QarISpecObject_var source = GetOleSource();
    QarUnicodeString path;
    // If the path of an existing link can't be found, the former path is returned and the next
    // call tries again. Without a link the path becomes empty.
    if (!source || SUCCEEDED(QarGetOleLinkedObjectPath(source, path))) SetFoundPath(path);
    return sourcePath_;
}

void QarZebOleSheet::SetSourceFilePath(const QarUnicodeString& path)
{
    // An empty path drops the link. Linking to a file is the task of ChangeSourceFile.
    if (!path.GetLengthInChar()) SetOleSource(NULL_var);
}

QarZeb::Boolean QarZebOleSheet::ChangeSourceFile(const QarUnicodeString& path)
{
    // The comparison below must be with the path that the link has now, not with a remembered one.
    isPathCached_ = false;
    if (QarFileAccess(path, 0) != 0 || !IsOwnKind(path)) return QarZeb::False;
    if (path == GetSourceFilePath()) return QarZeb::True;
    const QarIContainer_var container = feature_ ? feature_->GetFeatContainer() : QarIContainer_var();
    if (!container) return QarZeb::False;
    const QarISpecObject_var link = QarCreateOleLinkedObject(path, container, "QarOleSite", "Literals.feat", 1, 0);
    if (!link) return QarZeb::False;
    // Reached once the new link exists. Each failure above returns earlier and leaves the former
    // source in place.
    SetOleSource(link);
    return QarZeb::True;
}

void QarZebOleSheet::Restore()
{
    if (const QarIInsertedObject_var source = GetOleSource()) source->Restore();
    QarZebSheet::Restore();
}

// A series that has no end isn't saved.
void QarZebOleSheet::ChangeComponentState(int from, int to)
{
    UnInitSource();
    folder_ = {};
    QarZebSheet::ChangeComponentState(from, to);
}

HRESULT QarZebOleSheet::remove(int closing)
{
    // Must be read before the base class removes the sheet, as it is found through the feature.
    // When closing, the link isn't deleted.
    const QarISpecObject_var link = closing ? QarISpecObject_var() : GetOleSource();
    const HRESULT status = QarZebSheet::remove(closing);
    QarDelete(link);
    return status;
}

bool QarZebOleSheet::HasReadableSource()
{
    const SourceStatus status = GetSourceStatus();
    return status != SourceNotFound && status != SourceUnreadable && GetOleSource();
}

bool QarZebOleSheet::WaitForFile(const QarUnicodeString& path)
{
    // Looks up to 50 times, with a pause after each miss.
    for (int attempt = 0; attempt < 50; ++attempt) {
        if (QarFileAccess(path, 0) == 0) return true;
        QarSleep(100);
    }
    return false;
}

// Writing

QarZeb::Boolean QarZebOleSheet::SetCell(int row, int column, const QarUnicodeString& value, QarZeb::Boolean first,
                                        QarZeb::Boolean last)
{
    return SetTypedCell(row, column, value, NULL_var, first, last);
}

QarZeb::Boolean QarZebOleSheet::SetTypedCell(int row, int column, const QarUnicodeString& value,
                                             const QarIZebType_var& type, QarZeb::Boolean first, QarZeb::Boolean last)
{
    // `first` opens the series and `last` ends it; a single cell has both set. Cells in between
    // rely on the source still being open.
    if (first && !StartSeries()) return QarZeb::False;
    if (!isOpen_) return QarZeb::False;
    const auto [line, cell] = LineAndCell(row, column);
    const bool isWritten = WriteSourceCell(line, cell, value, type);
    if (isWritten && !last) return QarZeb::True;
    // Reached with the last cell, or with one that couldn't be written. The latter ends the series
    // at once and without saving.
    return EndSeries(isWritten) ? QarZeb::True : QarZeb::False;
}

bool QarZebOleSheet::WriteRow(int row, const std::vector<TypedCell>& cells, bool isFirst, bool isLast)
{
    if (isFirst && !StartSeries()) return false;
    if (!isOpen_) return false;
    const auto write = [&](const TypedCell& to, const QarUnicodeString& text) {
        const auto [line, cell] = LineAndCell(row, to.column);
        return WriteSourceCell(line, cell, text, to.type);
    };
    const auto failed = std::ranges::find_if_not(cells, [&](const TypedCell& cell) { return write(cell, cell.text); });
    const bool isWritten = failed == cells.end();
    // If the very first row fails, there is nothing worth saving.
    if (!isWritten && isFirst) return EndSeries(false);
    // A later row that fails is taken back, and the series goes on without it. If the third cell
    // fails, the first two are emptied, so that no half row stays.
    if (!isWritten) std::for_each(cells.begin(), failed, [&](const TypedCell& cell) { write(cell, ""); });
    // EndSeries must come first in this condition: a last row that failed still has to save the
    // rows before it, though the result is false.
    return (!isLast || EndSeries(true)) && isWritten;
}

bool QarZebOleSheet::StartSeries()
{
    ForceParentLoad(); // which reads the workbook
    // Locked before the source is opened. If that fails, the local lock ends with this function;
    // otherwise folder_ keeps it until the series ends.
    const QarFolderLock folder(GetSourceFilePath());
    if (!MayWrite() || !InitSource(1)) {
        UnInitSource();
        return false;
    }
    folder_ = folder;
    // The sheet's own writing must not arrive as a change made in the program.
    DeactivateCallback();
    DeactivateFileModifNotif();
    return true;
}

QarZeb::Boolean QarZebOleSheet::ForceClose()
{
    if (isOpen_) EndSeries(true);
    return QarZeb::True;
}

bool QarZebOleSheet::EndSeries(bool isToBeSaved)
{
    // The user hears of cells that aren't in the file, whoever writes them.
    const QarErrorScope errors(QarErrorScope::Show);
    // Saving needs the open source, so it comes before UnInitSource. The folder is unlocked after
    // both.
    const bool isSaved = isToBeSaved && SaveSource();
    UnInitSource();
    folder_ = {};
    if (isSaved) NoteOwnWrite();
    Restore();
    return isSaved;
}

// Editing in the program

HRESULT QarZebOleSheet::LaunchEditor()
{
    if (!QarApplicationFrame::GetFrame()) return E_FAIL;
    QarApplicationFrame::SetBusyCursor();
    // Subscribed before the program starts, so that no change or closing is missed.
    ActivateOleNotifications();
    const QarIOleInsertedObject_var source = GetOleSource();
    if (!HasProgram() || !source) return E_FAIL;
    const HRESULT status = source->Edit();
    if (SUCCEEDED(status)) DuringSheetEdition_ = 1;
    return status;
}

void QarZebOleSheet::ActivateOleNotifications()
{
    // One subscription is enough; a second would report each event twice.
    if (listenedTo_ || !HasReadableSource()) return;
    const QarISpecObject_var source = GetOleSource();
    if (const QarIOleInsertedObject_var program = source) program->Connect();
    const QarIContentObjectEvents_var events = source;
    if (!events) return;
    AddCallback(this, events, events->GetModifiedNotification(), &QarZebOleSheet::OnOleSourceModification);
    AddCallback(this, events, events->GetCloseNotification(), &QarZebOleSheet::OnOleSourceEditorClose);
    listenedTo_ = source;
}

void QarZebOleSheet::DeactivateCallback()
{
    // Uses the source that was subscribed to, as the feature may have another by now. A second
    // call finds none and does nothing.
    const QarISpecObject_var source = std::exchange(listenedTo_, NULL_var);
    if (const QarIContentObjectEvents_var events = source) RemoveSubscriberCallbacks(this, events);
    if (const QarIOleInsertedObject_var program = source) program->Disconnect();
}

void QarZebOleSheet::OnOleSourceModification(const char*, void*, QarNotification*, void*, int)
{
    isSourceModified_ = true;
}

void QarZebOleSheet::OnOleSourceEditorClose(const char*, void*, QarNotification*, void*, int)
{
    if (DuringSheetEdition_ == 1) DuringSheetEdition_ = 0;
    // A workbook closed without changes needs no reaction. The flag is cleared for the next
    // editing.
    if (!std::exchange(isSourceModified_, false)) return;
    DeactivateCallback();
    if (GetSourceFormat() == LotusFormat) QarSleep(500);
    // The command is called at an idle moment, not from within the notification of the program
    // that is just closing.
    if (QarApplication* application = QarApplication::MainApplication())
        application->Subscribe(QarApplication::IdleMoment, GetCallbackCommand(), this,
                               QarSheetCommand::NotifyOleSourceModifyAndClose);
}

const char* QarZebOleSheet::EvtModifyAndCloseNotification()
{
    return QarNotificationClass("QarZebOleSheetEvtModifyAndCloseNotificationEvt");
}
