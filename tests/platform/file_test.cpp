/*
 * Checks the functions for files, environment, processes, clock, random numbers and time against
 * the real system. The file tests work in a folder of their own and provoke failures with
 * /dev/full, with files in /sys and with a limit on the size of files. Such a failure must be
 * reported and must leave the former content as it was. Limits, environment variables and the user
 * handler hold for the whole process, so each is set back before its test ends.
 */
#include "EnvironmentVariable.h"
#include "QarEnvironment.h"
#include "QarFiles.h"
#include "QarRandom.h"
#include "QarReplaceFile.h"
#include "QarTime.h"
#include "QarUserHandler.h"
#include "TestFolder.h"
#include "ZVRSysHash.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <csignal>
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <thread>
#include <vector>

namespace
{
// No file can grow beyond so many bytes, as on a full disk. Writing more would end the process.
class FullDisk
{
  public:
    explicit FullDisk(rlim_t bytes)
    {
        // Only the soft limit is lowered. The hard one stays, because a process without special
        // rights couldn't raise it again in the destructor.
        getrlimit(RLIMIT_FSIZE, &former_);
        const rlimit small = {bytes, former_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &former_); }

  private:
    rlimit former_;
};

class Files : public testing::Test
{
  protected:
    void Write(const QarUnicodeString& path, const char* text)
    {
        FILE* file = QarFOpen(path, "w");
        ASSERT_TRUE(file);
        EXPECT_EQ(QarFWrite(text, static_cast<int>(strlen(text)), file), static_cast<int>(strlen(text)));
        EXPECT_EQ(QarFClose(file), 0);
    }

    std::string Read(const QarUnicodeString& path)
    {
        FILE* file = QarFOpen(path, "rb");
        if (!file) return "none";
        std::string text(QarFSize(file), 0);
        text.resize(QarFRead(text.data(), static_cast<int>(text.size()), file));
        QarFClose(file);
        return text;
    }

    const TestFolder test;
    // Must stay below test, since members are made in the order of their declaration and this one
    // reads the other.
    const QarUnicodeString folder = test.folder.c_str();
};
} // namespace

TEST_F(Files, AnyNameCanBeWrittenReadAndCopied)
{
    Write(folder + "\\a b.txt", "text");
    EXPECT_EQ(Read(folder + "/a b.txt"), "text");
    EXPECT_EQ(QarFCopy(folder + "/a b.txt", folder + "/c", 0), 0);
    Write(folder + "/a b.txt", "new");
    EXPECT_LT(QarFCopy(folder + "/a b.txt", folder + "/c", 0), 0);
    EXPECT_EQ(Read(folder + "/c"), "text");
    EXPECT_EQ(QarFCopy(folder + "/a b.txt", folder + "/c", 1), 0);
    EXPECT_EQ(Read(folder + "/c"), "new");
    EXPECT_LT(QarFCopy(folder + "/missing", folder + "/c", 1), 0);
    EXPECT_EQ(Read(folder + "/c"), "new") << "a failed copy leaves it as it was";

    QarListValQarUnicodeString names;
    EXPECT_EQ(QarListFolder(folder, names), 0);
    EXPECT_EQ(names, (QarListValQarUnicodeString{"a b.txt", "c"}));
    // A failed listing also empties the names that were found before.
    EXPECT_LT(QarListFolder(folder + "/missing", names), 0);
    EXPECT_EQ(names.Size(), 0);

    // On Linux fopen opens a folder for reading and only the read fails, so QarFOpen has to refuse
    // it itself.
    EXPECT_FALSE(QarFOpen(folder, "rb"));
    EXPECT_EQ(QarDeleteFile(folder + "/c"), 0);
    EXPECT_LT(QarFileAccess(folder + "/c", 0), 0);
    std::int64_t modified = 0;
    EXPECT_EQ(QarFileStat(folder + "\\a b.txt", modified), 0);
    EXPECT_GT(modified, 0);
}

TEST_F(Files, APartOfAFileIsNothing)
{
    std::string content;
    // Files in sysfs give a whole page as their size but hold a few bytes. The read ends early,
    // which counts as a failure and leaves no partial text.
    EXPECT_LT(QarReadFile("/sys/devices/system/cpu/online", content), 0) << "it says that it is longer than it is";
    EXPECT_TRUE(content.empty());
}

TEST_F(Files, AFullDiskIsAFailure)
{
    FILE* file = QarFOpen("/dev/full", "w");
    ASSERT_TRUE(file);
    // Four bytes can wait in the buffer of the stream, so the error may not show before the file
    // is closed.
    QarFWrite("text", 4, file);
    EXPECT_LT(QarFClose(file), 0);
    Write(folder + "/a", "text");
    EXPECT_LT(QarFCopy(folder + "/a", "/dev/full", 1), 0);
}

TEST_F(Files, ALimitOfTheirSizeIsAFullDisk)
{
    const QarUnicodeString path = folder + "/a", other = folder + "/b";
    Write(path, "text");
    Write(other, "longer text");
    int copied = 0, closed = 0, reason = 0;
    {
        // The 11 bytes of the longer text exceed the limit of 8, while the 4 in the target don't.
        // The kernel then sends SIGXFSZ, which ends a process by default, so the calls have to
        // hold it back and still return an error. The results are checked after the block because
        // the limit also holds for files the test itself prints to.
        const FullDisk disk(8);
        copied = QarFCopy(other, path, 1);
        reason = QarReplaceFile(path.CastToCharPtr(), "longer text");
        FILE* file = QarFOpen(folder + "/c", "w");
        QarFWrite("longer text", 11, file);
        closed = QarFClose(file);
    }
    EXPECT_LT(copied, 0);
    EXPECT_LT(closed, 0);
    EXPECT_EQ(reason, EFBIG);
    EXPECT_EQ(Read(path), "text");
    sigset_t blocked;
    pthread_sigmask(SIG_BLOCK, nullptr, &blocked);
    EXPECT_FALSE(sigismember(&blocked, SIGXFSZ)) << "the signals of the process are as they were";
}

TEST_F(Files, ANewOneIsMadeByOneOnly)
{
    const std::string path = (folder + "/a").CastToCharPtr();
    std::array<int, 8> reasons;
    {
        // The threads are joined at the end of this block, so all reasons are written before they
        // are counted. Each thread writes an element of its own.
        std::vector<std::jthread> makers;
        for (int& reason : reasons) makers.emplace_back([&] { reason = QarMakeFile(path, "text"); });
    }
    EXPECT_EQ(std::ranges::count(reasons, 0), 1);
    EXPECT_EQ(std::ranges::count(reasons, EEXIST), 7);
    EXPECT_EQ(Read(folder + "/a"), "text");
}

TEST_F(Files, LinesAreAppendedWholeOrNotAtAll)
{
    const QarUnicodeString path = folder + "/a";
    EXPECT_EQ(QarAppendLines(path, "one"), 0);
    EXPECT_EQ(QarAppendLines(path, "two\n"), 0);
    EXPECT_EQ(Read(path), "one\ntwo\n");

    // The file has 8 bytes. With a limit of 8 nothing more fits; with 10 two of the six new bytes
    // do, and they must be taken away again. The comma keeps the temporary FullDisk alive during
    // the append and ends it before the file is read.
    for (const rlim_t limit : {8, 10}) {
        const int result = (FullDisk(limit), QarAppendLines(path, "three\n"));
        EXPECT_LT(result, 0);
        EXPECT_EQ(Read(path), "one\ntwo\n");
    }
    EXPECT_LT(QarAppendLines(folder, "four\n"), 0);
}

TEST_F(Files, RealPathsWorkForFilesToBe)
{
    EXPECT_EQ(QarCreateDirectory(folder + "/deep"), 0);
    EXPECT_EQ(QarCreateDirectory(folder + "/deep"), 0);
    EXPECT_LT(QarCreateDirectory(folder + "/no/deeper"), 0);
    std::filesystem::create_symlink("deep", (folder + "/link").CastToCharPtr());

    QarUnicodeString real;
    // Each link is followed before the next part counts: link leads to deep, .. back to the
    // folder, and link to deep again. Only the last part may be missing.
    EXPECT_EQ(QarGetRealPath(folder + "\\link\\..\\link\\new.txt", real), 0);
    EXPECT_EQ(real, folder + "/deep/new.txt");
    EXPECT_EQ(QarGetRealPath(folder + "/new folder/", real), 0);
    EXPECT_EQ(real, folder + "/new folder");
    for (const QarUnicodeString& path : {QarUnicodeString(), folder + "/missing/new.txt"}) {
        EXPECT_LT(QarGetRealPath(path, real), 0) << path.CastToCharPtr();
        EXPECT_EQ(real, "");
    }
    EXPECT_EQ(QarGetRealPath("new.txt", real), 0);
    EXPECT_EQ(real, (std::filesystem::current_path() / "new.txt").c_str());
}

TEST_F(Files, DigestsStayTheSameForEver)
{
    QarUnicodeString digest;
    EXPECT_EQ(ZVRSysHash_Digest(2, nullptr, 0, digest), 0);
    EXPECT_EQ(digest, "ef46db3751d8e999");
    EXPECT_EQ(ZVRSysHash_Digest(2, "abc", 3, digest), 0);
    EXPECT_EQ(digest, "44bc2cf5ad770999");
    EXPECT_LT(ZVRSysHash_Digest(1, "abc", 3, digest), 0);
}

TEST(Environment, VariablesAreExpandedInTexts)
{
    const EnvironmentVariable present("QAR_TEST", "/a"), missing("QAR_MISSING", nullptr);
    // An unknown variable or an open brace stays as written. A doubled dollar is no escape: the
    // first one stays and the second begins the name.
    const struct {
        const char* text;
        const char* expanded;
    } cases[] = {
        {"$QAR_TEST/b", "/a/b"},      {"${QAR_TEST}b", "/ab"}, {"$QAR_MISSING/b", "$QAR_MISSING/b"},
        {"${QAR_TEST", "${QAR_TEST"}, {"5$ $", "5$ $"},        {"$$QAR_TEST", "$/a"},
    };
    for (const auto& row : cases) EXPECT_EQ(QarExpandString(row.text), row.expanded) << row.text;
}

TEST(Environment, ProgramsStartWithoutAShell)
{
    // The fourth word becomes $0 of the shell and the fifth $1. The exit code is 7 only if $1
    // arrives as it is written here, without any shell expanding it on the way.
    std::string words[] = {"sh", "-c", "test \"$1\" = '$HOME `x`' && exit 7", "sh", "$HOME `x`"};
    char* arguments[] = {words[0].data(), words[1].data(), words[2].data(), words[3].data(), words[4].data(), nullptr};
    int result = 0;
    EXPECT_EQ(QarStartProcess("sh", arguments, 0, nullptr, result), 0);
    EXPECT_EQ(result, 7);
    EXPECT_EQ(QarStartProcess("sh", arguments, 1, nullptr, result), 0);
    EXPECT_EQ(QarStartProcess("/no/such program", arguments, 1, nullptr, result), -1);
}

TEST(Environment, ATestSetsClockAndWaits)
{
    struct Handler : QarUserHandler {
        void Sleep(int milliseconds) override { time += milliseconds; }
        int Clock() override { return time; }
        int time = 5;
    } handler;
    QarUserHandler::Set(&handler);
    // Returns at once, as the handler only adds to its time: 5 + 1000000 = 1000005. The handler is
    // a local variable, so it must be unset before the test ends.
    QarSleep(1000000);
    EXPECT_EQ(QarClock(), 1000005);
    QarUserHandler::Set(nullptr);
    const int before = QarClock();
    QarSleep(2);
    EXPECT_GE(QarClock() - before, 2);
}

TEST(Random, TheSeedDecidesTheSeries)
{
    QarSRand(7);
    const int first = QarRand(), second = QarRand();
    EXPECT_NE(first, second);
    QarSRand(7);
    EXPECT_EQ(QarRand(), first);

    // Both start outside the range, so each must be replaced by a number really drawn. The seed
    // makes the series the same in every run.
    int lowest = 40000, highest = -1;
    for (int i = 0; i < 1000000; ++i) {
        const int number = QarRand();
        lowest = std::min(lowest, number);
        highest = std::max(highest, number);
    }
    EXPECT_EQ(lowest, 0);
    EXPECT_EQ(highest, 32767);
}

TEST(Time, ShowsLocalTime)
{
    // The sign in TZ counts hours west of Greenwich, so XXX-5 is five hours ahead. The second
    // check fails if the zone is read only once.
    const EnvironmentVariable zone("TZ", "XXX-5");
    EXPECT_EQ(QarTime(0).Format("%d/%m/%Y %H:%M:%S"), "01/01/1970 05:00:00");
    zone.Set("XXX-2"); // the user travels
    EXPECT_EQ(QarTime(0).Format("%d/%m/%Y %H:%M:%S"), "01/01/1970 02:00:00");
    EXPECT_EQ(QarTime(2024, 3, 3, 9, 5, 7).Format("%Y%m%d%H%M%S"), "20240303090507");
    // mktime would turn these into 2 March and 11:15, but a date that doesn't exist must be
    // refused.
    EXPECT_FALSE(QarTime(2023, 2, 30, 0, 0, 0).GetStatus());
    EXPECT_FALSE(QarTime(2024, 5, 1, 10, 75, 0).GetStatus());
    EXPECT_FALSE(QarTime().GetStatus());
    EXPECT_EQ(QarTime().Format("%Y"), "");
}
