#pragma once

#include "QarMessageBoxes.h"

#include <string>

// Tells what a command did that the user may not mean, or what to write next.
inline void Warn(const std::string& text) { QarShowWarning(text.c_str(), "", ""); }
