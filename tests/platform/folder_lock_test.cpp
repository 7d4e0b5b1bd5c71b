/*
 * Checks that QarFolderLock locks the folder of a file for others until the last lock of this
 * program on it ends. LockedFolder plays the others: it tries the lock and gives it up at once.
 */
#include "LockedFolder.h"
#include "QarFolderLock.h"
#include "TestFolder.h"

#include <fstream>

namespace
{
struct FolderLock : testing::Test, TestFolder {
    bool IsFree() const { return LockedFolder(folder).isLocked; }
};
} // namespace

TEST_F(FolderLock, KeepsOthersOutUntilTheLastOneOfTheProgramEnds)
{
    QarFolderLock outer(Path("new.txt"));
    EXPECT_FALSE(IsFree());
    {
        const QarFolderLock inner(Path("other.txt"));
    }
    EXPECT_FALSE(IsFree());
    outer = {};
    EXPECT_TRUE(IsFree());
}

TEST_F(FolderLock, IsThatOfTheFileToWhichALinkLeads)
{
    std::filesystem::create_directory(folder / "links");
    // The target is relative to links, so it lies in the folder above. That folder must be locked,
    // not links, even before the file exists.
    std::filesystem::create_symlink("../sizes.txt", folder / "links/sizes.txt");
    for (const bool isThere : {false, true}) {
        if (isThere) std::ofstream(folder / "sizes.txt") << "Width\n";
        const QarFolderLock lock(Path("links/sizes.txt"));
        EXPECT_FALSE(IsFree()) << isThere;
        EXPECT_TRUE(LockedFolder(folder / "links").isLocked);
    }
}

TEST_F(FolderLock, IsDoneWithoutWhereThereIsNoFolder)
{
    for (const char* path : {"", "/missing/sizes.txt", "/dev/null/sizes.txt"}) EXPECT_NO_THROW(QarFolderLock{path});
}
