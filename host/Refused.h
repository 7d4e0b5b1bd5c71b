#pragma once

#include <stdexcept>

// Why a command can't be carried out, as the user is told. Whoever throws it has changed nothing.
class Refused : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// What stands before the text of a law, action or script can't be read.
class UnreadableHead : public Refused
{
    using Refused::Refused;
};
