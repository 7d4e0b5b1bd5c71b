/*
 * Plays a user at a pseudoterminal: the constructor starts the program on it, Type and Send act on
 * the program, and ReadTo collects what it shows. Output that was read but not asked for yet waits
 * in shown_. The other waits look at the process's state under /proc, since the screen doesn't
 * tell it. Once WaitForEnd has reaped the process, program_ is 0 and its number isn't used for a
 * signal by the destructor.
 */
#include "Terminal.h"

#include <chrono>
#include <csignal>
#include <fstream>
#include <gtest/gtest.h>
#include <poll.h>
#include <pty.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

static constexpr std::chrono::minutes patience(3);

Terminal::Terminal(const std::vector<std::string>& arguments)
{
    // The pointers lead into `arguments`, and execv needs a null pointer behind the last one.
    std::vector<char*> words = {const_cast<char*>("qareval")};
    for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);
    program_ = forkpty(&keyboard_, nullptr, nullptr, nullptr);
    if (program_) {
        SwitchOff(ECHO); // what is typed isn't shown
        return;
    }
    execv(PROGRAM_FOLDER "/qareval", words.data());
    // Reached only if execv fails. _exit ends the child without running the exit handlers it
    // shares with the test program.
    _exit(127);
}

Terminal::~Terminal()
{
    // Killing comes first, as waiting for a program that still runs might not end.
    if (program_) kill(program_, SIGKILL);
    WaitForEnd();
    Close();
}

void Terminal::Close()
{
    if (keyboard_ >= 0) close(std::exchange(keyboard_, -1));
}

void Terminal::Send(int signal) const { EXPECT_EQ(kill(program_, signal), 0); }

void Terminal::Type(const std::string& keys) const
{
    EXPECT_EQ(write(keyboard_, keys.data(), keys.size()), std::ssize(keys));
}

std::string Terminal::ReadTo(const std::string& text)
{
    while (shown_.find(text) == shown_.npos) {
        pollfd screen{keyboard_, POLLIN, 0};
        const int isAnythingThere = poll(&screen, 1, std::chrono::milliseconds(patience).count());
        char more[4096];
        const ssize_t count = isAnythingThere > 0 ? read(keyboard_, more, sizeof more) : 0;
        // A timeout, the end of the output and a read error all end here. The text so far goes
        // into the message and is dropped.
        if (count <= 0) {
            ADD_FAILURE() << "\"" << text << "\" doesn't come after:\n" << shown_;
            return std::exchange(shown_, "");
        }
        // The terminal sends "\r\n" for a line's end; without the "\r", texts compare as the
        // program writes them.
        for (const char sign : std::string_view(more, count))
            if (sign != '\r') shown_ += sign;
    }
    const std::size_t end = shown_.find(text);
    const std::string before = shown_.substr(0, end);
    // What follows the text is kept for the next call.
    shown_.erase(0, end + text.size());
    return before;
}

template <class Condition>
static void WaitUntil(const Condition& holds)
{
    const auto end = std::chrono::steady_clock::now() + patience;
    while (!holds() && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

std::string Terminal::StatusOf(const std::string& property) const
{
    std::ifstream status("/proc/" + std::to_string(program_) + "/status");
    std::string word;
    while (status >> word && word != property + ":") {
    }
    status >> word;
    return word;
}

void Terminal::WaitUntilCtrlCStops() const
{
    // SigCgt is a hexadecimal mask where signal n has bit n - 1. SIGINT is 2, so a mask of 2 means
    // that it is caught.
    WaitUntil([&] { return (std::stoull(StatusOf("SigCgt"), nullptr, 16) >> (SIGINT - 1) & 1) != 0; });
}

void Terminal::WaitUntilItWaits() const
{
    // "S" is a sleeping process, such as one that waits for input.
    WaitUntil([&] { return StatusOf("State") == "S"; });
}

int Terminal::WaitForEnd()
{
    int status = 0;
    // The exchange lets a second call return 0 at once.
    if (const pid_t program = std::exchange(program_, 0)) waitpid(program, &status, 0);
    return WIFSIGNALED(status) ? WTERMSIG(status) : 0;
}

void Terminal::SwitchOff(tcflag_t localMode) const
{
    termios settings;
    tcgetattr(keyboard_, &settings);
    settings.c_lflag &= ~localMode;
    tcsetattr(keyboard_, TCSANOW, &settings);
}
