/*
 * Ties a design table to its sheet and keeps the two in step when the sheet is exchanged or its
 * file changes. A new file becomes a sheet, which takes over the settings of the former one and
 * its place as input of other relations. While subscribed, the table hears of new file dates and
 * then follows, asks or ignores, depending on its update mode. Following itself is left to
 * ManageSheetModifications.
 */
#include "QarCallbackManager.h"
#include "QarCommand.h"
#include "QarDuvErrorManager.h"
#include "QarFiles.h"
#include "QarIExternalSourceControl.h"
#include "QarIRedrawEvent.h"
#include "QarIReplace.h"
#include "QarISpecAttribute.h"
#include "QarIZebMorlanObjectLog.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarTime.h"
#include "QarUserHandler.h"
#include "QarZebCreateSheetError.h"
#include "QarZebDesignTable.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebSheet.h"
#include "QarZebSheetKind.h"
#include "QarZebSpecKeys.h"
#include "QarZebTableFile.h"
#include "QarZebValueServices.h"

#include <cstdio>
#include <memory>

// The sheet of a design table and its file.

QarIZebSheet_var QarZebDesignTable::Sheet() const
{
    // Read from the feature at each call, so there is no second copy to keep in step after an
    // undo. Empty without a feature or a sheet.
    return Feature() ? Feature()->GetSpecObject(QARZEB_SPECKEY_sheet) : QarISpecObject_var();
}

namespace
{
void Log(const QarIZebMorlanObjectLog_var& sheet, int code)
{
    if (sheet) sheet->Log(code, "QarZebDesignTable::SetSheet");
}
} // namespace

// The order matters: the subscription is removed while Sheet() still gives the former sheet, since
// that is where the callback is registered. The new one is subscribed to with the same mode once
// it is in place.
void QarZebDesignTable::SetSheet(const QarIZebSheet_var& sheet)
{
    constexpr int attached = 0, released = 2;

    const QarIZebSheet_var former = Sheet();
    if (!Feature() || former == sheet) return;
    DeactivateSheetUpdateMessage();
    Log(former, released);
    const QarISpecObject_var old = former;
    if (old && sheet && old->GetFather() == Feature()) ReplaceAsInput(old, sheet); // the old sheet will be deleted
    Feature()->SetSpecObject(QARZEB_SPECKEY_sheet, sheet);
    Log(sheet, attached);
    // What was read belongs to the former sheet.
    file_->Forget();
    mustFollowSheet_ = true;
    MarkReadersOfCells(); // only now they can read the new sheet
    ActivateSheetUpdateMessage(sheetUpdateMode_);
}

void QarZebDesignTable::AddDelayedMessage(const QarUnicodeString& text, const QarUnicodeString& title,
                                          const QarUnicodeString& kind) const
{
    const QarIContainer_var container = Feature() ? Feature()->GetFeatContainer() : QarIContainer_var();
    // Without a container there is nowhere to put the message, and a table that serves an
    // optimization stays silent.
    if (servesOptimization_ || !container) return;
    QarZebValueServices::AddDelayedMessage(container, Name(), text, title, kind, 0, "", 0, 0);
}

// Another file

int QarZebDesignTable::ChangeDTFile(const QarUnicodeString& path)
{
    // Gives 0 with the former sheet still in place if the file can't be accessed or gives no
    // usable sheet. After the exchange, 0 means that the table couldn't follow the new cells.
    const QarVar<QarZebDesignTable> untilTheEnd(this);
    Load();
    const QarIZebParmFactory_var factory = Feature() ? Feature()->GetFeatContainer() : QarIContainer_var();
    if (!factory || FAILED(QarFileAccess(path, 0))) return 0;
    QarErrorScope errors(QarErrorScope::HandOn);
    const QarIZebSheet_var sheet = factory->CreateSheet(path, QarZebSheetKind::ByFile);
    // A sheet may have been created although errors were reported, so both are looked at.
    const bool isRefused = QarDuvErrorManager::Instance()->ErrorCount(QarZebCreateSheetError::ClassName()) != 0;
    if (!sheet || isRefused) {
        // The user gets one warning instead of the collected errors, which would otherwise be
        // handed on at the end of the scope.
        errors.Close(QarErrorScope::Forget);
        if (isRefused) QarShowWarning(QarGetNlsString("QarZebImportServices", "SheetCreationFailed"), "", "Warning");
        QarDelete(sheet);
        return 0;
    }

    const QarIZebSheet_var former = Sheet();
    // Has to be asked before SetSheet, which forgets the cells.
    const bool isComparable = former && DataAvailable();
    if (former) {
        // Set before the new sheet is attached, so that its cells are read the same way as the
        // former ones.
        sheet->SetOrientation(former->GetOrientation());
        sheet->SetCopyMode(former->CopyMode());
        const QarIZebOleSheet_var workbook = sheet, formerWorkbook = former;
        if (workbook && formerWorkbook) workbook->SetSheetIndex(formerWorkbook->GetSheetIndex());
    }
    SetSheet(sheet);
    // The broken state came from the former file.
    SetBroken(0);
    bool isFollowed = true;
    if (isComparable)
        isFollowed = ManageSheetModifications(QarZeb::True) == DTNoError;
    else
        Restore();
    if (IsActivated() && !IsUpdated()) Evaluate();
    QarRedraw(Feature());
    return isFollowed;
}

// Relations that read the sheet itself go on with the new one.
void QarZebDesignTable::ReplaceAsInput(const QarISpecObject_var& former, const QarBaseUnknown_var& sheet)
{
    // Looks up which input attributes point to the former sheet, and has the owner of each put the
    // new one in its place. Owners that can't replace are passed over.
    const QarUnicodeString inputs = QARZEB_SPECKEY_relparamin->GetName();
    const std::unique_ptr<QarListValQarBaseUnknown_var> uses(
        former->InverseAttrLink(QarISpecObject::ClassName(), inputs, ""));
    QarBaseUnknown_var replacement = sheet;
    for (const QarISpecAttribute_var use : *uses)
        if (const QarIReplace_var reader = use->GetOwner()) reader->Replace(inputs, replacement, former);
}

// A changed file

void QarZebDesignTable::ActivateSheetUpdateMessage(int mode)
{
    // Only the two lowest bits count: 5 becomes 1. The mode is kept even without a sheet, for
    // SetSheet to use later.
    sheetUpdateMode_ = mode & 3;
    const QarIZebSheet_var sheet = Sheet();
    // A second call changes the mode but adds no second callback.
    if (!sheet || sheetSubscription_) return;
    sheetSubscription_ = AddCallback(this, sheet->GetCallbackCommand(), sheet->GetFileDateChangedNotification(),
                                     &QarZebDesignTable::OnSheetFileDateChanged);
}

void QarZebDesignTable::DeactivateSheetUpdateMessage()
{
    // Cleared even when the sheet is gone, or else a later activation would take the table for
    // subscribed.
    const int subscription = std::exchange(sheetSubscription_, 0);
    const QarIZebSheet_var sheet = Sheet();
    if (sheet && subscription) RemoveCallback(this, sheet->GetCallbackCommand(), subscription);
}

void QarZebDesignTable::OnSheetFileDateChanged(const char*, void*, QarNotification*, void*, int)
{
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return;
    QarUnicodeString storedDate, fileDate;
    sheet->IsFileModified(storedDate, fileDate);
    // A date that was declined isn't asked about again until the file gets another one.
    if (file_->IsIgnored(fileDate)) return;
    int isEditable = 0;
    // Comes before the update mode, so a version that mustn't be edited is taken back even if
    // changes are ignored. If the question itself fails, the file counts as editable.
    if (SUCCEEDED(QarZebSheet::IsEditableVersion(sheet, isEditable)) && !isEditable) return TakeBackFile(sheet);

    const bool isCopied = sheet->CopyMode();
    if (sheetUpdateMode_ == IgnoreFile || (sheetUpdateMode_ == FollowWithoutCopy && isCopied)) return;
    // Without a copy in the document there is no choice to offer: the cells are those of the file.
    if (!isCopied) {
        ManageSheetModifications(mayWarn_ ? QarZeb::True : QarZeb::False);
    } else if (sheetUpdateMode_ == FollowFile) {
        ManageSheetModifications(QarZeb::False);
    } else if (QarAskQuestion(QarDesignTableText("SynchroQuestion", {Name()}), QarDesignTableText("SynchroHd2"),
                              "Question") == QarUserHandler::Yes) {
        ManageSheetModifications(QarZeb::True);
    } else {
        file_->Ignore(fileDate);
    }
    QarRedraw(Feature());
}

// Sets the changed file aside and has the source control bring its own again. The changes aren't
// lost: "a.txt" is kept as "a.txt.backup", and the message names it.
void QarZebDesignTable::TakeBackFile(const QarIZebSheet_var& sheet)
{
    if (!SheetObject()->MayWrite()) return;
    const QarUnicodeString path = sheet->GetSourceFilePath(), backup = path + ".backup";
    QarFolderLock folder(path); // nobody changes the file between its copy and its deletion
    // Nothing is deleted unless the copy has succeeded.
    if (FAILED(QarFCopy(path, backup, 1))) return;
    if (FAILED(QarDeleteFile(path))) {
        // The file is still in place, so the copy is superfluous.
        QarDeleteFile(backup);
        return;
    }
    // Released before the source is asked to put a file into this folder.
    folder = {};
    if (const QarIExternalSourceControl_var source = sheet) source->Synchronize(4);
    AddDelayedMessage(QarDesignTableText("QRTNoRight", {backup}), QarGetNlsString("QarQufOptimizeDlg", "Error"), "E");
    ManageSheetModifications(QarZeb::True);
}

// Times

HRESULT QarZebDesignTable::GetTime(bool isOfFile, QarTime& time)
{
    int status = 0;
    SynchronizeStatus(status);
    // The status is unknown without a sheet, copy or path, so from here on there is a sheet.
    if (status == 2) return E_FAIL;
    QarUnicodeString storedDate, fileDate;
    Sheet()->IsFileModified(storedDate, fileDate);
    int day = 0, month = 0, year = 0, hour = 0, minute = 0, second = 0;
    const QarUnicodeString& date = isOfFile ? fileDate : storedDate;
    // The text has the day first, while QarTime takes the year first. All six numbers are needed:
    // a date without time of day gives 3 and fails, and the caller's time stays untouched.
    if (std::sscanf(date.CastToCharPtr(), "%d/%d/%d %d:%d:%d", &day, &month, &year, &hour, &minute, &second) != 6)
        return E_FAIL;
    time = QarTime(year, month, day, hour, minute, second);
    return S_OK;
}

// The time stored with the copy, as opposed to that of the file itself.
HRESULT QarZebDesignTable::GetLastSynchronizedTime(QarTime& time) { return GetTime(false, time); }
HRESULT QarZebDesignTable::GetReferenceTime(QarTime& time) { return GetTime(true, time); }

// The user's settings

int QarZebDesignTable::GetCopyModeSetting()
{
    return QarJuxServices::GetSheetSetting(&QarIHuxKnowledgeSheetSettingAtt::GetCopyMode, 0);
}

int QarZebDesignTable::GetSynchronizationSetting()
{
    // TakeUp turns this into the update mode: 0 follows the file, 1 asks, and anything else
    // ignores it.
    return QarJuxServices::GetSheetSetting(&QarIHuxKnowledgeSheetSettingAtt::GetSynchronization, 0);
}
