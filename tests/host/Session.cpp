/*
 * Turns an indented transcript into one shell script of here-documents, runs it once, and compares
 * its whole output with the answers collected on the way.
 */
#include "Session.h"

#include "Shell.h"

#include <gtest/gtest.h>
#include <sstream>

void CheckSession(const char* text)
{
    constexpr const char* start = "qareval --document box.qar 2>&1 <<'END'\n";

    std::string script = std::string("saved='" SAVED "'\n") + start, answers;
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        if (line == "reopen" || line.starts_with("$ ")) {
            // Each part is saved and ended before a shell command runs or the next one opens the
            // file.
            script += "save\nEND\n" + (line == "reopen" ? "" : line.substr(2) + "\n") + start;
            number = 0;
        } else if (line.starts_with("  ! ")) {
            // An error is expected with the number of its command, which counts from 1 again after
            // each reopening.
            answers += std::to_string(number) + ": " + line.substr(4) + "\n";
        } else if (line.starts_with("  ")) {
            answers += line.substr(2) + "\n";
        } else {
            script += line + "\n";
            ++number;
        }
    }
    EXPECT_EQ(RunCommand(script + "END\n:").output, answers) << text;
}
