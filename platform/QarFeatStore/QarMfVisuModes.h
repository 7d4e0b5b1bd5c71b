#pragma once

// Tells the display whether to follow changes. Mode 4 holds its events back.
class QarMfVisuModes
{
  public:
    static void SetVisuEventsMode(int mode) { mode_ = mode; }
    static int GetVisuEventsMode() { return mode_; }

  private:
    static inline int mode_ = 0;
};
