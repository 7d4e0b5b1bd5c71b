/*
 * Handles SIGINT by asking once if Note has told of unsaved changes, and otherwise by ending the
 * program; the question clears the flag, so the next press ends it.
 */
#include "AskAtCtrlC.h"

#include <cerrno>
#include <csignal>
#include <string_view>
#include <unistd.h>

static volatile std::sig_atomic_t asks = false;

static void AskOrEnd(int signal)
{
    constexpr std::string_view question = "\nThe changes aren't saved: write save, or press Ctrl+C again\n";

    // write may change errno, which the interrupted code may be about to read.
    const int reason = errno;
    if (asks) {
        [[maybe_unused]] const ssize_t written = write(STDERR_FILENO, question.data(), question.size());
    } else {
        // With the default action back, the program ends by the signal itself, which its caller
        // can see.
        std::signal(signal, SIG_DFL);
        std::raise(signal);
    }
    asks = false;
    errno = reason;
}

AskAtCtrlC::AskAtCtrlC() : former_(std::signal(SIGINT, &AskOrEnd)) {}
AskAtCtrlC::~AskAtCtrlC() { std::signal(SIGINT, former_); }

void AskAtCtrlC::Note(bool hasUnsavedChanges) { asks = hasUnsavedChanges; }
