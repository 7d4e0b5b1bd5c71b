#pragma once

#include "CommandLine.h"

// Carries out the commands on the document. False when something went wrong; the user has been told.
bool RunCommands(const CommandLine& line);
