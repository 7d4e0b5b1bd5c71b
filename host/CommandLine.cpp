#include "CommandLine.h"

#include "ParameterText.h"

#include <algorithm>
#include <iostream>
#include <iterator>

const char* const usage =
    "Usage: qareval [--formula | --check | --rule] TEXT [PARAMETER...]\n"
    "\n"
    "Evaluates a text of the knowledge language.\n"
    "\n"
    "  --formula   prints the value of the text (the default)\n"
    "  --check     prints true or false\n"
    "  --rule      runs the text, then prints each parameter\n"
    "  --help      shows this help\n"
    "\n"
    "TEXT       a body in the language; - reads it from standard input\n"
    "PARAMETER  NAME=VALUE, NAME:TYPE=VALUE or NAME:TYPE (without value): Width=20mm, Holes=4, Load:Force\n";

namespace
{
struct ModeOption {
    const char* option;
    CommandLine::Mode mode;
};

constexpr ModeOption modeOptions[] = {
    {"--formula", CommandLine::Formula},
    {"--check", CommandLine::Check},
    {"--rule", CommandLine::Rule},
    {"--help", CommandLine::Help},
};

std::string ReadStandardInput()
{
    return std::string(std::istreambuf_iterator<char>(std::cin), std::istreambuf_iterator<char>());
}

QarIZebParm_var ReadArgument(const std::string& argument)
{
    try {
        return ReadParameter(QarUnicodeString(std::string_view(argument)));
    } catch (const UnreadableParameter& error) {
        throw WrongUse(argument + ": " + error.what());
    }
}

bool HasParameter(const CommandLine& line, const QarIZebParm_var& parameter)
{
    return std::ranges::any_of(line.parameters,
                               [&](const QarIZebParm_var& other) { return other->Name() == parameter->Name(); });
}
} // namespace

CommandLine CommandLine::Read(const std::vector<std::string>& arguments)
{
    CommandLine line;
    auto argument = arguments.begin();
    const auto end = arguments.end();
    if (argument != end) {
        const auto option = std::ranges::find(modeOptions, *argument, &ModeOption::option);
        if (option != std::end(modeOptions)) {
            line.mode = option->mode;
            ++argument;
        }
    }
    if (line.mode == Help) return line;

    if (argument == end) throw WrongUse("TEXT is missing");
    const std::string text = *argument == "-" ? ReadStandardInput() : *argument;
    line.text = QarUnicodeString(std::string_view(text));
    while (++argument != end) {
        const QarIZebParm_var parameter = ReadArgument(*argument);
        if (HasParameter(line, parameter)) throw WrongUse(*argument + ": the name is given twice");
        line.parameters.push_back(parameter);
    }
    return line;
}
