#pragma once

#include <string>
#include <sys/types.h>
#include <termios.h>
#include <vector>

// A user who works with qareval at a terminal, in the present folder. What doesn't come within minutes fails the test.
class Terminal
{
  public:
    static constexpr const char *ctrlC = "\x03", *ctrlD = "\x04";

    explicit Terminal(const std::vector<std::string>& arguments);
    Terminal(const Terminal&) = delete;
    ~Terminal();

    // What is typed arrives as it is, and no longer as whole lines, as under a program that edits them itself.
    void StopEditingLines() const { SwitchOff(ICANON); }
    void Type(const std::string& keys) const;
    // Reads on to that text, and gives what came before.
    std::string ReadTo(const std::string& text);
    // Until Ctrl+C stops what runs instead of ending the program.
    void WaitUntilCtrlCStops() const;
    // For the next command. All output of the former one has to be read.
    void WaitUntilItWaits() const;
    void Close();
    void Send(int signal) const;
    // The signal that has ended the program, or 0.
    int WaitForEnd();

  private:
    void SwitchOff(tcflag_t localMode) const;
    std::string StatusOf(const std::string& property) const;

    pid_t program_;
    int keyboard_;
    std::string shown_; // and not read yet
};
