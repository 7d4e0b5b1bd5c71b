#pragma once

#include <fcntl.h>
#include <string>
#include <unistd.h>

// A file that is open as long as this lives. Negative when it can't be opened: errno says why.
class QarOpenFile
{
  public:
    // The user's mask narrows the mode of a new file.
    QarOpenFile(const std::string& path, int flags, mode_t mode = 0666)
        : descriptor_(open(path.c_str(), flags | O_CLOEXEC, mode))
    {
    }
    QarOpenFile(const QarOpenFile&) = delete;
    ~QarOpenFile()
    {
        if (descriptor_ >= 0) close(descriptor_);
    }
    operator int() const { return descriptor_; }

  private:
    const int descriptor_;
};
