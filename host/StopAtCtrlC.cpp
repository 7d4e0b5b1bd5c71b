/*
 * Passes Ctrl+C on as a wish to stop; if Ask declines it, the restored default action ends the
 * program.
 */
#include "StopAtCtrlC.h"

#include "QarUserStop.h"

#include <csignal>

static void StopOrEnd(int signal)
{
    if (QarUserStop::Ask()) return;
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

StopAtCtrlC::StopAtCtrlC() : former_(std::signal(SIGINT, &StopOrEnd)) {}
StopAtCtrlC::~StopAtCtrlC() { std::signal(SIGINT, former_); }
