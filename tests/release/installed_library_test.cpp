/*
 * Builds the readme's own example against an installation that was moved after installing, and
 * compares what it prints with the readme. Then the shared folder is removed, and the program has
 * to name it in a message.
 */
#include "Shell.h"

#include <gtest/gtest.h>

// With nothing but the installed files, which have been moved since.
TEST(InstalledLibrary, ServesTheHostOfTheReadme)
{
    // In the last command `2>&1 >log` sends only the error stream to sed, which shortens the
    // working folder to a dot.
    const Outcome outcome = RunCommand(R"(set -e
        show() { sed -n "/^\`\`\`$1\$/,/^\`\`\`\$/{//!p}" ')" README R"('; }
        show cmake >CMakeLists.txt
        show cpp >plate.cpp
        show text >expected
        cmake --install ')" BUILD_FOLDER R"(' --prefix "$PWD/first place" >log
        mv 'first place' 'second place'
        { cmake -B build -DCMAKE_PREFIX_PATH="$PWD/second place" && cmake --build build; } >log 2>&1 || cat log >&2
        build/plate 2>&1 | diff expected - >&2
        rm -r 'second place/share'
        build/plate 2>&1 >log | sed "s:$PWD:.:")");
    EXPECT_EQ(outcome.status, 0) << outcome.error;
    EXPECT_EQ(outcome.output, "Messages have no text: the folder ./second place/share/QarKnowledge is missing.\n");
}
