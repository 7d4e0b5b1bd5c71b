#include "Shell.h"

#include <gtest/gtest.h>

// Its program prints how often it was built since nothing was there. Like the real cmake, the one here takes no folder
// that was moved.
static const std::string makeProject = R"~(
mkdir bin project; PATH=$PWD/bin:$PATH; cd project; mkdir host include platform workbook QarNew.m
cp -r ")~" PROJECT R"~("/run ")~" PROJECT R"~("/tools ")~" PROJECT R"~("/CMake* .
cat >../bin/cmake <<'END'
#!/bin/sh
place=CMAKE_HOME_DIRECTORY:INTERNAL=$PWD
cd build/release
if [ "$1" = --preset ]; then
    [ -e CMakeCache.txt ] || echo "$place" >CMakeCache.txt
    exec grep -qx "$place" CMakeCache.txt
fi
mkdir -p bin
echo >>builds
printf '#!/bin/sh\necho %s\n' $(wc -l <builds) >bin/qareval
chmod +x bin/qareval
END
chmod +x ../bin/cmake
)~";

TEST(Run, BuildsWhatChangedAndAllWhereThatCantBeUsed)
{
    // The rows share one shell, so files, folder and CXX carry over from row to row. A moved
    // project without changes still uses its program and prints 3; the next change finds a cache
    // of another place, and the count restarts at 1.
    const struct {
        const char *change, *builds;
    } rows[] = {
        {"true", "1"},
        {"touch user.qar", "1"},
        {"touch workbook/new.cpp", "2"},
        {"rm workbook/new.cpp", "3"},
        {"mv ../project ../renamed; cd ../renamed", "3"},
        {"touch host/new.cpp", "1"},
        {"cp -a . '../a copy'; cd '../a copy'; touch QarNew.m/new.cpp", "1"},
        {"export CXX=another", "1"},
        {"touch platform/new.cpp", "2"},
    };
    std::string commands = makeProject, expected;
    for (const auto& [change, builds] : rows) {
        commands += std::string(change) + "\necho \"" + change + ": $(./run text)\"\n";
        expected += std::string(change) + ": " + builds + "\n";
    }
    const Outcome outcome = RunCommand(commands + ":");
    EXPECT_EQ(outcome.output, expected) << outcome.error;
}

// qareval itself ends with less.
TEST(Run, EndsWith3WhereItCannotBuild)
{
    // Root may write to a folder without write permission, so setpriv takes that right away. The
    // permission comes back before the second case, where cmake itself fails.
    const Outcome outcome = RunCommand(makeProject + R"~(
test $(id -u) != 0 || obeying='setpriv --bounding-set=-dac_override'
chmod a-w .; $obeying ./run text; echo $?; chmod u+w .
printf '#!/bin/sh\nexit 1\n' >../bin/cmake; ./run text; echo $?)~");
    EXPECT_EQ(outcome.output, "3\n3\n") << outcome.error;
}

TEST(Run, ShowsCommandsThatCanBeTyped)
{
    // The folder's name has a blank and a quote, so the examples run only if they are quoted for
    // the shell. Their real output is compared with the one shown, and the 4 appears only if both
    // are equal.
    const Outcome outcome = RunCommand(makeProject + R"~(
cd ..; mv project "it's mine"; "it's mine/run" text >built
ln -sf "$(command -v qareval)" "it's mine/build/release/bin/qareval"
"it's mine/run" >examples; grep -v '^\$ ' examples >shown
grep '^\$ ' examples | cut -c 3- | sh | diff - shown && wc -l <shown
"it's mine/run" --check 2>&1
"it's mine/run" --help | head -n 2
cd "it's mine"; bash run --check 2>&1)~");
    EXPECT_EQ(outcome.output, R"~(4
qareval: TEXT is missing
Try "'it'\''s mine/run' --help".
Usage: 'it'\''s mine/run' [--formula | --check | --rule] TEXT [PARAMETER...]
       'it'\''s mine/run' --document FILE [COMMAND...]
qareval: TEXT is missing
Try "./run --help".
)~") << outcome.error;
}
