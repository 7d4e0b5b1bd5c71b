#include "QarSheetCommand.h"

#include "QarApplication.h"
#include "QarCallbackManager.h"
#include "QarEnvironment.h"
#include "QarNotificationClass.h"
#include "QarScriptReplay.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebSheet.h"

namespace
{
constexpr int period = 20000, periodDuringEdition = 3000; // milliseconds
}

QarSheetCommand::QarSheetCommand(QarZebSheet& sheet)
    : QarCommand(QarApplication::MainApplication(), "QarSheetCommand"), sheet_(&sheet)
{
}

void QarSheetCommand::Watch()
{
    QarApplication* application = QarApplication::MainApplication();
    if (isWatching_ || !application) return;
    isWatching_ = true;
    application->AddTimeOut(period, this, nullptr, OnSheetWatchTimeOut);
}

void QarSheetCommand::Rest()
{
    if (isWatching_) StopTimers();
    isWatching_ = false;
}

void QarSheetCommand::SheetIsGone()
{
    StopTimers();
    isWatching_ = false;
    sheet_ = nullptr;
}

void QarSheetCommand::StopTimers()
{
    QarApplication* application = QarApplication::MainApplication();
    if (!application) return;
    application->RemoveSubscribe(QarApplication::IdleMoment, this);
    application->RemoveTimeOut(period, this);
    application->RemoveTimeOut(periodDuringEdition, this);
}

void QarSheetCommand::OnSheetWatchTimeOut(QarCommand* command, int, void*)
{
    if (QarApplication* application = QarApplication::MainApplication())
        application->Subscribe(QarApplication::IdleMoment, command, nullptr, CheckSheetFileModified);
}

void QarSheetCommand::CheckSheetFileModified(QarCommand* command, int, void*)
{
    const QarVar<QarSheetCommand> self = QarCast<QarSheetCommand>(command);
    QarApplication* application = QarApplication::MainApplication();
    if (!self || !application) return;
    self->StopTimers();
    const QarVar<QarZebSheet> sheet = self->sheet_;
    const QarListPtrQarBaseUnknown* sheets = QarZebRelationFeatureFactory::_SheetsList;
    if (!sheet || !sheets || !sheets->Locate(sheet)) {
        self->isWatching_ = false;
        return;
    }
    const bool isReplaying = QarScriptIsReplaying(), isEdited = QarZebSheet::DuringSheetEdition_ && !isReplaying;
    // Before anybody hears of the file, since that may end the watch.
    application->AddTimeOut(isEdited ? periodDuringEdition : period, self, nullptr, OnSheetWatchTimeOut);
    if (!isEdited && !isReplaying) sheet->TellOfChangedFile();
}

// A program may keep a workbook for a while after its editor has closed.
bool QarSheetCommand::WaitForWorkbook()
{
    for (int attempt = 0; attempt < 50; ++attempt) {
        if (!sheet_->InitSource(0)) continue;
        sheet_->UnInitSource();
        QarSleep(100);
        return true;
    }
    return false;
}

void QarSheetCommand::NotifyOleSourceModifyAndClose(QarCommand* command, int, void*)
{
    const QarVar<QarSheetCommand> self = QarCast<QarSheetCommand>(command);
    QarApplication* application = QarApplication::MainApplication();
    if (!self || !application) return;
    application->RemoveSubscribe(QarApplication::IdleMoment, self);
    const QarVar<QarZebSheet> sheet = self->sheet_;
    const QarIZebOleSheet_var workbook = QarIZebSheet_var(sheet);
    if (!workbook) return;
    const bool isLotus = sheet->GetSourceFormat() == QarIZebSheet::LotusFormat;
    constexpr int moment = 1000; // until Lotus has closed it
    if (isLotus) QarSleep(moment);
    if (self->WaitForWorkbook()) {
        if (isLotus) QarSleep(moment);
        self->GetCallbackManager()->DispatchCallbacks(workbook->GetOleModifyAndCloseNotification());
    }
    sheet->Restore();
}

// The sheet's part

const char* QarZebSheet::EvtDateChangedNotification()
{
    return QarNotificationClass("QarZebSheetEvtDateChangedNotificationEvt");
}
QarCommand* QarZebSheet::GetCallbackCommand() { return command_; }

void QarZebSheet::TellOfChangedFile()
{
    if (!HasUnseenContent()) return;
    int isProjected = 0;
    const bool isManaged = SUCCEEDED(IsProjectionDone(this, isProjected));
    if (!isManaged || isProjected) command_->GetCallbackManager()->DispatchCallbacks(EvtDateChangedNotification());
}

void QarZebSheet::ActivateFileModifNotif()
{
    if (!feature_) return;
    const SourceStatus status = GetSourceStatus();
    if (status == SourceReadable || status == SourceWritable) command_->Watch();
}

void QarZebSheet::DeactivateFileModifNotif() { command_->Rest(); }
