#include "DecimalComma.h"

#include <gtest/gtest.h>

#include <clocale>
#include <fstream>

namespace
{
// Gives the folder of the locale.
std::string Make()
{
    const std::string folder = testing::TempDir(), source = folder + "comma.src";
    std::ofstream(source) << "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \"\"\ngrouping -1\nEND LC_NUMERIC\n";
    const std::string command =
        "localedef -c -i '" + source + "' -f ANSI_X3.4-1968 --no-archive '" + folder + "comma' >/dev/null 2>&1";
    // Its status tells of the missing parts; whether the locale works is seen below.
    [[maybe_unused]] const int status = std::system(command.c_str());
    return folder;
}
} // namespace

DecimalComma::DecimalComma()
    : folder_("LOCPATH", Make().c_str()),
      isUsed_(std::setlocale(LC_NUMERIC, "comma") && *std::localeconv()->decimal_point == ',')
{
}

DecimalComma::~DecimalComma() { std::setlocale(LC_NUMERIC, "C"); }
