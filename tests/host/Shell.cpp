/*
 * Runs a command through the system's shell and hands back its exit status and both output
 * streams, which pass through files in a temporary folder.
 */
#include "Shell.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

static std::string Content(const std::filesystem::path& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

Outcome RunCommand(const std::string& command)
{
    // The process number keeps tests that run at the same time apart.
    const auto folder = std::filesystem::path(testing::TempDir()) / ("qareval" + std::to_string(getpid()));
    std::filesystem::remove_all(folder); // of a killed process
    std::filesystem::create_directories(folder / "work");
    // The output files lie beside the working folder, so the command finds that one empty.
    const std::string out = folder / "out", error = folder / "error", work = folder / "work";
    // The braces make the redirections hold for the whole command, also when it has several lines.
    const int status = std::system(("cd " + work + "; export LC_ALL=C.UTF-8; PATH=" PROGRAM_FOLDER ":$PATH; { " +
                                    command + "; } >" + out + " 2>" + error)
                                       .c_str());
    Outcome outcome{WEXITSTATUS(status), Content(out), Content(error)};
    std::filesystem::remove_all(folder);
    return outcome;
}
