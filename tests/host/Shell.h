#pragma once

#include <string>

struct Outcome {
    int status;
    std::string output, error;
};

// Runs a shell command that can call qareval by its name, in an empty folder.
Outcome RunCommand(const std::string& command);
