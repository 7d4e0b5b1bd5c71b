#pragma once

#include "QarDialog.h"
#include "QarNewest.h"

// The frame of an interactive session. A process without one runs in batch.
class QarApplicationFrame : public QarNewest<QarApplicationFrame>
{
  public:
    // Null in batch.
    static QarApplicationFrame* GetFrame() { return Newest(); }

    // Something takes longer now. Also called in batch; there is nothing to show.
    static void SetBusyCursor() {}

    // The father of all dialogs; may be null.
    QarDialog* GetMainWindow() const { return mainWindow_; }
    // That of the frame. Null in batch.
    static QarDialog* MainWindow() { return GetFrame() ? GetFrame()->GetMainWindow() : nullptr; }
    void SetMainWindow(const QarVar<QarDialog>& window) { mainWindow_ = window; }

  private:
    QarVar<QarDialog> mainWindow_;
};
