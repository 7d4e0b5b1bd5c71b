#pragma once

#include <csignal>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

// What a work in a process of its own has told, and how that process has ended: empty when it did so by itself.
struct ApartOutcome {
    std::string told, end;
};

// An exception ends the process, too: else the copy would go on with the next tests.
template <class Work>
[[noreturn]] void TellAndEnd(Work work, int end) noexcept
{
    close(STDIN_FILENO);
    dup2(end, STDERR_FILENO);
    const std::string told = work();
    const bool isTold = write(end, told.data(), told.size()) == static_cast<ssize_t>(told.size());
    _exit(isTold ? 0 : 1);
}

// Calls `work`, which gives a text, in a copy of this process, so that a crash ends only that. Nobody types anything
// there, and what it writes to standard error is told, too. Who may go on for ever sets an alarm.
template <class Work>
ApartOutcome RunApart(Work work)
{
    int ends[2];
    if (pipe(ends) != 0) return {"", "there is no pipe"};
    const pid_t child = fork();
    if (child == 0) TellAndEnd(work, ends[1]);
    close(ends[1]);
    ApartOutcome outcome;
    char part[4096];
    for (ssize_t length; (length = read(ends[0], part, sizeof part)) > 0;) outcome.told.append(part, length);
    close(ends[0]);
    int status = 0;
    waitpid(child, &status, 0);
    if (WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM)
        outcome.end = "doesn't end";
    else if (status != 0)
        outcome.end = "crashes";
    return outcome;
}
