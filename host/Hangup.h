#pragma once

#include "QarOpenFile.h"

// While one lives, a session ends in order when its terminal closes (SIGHUP) or somebody ends the program (SIGTERM):
// what runs is stopped as by Ctrl+C, and standard input, which is that terminal, is at its end. The signal ends the
// program when this goes. One that was ignored before stays ignored.
class Hangup
{
  public:
    Hangup();
    Hangup(const Hangup&) = delete;
    ~Hangup();

    // Whether the input has ended for such a reason. That a terminal has closed can be seen before the signal comes.
    static bool HasCome();
    // What is done from here on isn't stopped any more.
    static void BeginEnd();

  private:
    const QarOpenFile nothing_;
};
