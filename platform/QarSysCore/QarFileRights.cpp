/*
 * Takes a snapshot of one file's owner, group, mode and access list and puts it on another file
 * that is already open. The caller creates that file with the narrow mode; GiveTo then tries to
 * hand over group and owner and chooses the rights by what succeeded. It reports no failure, so
 * the new file may keep the mode it was created with.
 */
#include "QarFileRights.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <linux/limits.h>
#include <linux/posix_acl.h>
#include <sys/xattr.h>
#include <system_error>
#include <unistd.h>

namespace
{
using Entry = posix_acl_xattr_entry;

static_assert(std::endian::native == std::endian::little, "as in the attribute");
constexpr posix_acl_xattr_header header = {POSIX_ACL_XATTR_VERSION};
constexpr char attribute[] = "system.posix_acl_access";

bool SetList(int file, const std::vector<Entry>& list)
{
    std::vector<char> bytes(sizeof header + list.size() * sizeof(Entry));
    std::memcpy(bytes.data(), &header, sizeof header);
    std::memcpy(bytes.data() + sizeof header, list.data(), bytes.size() - sizeof header);
    return fsetxattr(file, attribute, bytes.data(), bytes.size(), 0) == 0;
}

// A new file may have got a list of access rights from its folder.
bool RemoveList(int file) { return fgetxattr(file, attribute, nullptr, 0) <= 0 || fremovexattr(file, attribute) == 0; }

// When the file can't be given to its former owner or group, these keep their rights by an entry with their id.
void ListByName(std::vector<Entry>& list, int owner, std::uint16_t kind, std::uint32_t id)
{
    // An older entry for the id goes first, so that the id has just the rights copied here. The
    // new entry stands right behind its model because the list is ordered by tag.
    std::erase_if(list, [&](const Entry& entry) { return entry.e_tag == kind && entry.e_id == id; });
    const auto found = std::ranges::find(list, owner, &Entry::e_tag);
    if (found != list.end()) list.insert(found + 1, Entry{kind, found->e_perm, id});
}
} // namespace

QarFileRights::QarFileRights(const std::string& path)
{
    if (stat(path.c_str(), &status_) != 0) throw std::system_error(errno, std::generic_category());
    char bytes[XATTR_SIZE_MAX];
    const ssize_t length = getxattr(path.c_str(), attribute, bytes, sizeof bytes);
    // A result of -1, as for a file without a list, ends here too; compared as unsigned it would
    // pass for a huge length.
    if (length <= static_cast<ssize_t>(sizeof header)) return;
    list_.resize((length - sizeof header) / sizeof(Entry));
    std::memcpy(list_.data(), bytes + sizeof header, list_.size() * sizeof(Entry));
}

mode_t QarFileRights::CommonRights() const
{
    // Mode 0754 gives 5 & 4 = 4, from which NarrowMode makes 0744 if there is no list.
    mode_t common = status_.st_mode >> 3 & status_.st_mode & 07;
    for (const Entry& entry : list_)
        if (entry.e_tag != ACL_USER_OBJ) common &= entry.e_perm;
    return common;
}

QarFileRights::AccessList QarFileRights::ListWith(bool sameOwner, bool sameGroup) const
{
    AccessList list = list_;
    if (!sameOwner) ListByName(list, ACL_USER_OBJ, ACL_USER, status_.st_uid);
    if (sameGroup) return list;
    // The former group's entry copies its rights before the loop cuts those of the owning group,
    // which is now another one.
    ListByName(list, ACL_GROUP_OBJ, ACL_GROUP, status_.st_gid);
    for (Entry& entry : list)
        if (entry.e_tag == ACL_GROUP_OBJ) entry.e_perm = CommonRights();
    return list;
}

void QarFileRights::GiveTo(int file) const
{
    struct stat own;
    if (fstat(file, &own) != 0) return;
    const bool sameGroup = own.st_gid == status_.st_gid || fchown(file, -1, status_.st_gid) == 0;
    const bool sameOwner = own.st_uid == status_.st_uid || fchown(file, status_.st_uid, -1) == 0;
    const mode_t mode = sameGroup ? status_.st_mode & 0777 : NarrowMode(); // the umask has cut that of the new file
    // Without a list to give, an inherited one must go before the mode is set: while it exists,
    // chmod changes its mask instead of the group's entry.
    if (!list_.empty())
        SetList(file, ListWith(sameOwner, sameGroup)); // and the mode
    else if (RemoveList(file) && (own.st_mode & 0777) != mode)
        fchmod(file, mode);
}
