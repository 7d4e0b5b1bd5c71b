/*
 * Checks which owner, mode and access list a file has after QarReplaceFile or QarFCopy has written
 * it. The fixture sets lists through extended attributes and reads them back as short texts, so
 * that one string shows a whole list. The program's own fchmod, fchown and fsetxattr take the
 * place of the C library's and fail while isShare is true, which plays such a share on a local
 * disk. The flag is global, so a test must clear it again after the call it is meant for.
 */
#include "QarFiles.h"
#include "QarReplaceFile.h"
#include "TestFolder.h"

#include <bit>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <grp.h>
#include <gtest/gtest.h>
#include <linux/posix_acl.h>
#include <linux/posix_acl_xattr.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <vector>

// A share that shows another owner of each file refuses all changes of its rights.
static bool isShare = false;

// Goes straight to the kernel, since the C library's function of the same name is replaced below
// and would lead back here without end.
template <class... Arguments>
static int Change(long call, Arguments... arguments)
{
    if (!isShare) return static_cast<int>(syscall(call, arguments...));
    errno = EPERM;
    return -1;
}

extern "C" {
int fchmod(int file, mode_t mode) noexcept { return Change(SYS_fchmod, file, mode); }
int fchown(int file, uid_t owner, gid_t group) noexcept { return Change(SYS_fchown, file, owner, group); }
int fsetxattr(int file, const char* name, const void* value, size_t size, int flags) noexcept
{
    return Change(SYS_fsetxattr, file, name, value, size, flags);
}
}

namespace
{
using AccessList = std::vector<posix_acl_xattr_entry>;

constexpr const char *listName = "system.posix_acl_access", *folderListName = "system.posix_acl_default";
constexpr unsigned nobody = ACL_UNDEFINED_ID, colleague = 1234;

// The kernel accepts entries only in this order of kinds, and needs a mask once a single user is
// named. The mask limits the colleague and the group, not the owner or others.
AccessList ListFor(unsigned short colleagues, unsigned short group, unsigned short others)
{
    return {{ACL_USER_OBJ, 6, nobody},
            {ACL_USER, colleagues, colleague},
            {ACL_GROUP_OBJ, group, nobody},
            {ACL_MASK, 6, nobody},
            {ACL_OTHER, others, nobody}};
}

class FileRights : public testing::Test, protected TestFolder
{
  protected:
    FileRights() : mask_(umask(022)) {}
    ~FileRights() override { umask(mask_); }
    void SetUp() override
    {
        const bool hasLists = getxattr(folder.c_str(), listName, nullptr, 0) >= 0 || errno != ENOTSUP;
        if (!hasLists) GTEST_SKIP() << "this file system has no access lists";
    }

    void SetList(const std::string& path, const AccessList& list, const char* name = listName)
    {
        // The attribute begins with four bytes for its version, the lowest first. The length is
        // given because the text would otherwise end at the first zero.
        std::string bytes("\2\0\0\0", 4);
        bytes.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof list[0]);
        ASSERT_EQ(setxattr(path.c_str(), name, bytes.data(), bytes.size(), 0), 0) << strerror(errno);
    }
    // A new file.
    void Make(const std::string& path, mode_t mode, const AccessList& list = {})
    {
        // Writing over the old file would keep its list, so it is removed first. The list comes
        // after chmod, as its mask then shows as the group's bits: 0600 with ListFor(6, 0, 0)
        // reads as 0660.
        std::filesystem::remove(path);
        std::ofstream(path) << "old";
        ASSERT_EQ(chmod(path.c_str(), mode), 0);
        if (!list.empty()) SetList(path, list);
    }
    // Such as "u6 u1234:4 g0 m6 o0"; nothing for none.
    static std::string List(const std::string& path)
    {
        posix_acl_xattr_entry entries[20];
        char bytes[sizeof(posix_acl_xattr_header) + sizeof entries];
        const ssize_t length = getxattr(path.c_str(), listName, bytes, sizeof bytes);
        std::memcpy(entries, bytes + sizeof(posix_acl_xattr_header), sizeof entries);
        std::string text;
        // Without a list length is -1, and -1 / 8 gives no round. Five entries take 4 + 5 * 8 = 44
        // bytes, and 44 / 8 drops the header and gives 5.
        for (int i = 0; i < length / static_cast<ssize_t>(sizeof entries[0]); ++i) {
            const auto& [kind, rights, id] = entries[i];
            text += std::string(i ? " " : "") + "uuggmo"[std::countr_zero(kind)];
            text += (id == nobody ? "" : std::to_string(id) + ":") + std::to_string(rights);
        }
        return text;
    }
    static struct stat Status(const std::string& path)
    {
        struct stat status = {};
        EXPECT_EQ(stat(path.c_str(), &status), 0);
        return status;
    }
    static mode_t Mode(const std::string& path) { return Status(path).st_mode & 07777; }

    const std::string path = folder / "a", other = folder / "b";

  private:
    const mode_t mask_;
};
} // namespace

TEST_F(FileRights, StayWithTheirListWhenItIsReplaced)
{
    Make(path, 0600, ListFor(6, 0, 0));
    Make(other, 0640);
    // Both files exist already and don't get this list, but a file made here during the
    // replacement inherits it and must not keep it.
    SetList(folder, ListFor(6, 6, 6), folderListName); // only for new files
    for (const std::string& file : {path, other}) EXPECT_EQ(QarReplaceFile(file, "new"), 0);
    EXPECT_EQ(List(path), "u6 u1234:6 g0 m6 o0");
    EXPECT_EQ(Mode(path), 0660u);
    EXPECT_EQ(List(other), "");
    EXPECT_EQ(Mode(other), 0640u);
}

TEST_F(FileRights, NeverGetWiderWhereTheyCantBeKept)
{
    // The result is 0644 only where group, others and a listed colleague could all read before. If
    // one of them couldn't, it is 0600.
    const struct {
        mode_t mode;
        AccessList list;
        mode_t narrow;
    } cases[] = {
        {0644, {}, 0644}, // right already
        {0666, {}, 0644}, // the user's mask
        {0664, {}, 0644},
        {0640, {}, 0600},
        {0604, {}, 0600},
        {0600, ListFor(6, 4, 4), 0644},
        {0600, ListFor(6, 0, 0), 0600},
        {0600, ListFor(0, 4, 4), 0600}, // the colleague would read it with all others
    };
    for (const auto& row : cases) {
        Make(path, row.mode, row.list);
        isShare = true;
        const int reason = QarReplaceFile(path, "new");
        isShare = false;
        EXPECT_EQ(reason, 0);
        EXPECT_EQ(Mode(path), row.narrow) << std::oct << row.mode;
        EXPECT_EQ(List(path), "");
    }
}

TEST_F(FileRights, StayWithTheFormerOwnerWhenAColleagueSaves)
{
    if (getuid() != 0) GTEST_SKIP() << "only the administrator can be several users";
    constexpr uid_t owner = 1000;
    const auto saveAs = [&](uid_t user) {
        const pid_t child = fork();
        if (child == 0) {
            const gid_t team = 2000;
            // The groups come first, because after setuid the process may no longer change them.
            // This can't be undone, hence the child, which leaves by _exit to skip the clean-up of
            // the test program.
            const bool isUser = setgroups(1, &team) == 0 && setgid(user) == 0 && setuid(user) == 0;
            _exit(isUser ? QarReplaceFile(path, "new") : -1);
        }
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
        EXPECT_EQ(Status(path).st_uid, user);
        return List(path);
    };
    std::filesystem::permissions(folder, std::filesystem::perms::all);
    Make(path, 0600, ListFor(6, 4, 0));
    ASSERT_EQ(chown(path.c_str(), owner, 2000), 0);
    // The file now belongs to its saver, so the former owner gets an entry. It comes first and
    // isn't doubled: 1234 is listed already when 1000 saves.
    EXPECT_EQ(saveAs(colleague), "u6 u1000:6 u1234:6 g4 m6 o0");
    EXPECT_EQ(saveAs(owner), "u6 u1234:6 u1000:6 g4 m6 o0");
    EXPECT_EQ(Status(path).st_gid, 2000u);

    ASSERT_EQ(chown(path.c_str(), owner, 3000), 0);
    // A user can give a file only to a group of its own, here 2000 but not 3000. So the file's
    // group gets nothing, and 3000 keeps its 4 in an entry.
    EXPECT_EQ(saveAs(colleague), "u6 u1000:6 u1234:6 g0 g3000:4 m6 o0") << "the colleague can't give it that group";

    // Members of group 3000 count among others in the new file. With 0646 they could only read, so
    // others fall from 6 to 4; with 0666 they gain nothing.
    for (const auto& [mode, kept] : {std::pair(0646u, 0644u), {0666u, 0666u}}) {
        Make(path, mode);
        ASSERT_EQ(chown(path.c_str(), owner, 3000), 0);
        EXPECT_EQ(saveAs(colleague), "");
        EXPECT_EQ(Mode(path), kept) << "another group's";
    }

    EXPECT_EQ(QarReplaceFile(path, "new"), 0);
    EXPECT_EQ(Status(path).st_uid, colleague) << "the administrator takes nothing away";
}

TEST_F(FileRights, OfACopyAreThoseOfWhatItReplacesOrElseOfItsSource)
{
    const std::string unrelated = other + ".new";
    Make(path, 0600, ListFor(4, 0, 0));
    Make(unrelated, 0644);
    const auto copy = [&] { return QarFCopy(path.c_str(), other.c_str(), 1); };
    EXPECT_EQ(copy(), 0);
    EXPECT_EQ(List(other), List(path));
    Make(other, 0604);
    EXPECT_EQ(copy(), 0);
    EXPECT_EQ(List(other), "");
    EXPECT_EQ(Mode(other), 0604u);
    EXPECT_EQ(std::filesystem::file_size(unrelated), 3u) << "isn't part of it";
}
