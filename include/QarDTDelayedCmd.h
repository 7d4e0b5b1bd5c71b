#pragma once

#include "QarCommand.h"

// Opens the synchronisation panel, in which the user brings design tables in line with their sheets, once the
// application is idle. QarZebDesignTable::GetListDTToHeal has the tables that wait for it.
class QarDTDelayedCmd : public QarCommand
{
    QAR_CLASS(QarDTDelayedCmd, QarCommand)
  public:
    QarDTDelayedCmd();

    // Does nothing in batch.
    static void ShowDTSynchroPanelDelayed();

  private:
    static void ShowDTSynchroPanel(QarCommand* command, int, void*);
};
