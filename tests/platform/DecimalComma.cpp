#include "DecimalComma.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cstdlib>
#include <fstream>
#include <string>

bool UseDecimalComma()
{
    const std::string folder = testing::TempDir(), source = folder + "comma.src";
    std::ofstream(source) << "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \"\"\ngrouping -1\nEND LC_NUMERIC\n";
    const std::string command =
        "localedef -c -i '" + source + "' -f UTF-8 --no-archive '" + folder + "comma' >/dev/null 2>&1";
    // Its status tells of the missing parts; whether the locale works is seen below.
    [[maybe_unused]] const int status = std::system(command.c_str());
    setenv("LOCPATH", folder.c_str(), 1);
    return std::setlocale(LC_NUMERIC, "comma") && *std::localeconv()->decimal_point == ',';
}
