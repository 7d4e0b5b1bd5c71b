#include "Hangup.h"

#include "QarUserStop.h"
#include "StandardInput.h"

#include <cerrno>
#include <csignal>
#include <poll.h>

namespace
{
constexpr int noFile = -1;
int nothing = noFile;
volatile std::sig_atomic_t mayStop, last;

void EndInput(int signal)
{
    constexpr unsigned patience = 600; // in seconds: what doesn't stop must not run for ever, where nobody sees it

    const int reason = errno;
    last = signal;
    dup2(nothing, STDIN_FILENO); // a read that waits begins again there
    for (const int output : {STDOUT_FILENO, STDERR_FILENO}) {
        pollfd reader{output, POLLOUT, 0};
        if (poll(&reader, 1, 0) == 0) dup2(nothing, output); // nobody may ever read on
    }
    if (mayStop) QarUserStop::Ask();
    alarm(patience);
    errno = reason;
}

void Handle(void (*handler)(int))
{
    for (const int signal : {SIGHUP, SIGTERM}) {
        struct sigaction present;
        const bool isIgnored = sigaction(signal, nullptr, &present) == 0 && present.sa_handler == SIG_IGN;
        if (!isIgnored) std::signal(signal, handler);
    }
}
} // namespace

Hangup::Hangup() : nothing_("/dev/null", O_RDWR)
{
    nothing = nothing_;
    mayStop = true;
    last = SIGHUP;
    Handle(&EndInput);
}

Hangup::~Hangup()
{
    Handle(SIG_DFL);
    if (HasCome()) std::raise(last);
    nothing = noFile;
}

bool Hangup::HasCome() { return nothing != noFile && (StandardInput::HasFailed() || !isatty(STDIN_FILENO)); }

void Hangup::BeginEnd()
{
    mayStop = false;
    QarUserStop::TakeBack();
}
