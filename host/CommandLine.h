#pragma once

#include "QarIZebParm.h"

#include <stdexcept>
#include <string>
#include <vector>

// What a command line of qareval asks for.
struct CommandLine {
    enum Mode { Formula, Check, Rule, Document, Help };

    Mode mode = Formula;
    QarUnicodeString text;
    std::vector<QarIZebParm_var> parameters;

    // These are set for Document, in place of the text.
    QarUnicodeString file;
    std::vector<std::string> commands; // none: they come from standard input

    // Needs the started engine. Throws WrongUse. `-` alone as text reads it from standard input.
    static CommandLine Read(const std::vector<std::string>& arguments);
};

class WrongUse : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};

std::string Usage();
