#pragma once

#include "QarCommand.h"

class QarZebSheet;

// Publishes the events of one sheet, and looks at its file every 20 seconds. The sheet owns the command,
// but subscribers may keep it for longer.
class QarSheetCommand : public QarCommand
{
    QAR_CLASS(QarSheetCommand, QarCommand)
  public:
    explicit QarSheetCommand(QarZebSheet& sheet);

    // Does nothing in batch.
    void Watch();
    void Rest();
    void SheetIsGone();

    // For an idle moment after a workbook was changed and closed in its editor. The sheet's subscribers hear of it once
    // the program has let go of the file, and the sheet is watched again.
    static void NotifyOleSourceModifyAndClose(QarCommand* command, int, void*);

  private:
    static void OnSheetWatchTimeOut(QarCommand* command, int, void*);
    static void CheckSheetFileModified(QarCommand* command, int, void*);
    void StopTimers();
    bool WaitForWorkbook();

    QarZebSheet* sheet_;
    bool isWatching_ = false;
};
