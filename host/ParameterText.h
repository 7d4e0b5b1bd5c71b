#pragma once

#include "QarIZebParm.h"

#include <stdexcept>

// Makes the parameter that a text describes: NAME=VALUE, NAME:TYPE=VALUE or, without value, NAME:TYPE.
//
// Blanks around the three don't count. Back quotes keep what stands between them for the name, quotes for a text. The
// type may be one that the engine's libraries bring; where none is given, the value tells it. Throws
// UnreadableParameter.
QarIZebParm_var ReadParameter(const QarUnicodeString& text);

class UnreadableParameter : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};
