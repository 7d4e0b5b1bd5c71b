#pragma once

#include <cerrno>
#include <csignal>
#include <ctime>

// As long as this lives, a file that would grow beyond the limit of the process ("ulimit -f") is an error of who writes
// it, as on a full disk. Otherwise a signal ends the process. Its handler and other threads don't notice.
class QarSizeLimitAsError
{
  public:
    QarSizeLimitAsError()
    {
        sigset_t pending;
        sigpending(&pending);
        wasPending_ = sigismember(&pending, SIGXFSZ);
        sigemptyset(&signal_);
        sigaddset(&signal_, SIGXFSZ);
        pthread_sigmask(SIG_BLOCK, &signal_, &former_);
    }
    QarSizeLimitAsError(const QarSizeLimitAsError&) = delete;
    ~QarSizeLimitAsError()
    {
        const int reason = errno; // the caller may still ask for it
        const timespec atOnce = {};
        if (!wasPending_) sigtimedwait(&signal_, nullptr, &atOnce);
        pthread_sigmask(SIG_SETMASK, &former_, nullptr);
        errno = reason;
    }

  private:
    sigset_t signal_, former_;
    bool wasPending_ = false;
};
