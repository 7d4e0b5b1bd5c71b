#pragma once

#include "QarDialog.h"

// The frame of an interactive session. A process without one runs in batch; the newest one counts.
class QarApplicationFrame
{
  public:
    QarApplicationFrame() { frame_ = this; }
    QarApplicationFrame(const QarApplicationFrame&) = delete;
    QarApplicationFrame& operator=(const QarApplicationFrame&) = delete;
    ~QarApplicationFrame()
    {
        if (frame_ == this) frame_ = nullptr;
    }

    // Null in batch.
    static QarApplicationFrame* GetFrame() { return frame_; }

    // The father of all dialogs; may be null.
    QarDialog* GetMainWindow() const { return mainWindow_; }
    void SetMainWindow(const QarVar<QarDialog>& window) { mainWindow_ = window; }

  private:
    static inline QarApplicationFrame* frame_ = nullptr;

    QarVar<QarDialog> mainWindow_;
};
