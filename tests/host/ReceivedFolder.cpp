/*
 * Gives tests a folder of known files, runs documents there in a process apart, and tells which of
 * the files have changed since. Make saves a document from commands, Replace alters its text, and
 * Open runs commands on the result. Make and Open go through Run, which limits time and memory and
 * returns what the process told. A document ends with a line that holds a checksum of the text
 * before it, which Read takes off and Write adds anew.
 */
#include "ReceivedFolder.h"

#include "CommandLine.h"
#include "DocumentSession.h"
#include "QarDocumentServices.h"
#include "RunApart.h"
#include "ScriptSetting.h"

#include <cstdio>
#include <fstream>
#include <gtest/gtest.h>
#include <iostream>
#include <sstream>
#include <sys/resource.h>
#include <unistd.h>
#include <vector>
#include <xxhash.h>

namespace
{
namespace fs = std::filesystem;

constexpr const char* sizes = "Width (mm)\tLoad\n20\t3kg\n35\t8kg\n";
// Names are relative to the folder "own", so "../elsewhere/sizes.txt" lies outside it. None of the
// contents is empty, which lets ChangedFiles notice a file that was removed.
constexpr struct {
    const char *name, *content;
} files[] = {
    {".profile", "umask 022\nexport KEY=secret\n"},
    {"private", sizes},
    {"sizes.txt", sizes},
    {"../elsewhere/sizes.txt", sizes},
    {"lengths.txt", "Length\n20mm\n35mm\n"},
    {"hello.txt", "Sub main\n  MsgBox \"harm\"\nEnd Sub\n"},
    {"crontab.txt", "# m h dom mon dow command\n0 5 * * 1 tar -zcf home.tgz /home\n"},
    {"CMakeLists.txt", "# Plate\nadd_executable(plate plate.cpp)\n"},
};

// A file that is missing or can't be read gives an empty text.
std::string Content(const fs::path& path)
{
    std::ostringstream text;
    text << std::ifstream(path, std::ios::binary).rdbuf();
    return text.str();
}

void Fill(const fs::path& path, const std::string& content) { std::ofstream(path, std::ios::binary) << content; }

std::vector<std::string> Lines(const std::string& text)
{
    std::vector<std::string> lines;
    std::istringstream rest(text);
    for (std::string line; std::getline(rest, line);) lines.push_back(line);
    return lines;
}

// A document that fills the memory ends its own process and no other.
void LimitMemory()
{
    constexpr rlim_t most = 3ull << 30;
    rlim_t used = 0;
    // The limit counts what the process already uses, so that is added to the 3 GiB. The file
    // tells it in kB: 2048 becomes 2048 << 10 = 2097152 bytes.
    for (const std::string& line : Lines(Content("/proc/self/status")))
        if (line.starts_with("VmData:")) used = std::stoull(line.substr(7)) << 10;
    const rlimit limit{used + most, used + most};
    setrlimit(RLIMIT_DATA, &limit);
}

void RunIn(const char* document, const std::string& commands)
{
    CommandLine line;
    line.file = document;
    line.commands = Lines(commands);
    line.commands.push_back(""); // none would be read from the input
    RunCommands(line);
}
} // namespace

// The process number keeps tests that run at the same time apart. Both "own" and "elsewhere" lie
// in one parent folder, so removing that one clears everything.
ReceivedFolder::ReceivedFolder()
    : folder(fs::canonical(testing::TempDir()) / ("received" + std::to_string(getpid())) / "own")
{
    fs::remove_all(folder.parent_path()); // of a killed process
    fs::create_directories(folder);
    fs::create_directory(folder / "../elsewhere");
    fs::create_symlink("../elsewhere/sizes.txt", folder / "link.txt");
    fs::create_symlink(".profile", folder / "profile.txt");
    RestoreFiles();
}

ReceivedFolder::~ReceivedFolder() { fs::remove_all(folder.parent_path()); }

static void LimitTime()
{
    constexpr unsigned mostSeconds = 20; // of its own, however busy the machine is
    constexpr rlimit limit{mostSeconds, mostSeconds};
    setrlimit(RLIMIT_CPU, &limit);
    alarm(10 * mostSeconds); // if it only waits
}

std::string ReceivedFolder::Run(const std::function<void()>& work) const
{
    std::cout << std::flush;
    const auto [told, end] = RunApart([&] {
        dup2(STDERR_FILENO, STDOUT_FILENO);
        // Limits and the current folder are set in here, so that they hold for the work and not
        // for the tests.
        LimitTime();
        LimitMemory();
        fs::current_path(folder);
        work();
        std::cout << std::flush;
        return std::string();
    });
    EXPECT_EQ(end, "") << "The process was ended. It had told: " << told.substr(0, 2000);
    return told;
}

// Documents

void ReceivedFolder::Make(const char* document, const std::string& commands) const
{
    fs::remove(folder / document);
    const std::string told = Run([&] { RunIn(document, commands + "\nsave"); });
    EXPECT_EQ(told, "") << commands;
}

std::string ReceivedFolder::Read(const char* document) const
{
    // 16 hexadecimal digits and a line end. A shorter text is emptied, since std::min keeps the
    // subtraction from going below zero.
    constexpr std::size_t sumLength = 17;
    std::string text = Content(folder / document);
    text.resize(text.size() - std::min(text.size(), sumLength));
    return text;
}

void ReceivedFolder::Write(const char* document, std::string text) const
{
    char sum[18];
    // The zeros in front keep the length the same for each sum, which Read relies on.
    std::snprintf(sum, sizeof sum, "%016llx\n", static_cast<unsigned long long>(XXH64(text.data(), text.size(), 0)));
    Fill(folder / document, text + sum);
}

// Attributes are declared where they are used first, and go by the number of their declaration from then on.
static std::string WithNumbers(std::string part, const std::string& text)
{
    // Turns each name in braces into the count of attribute lines before its own: if the second
    // one ends with " Length", "{Length}" becomes 1. The space in front keeps "Length" from
    // matching "MaxLength". A name that isn't declared gets the count of all declarations, the
    // number that the next one would have.
    for (std::size_t begin = 0; (begin = part.find('{', begin)) != part.npos;) {
        const std::size_t end = part.find('}', begin);
        const std::string name = " " + part.substr(begin + 1, end - begin - 1);
        int number = 0;
        for (const std::string& line : Lines(text)) {
            if (!line.starts_with("attribute ")) continue;
            if (line.ends_with(name)) break;
            ++number;
        }
        part.replace(begin, end + 1 - begin, std::to_string(number));
    }
    return part;
}

void ReceivedFolder::Replace(const char* document, std::string part, std::string by) const
{
    std::string text = Read(document);
    // Both are numbered by the text as it was before the change, even if that adds or removes
    // declarations.
    part = WithNumbers(part, text);
    by = WithNumbers(by, text);
    std::size_t place = text.find(part);
    ASSERT_NE(place, text.npos) << part << "\nisn't in\n" << text;
    // Goes on behind what was put in, so a replacement that contains the part, such as "a" by
    // "aa", isn't replaced again.
    for (; place != text.npos; place = text.find(part, place + by.size())) text.replace(place, part.size(), by);
    Write(document, text);
}

std::string ReceivedFolder::Open(const char* document, const std::string& commands, Use use) const
{
    return Run([&] {
        // The own document opens while the setting is 0, and use.setting takes over before the
        // received one opens. The commands then run in the own document, or in the received one if
        // there is no other.
        ScriptSetting::Set(0);
        if (use.own) QarDocumentServices::Open(use.own);
        ScriptSetting::Set(use.setting);
        if (use.own) QarDocumentServices::Open(document);
        RunIn(use.own ? use.own : document, commands);
    });
}

// Files

std::string ReceivedFolder::ChangedFiles() const
{
    std::string changed;
    // Gives the names in the order of the table, each with a space behind it, and an empty text
    // when all are as they were. New files aren't noticed.
    for (const auto& [name, content] : files)
        if (Content(folder / name) != content) changed += std::string(name) + " ";
    return changed;
}

void ReceivedFolder::RestoreFiles() const
{
    for (const auto& [name, content] : files) Fill(folder / name, content);
}
