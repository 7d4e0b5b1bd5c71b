#pragma once

#include "ParameterText.h"

#include <cerrno>

// This program as the user has called it, for the commands that messages show.
inline std::string CalledProgram() { return AsWord(program_invocation_name); }
inline std::string CallForHelp() { return InQuotes((CalledProgram() + " --help").c_str()); }
