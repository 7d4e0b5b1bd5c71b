/*
 * Reads the environment and the C locale, starts other programs, and hands sleeping and the clock
 * to QarUserHandler. Processes that nobody waits for stay in one static list, which the next start
 * goes through first to collect those that have ended.
 */
#include "QarEnvironment.h"

#include "QarUserHandler.h"

#include <cerrno>
#include <clocale>
#include <cstdlib>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

const char* QarGetEnv(const char* name) { return std::getenv(name); }

int QarGetEnvValue(const char* name, QarUnicodeString* value)
{
    const char* found = QarGetEnv(name);
    if (!found) return -1;
    if (value) *value = found;
    return 0;
}

namespace
{
int WaitForEnd(pid_t process)
{
    int status = 0;
    // A signal may interrupt the wait, which then goes on. A program ended by a signal has no exit
    // status and gives -1, like a failed wait.
    while (waitpid(process, &status, 0) < 0)
        if (errno != EINTR) return -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

// Ended processes stay in the system's table until somebody asks for their status.
void CollectEnded(std::vector<pid_t>& running)
{
    // Zero means still running; an ended process and a failed call both leave the list.
    std::erase_if(running, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });
}
} // namespace

int QarStartProcess(const char* program, char* const* arguments, int mode, void*, int& result)
{
    static std::vector<pid_t> running;
    CollectEnded(running);
    pid_t process = 0;
    if (posix_spawnp(&process, program, nullptr, nullptr, arguments, environ) != 0) return -1;
    if (mode == 1)
        running.push_back(process);
    else
        result = WaitForEnd(process);
    return 0;
}

void QarSleep(int milliseconds) { QarUserHandler::Get().Sleep(milliseconds); }
int QarClock() { return QarUserHandler::Get().Clock(); }

const char* QarGetDecimalPoint() { return std::localeconv()->decimal_point; }
