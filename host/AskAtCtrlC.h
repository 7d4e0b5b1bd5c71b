#pragma once

// While one lives, Ctrl+C takes back what is being typed, and ends the program. Where that would lose changes, it asks
// first, and has to be pressed again.
class AskAtCtrlC
{
  public:
    AskAtCtrlC();
    AskAtCtrlC(const AskAtCtrlC&) = delete;
    ~AskAtCtrlC();

    // After each command.
    static void Note(bool hasUnsavedChanges);

  private:
    void (*const former_)(int);
};
