/*
 * Asks whether standard input is a terminal that collects whole lines, and whether a line fills
 * what it keeps.
 */
#include "CutLine.h"

#include <algorithm>
#include <ranges>
#include <termios.h>
#include <unistd.h>

bool HasCutLine(std::string_view text)
{
    constexpr std::size_t most = 4095;
    termios terminal;
    if (tcgetattr(STDIN_FILENO, &terminal) != 0 || !(terminal.c_lflag & ICANON)) return false;
    return std::ranges::any_of(std::views::split(text, '\n'), [](const auto& line) { return line.size() >= most; });
}
