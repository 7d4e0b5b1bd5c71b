#pragma once

// While one lives, Ctrl+C stops what the engine does instead of ending the program. Pressed again before anything has
// stopped, it ends the program all the same.
class StopAtCtrlC
{
  public:
    StopAtCtrlC();
    StopAtCtrlC(const StopAtCtrlC&) = delete;
    ~StopAtCtrlC();

  private:
    void (*const former_)(int);
};
