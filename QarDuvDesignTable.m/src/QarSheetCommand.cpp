#include "QarSheetCommand.h"

#include "QarZebSheet.h"

const char* QarZebSheet::EvtDateChangedNotification() { return "QarZebSheetEvtDateChangedNotificationEvt"; }
QarCommand* QarZebSheet::GetCallbackCommand() { return command_; }
void QarZebSheet::ActivateFileModifNotif() {}
void QarZebSheet::DeactivateFileModifNotif() {}
