#pragma once

#include <linux/posix_acl_xattr.h>
#include <string>
#include <sys/stat.h>
#include <vector>

// Who may do what with a file: its owner, group, mode and access list. Another file can get them. Where the user or the
// file system can't keep them, the other one's are narrower, never wider.
class QarFileRights
{
  public:
    // Of a file that is there.
    explicit QarFileRights(const std::string& path);

    // The mode with which to create the other file. Its group and others get only rights that all but the owner have
    // here.
    mode_t NarrowMode() const { return (status_.st_mode & 0700) | CommonRights() << 3 | CommonRights(); }
    // The other file has the narrow mode until then.
    void GiveTo(int file) const;

  private:
    using AccessList = std::vector<posix_acl_xattr_entry>;

    mode_t CommonRights() const;
    AccessList ListWith(bool sameOwner, bool sameGroup) const;

    struct stat status_;
    AccessList list_; // empty for none
};
