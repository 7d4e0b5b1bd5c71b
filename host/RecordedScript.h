#pragma once

#include "QarUnicodeString.h"

#include <string>
#include <vector>

// What the user changes while this lives, as a script that does it again. The journal has the calls.
//
// A change that the script can't do is told to the user as an error, and left out.
class RecordedScript
{
  public:
    explicit RecordedScript(const QarUnicodeString& file);
    RecordedScript(const RecordedScript&) = delete;
    ~RecordedScript();

    const QarUnicodeString& File() const { return file_; }

    // Takes the calls since the last time. `isStep`: the document has changed, which Undo takes back.
    void EndCommand(bool isStep);
    void Undo();
    void Redo();
    // Something else that the present command has changed.
    void TellOfMissing() const;

    // Throws Refused. The former file stays whole then.
    void Write() const;

  private:
    struct Part {
        std::string lines;
        bool isStep, isUndone;
    };

    std::string TakeLines(bool isStep) const;

    const QarUnicodeString file_;
    std::vector<Part> parts_;
    int undoneBefore_ = 0; // steps that are older than the script
};
