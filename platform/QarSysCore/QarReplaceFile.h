#pragma once

#include <string>
#include <string_view>

// Writes a whole file. The former one stays until the new one is safely on the disk, and passes on its owner and
// rights; where there is none, `source` does, the file that this is a copy of. Who is killed meanwhile leaves the old
// file or the new one. Waits for others who change files of the folder, as QarFolderLock does. 0, or the reason of the
// failure (errno).
int QarReplaceFile(const std::string& path, std::string_view content, const std::string& source = {});
// Makes a whole new file in the same way, without waiting. Where something has the name already, also a link, it stays:
// EEXIST.
int QarMakeFile(const std::string& path, std::string_view content, const std::string& source = {});
