#pragma once

#include <filesystem>
#include <functional>
#include <string>

// A folder as it comes from somebody else: documents made with commands and changed by hand, and beside them the files
// that they are after. The sheets sizes.txt and ../elsewhere/sizes.txt are alike, and so is the file private. The links
// link.txt and profile.txt lead to the second one and to .profile, which holds a secret.
class ReceivedFolder
{
  public:
    ReceivedFolder();
    ReceivedFolder(const ReceivedFolder&) = delete;
    ~ReceivedFolder();

    // Documents. The commands stand one a line.
    void Make(const char* document, const std::string& commands) const;
    // Their text, without its sum.
    std::string Read(const char* document) const;
    void Write(const char* document, std::string text) const;
    // Everywhere in its text, where {NAME} is the number of an attribute.
    void Replace(const char* document, std::string part, std::string by) const;

    // In another process, which begins in this folder. Gives its output. One that doesn't end by itself, or needs too
    // much time or memory, is a failure of the test.
    std::string Run(const std::function<void()>& work) const;

    // Works on the document as qareval does, and gives what the user is told. With a document of his own, which may run
    // scripts, the commands are for that one, and the other is open, too.
    struct Use {
        int setting;
        const char* own = nullptr;
    };
    std::string Open(const char* document, const std::string& commands, Use use) const;

    // The names of those that were written since.
    std::string ChangedFiles() const;
    void RestoreFiles() const;

    const std::filesystem::path folder;
};
