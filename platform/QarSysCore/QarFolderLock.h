#pragma once

#include "QarUnicodeString.h"

#include <memory>

// Whoever changes a file locks its folder from reading to replacing: else what others write meanwhile is lost. The file
// itself stays free, since some shares would keep its readers out. The lock leaves nothing behind, and ends with the
// program.
//
// It keeps out other programs, not this one, which may lock a folder several times. No relation should run as long as
// one lives: it may take long, or wait for one of those others.
class QarFolderLock
{
  public:
    // Of no folder.
    QarFolderLock() = default;
    // Of the one in which the file lies, or will lie. Waits for others, and raises an error when that takes too long or
    // the user stops it. Nothing happens where a folder can't be locked.
    explicit QarFolderLock(const QarUnicodeString& file);

  private:
    struct Folder;

    static void WaitFor(const Folder& folder, const std::string& path);

    std::shared_ptr<const Folder> folder_;
};
