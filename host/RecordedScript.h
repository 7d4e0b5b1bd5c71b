#pragma once

#include "ScriptVariables.h"

#include <string>
#include <vector>

// What the user changes while this lives, as a script that does it again. The journal has the calls.
//
// A change that the script can't do is told to the user as an error, and left out.
class RecordedScript
{
  public:
    // `document`: the path of the one that the user changes.
    RecordedScript(const QarUnicodeString& file, const QarUnicodeString& document);
    RecordedScript(const RecordedScript&) = delete;
    ~RecordedScript();

    const QarUnicodeString& File() const { return file_; }

    // `hasChanged`: it made a step in the document, which gets the calls since the last one.
    void EndCommand(bool hasChanged);
    void Undo();
    void Redo();

    // Throws Refused. The former file stays whole then.
    void Write() const;

  private:
    struct Step {
        std::string lines;
        bool isComplete = true, isUndone = false;
    };

    Step TakeStep();
    // The script may have some lines of the step all the same.
    void TellOfMissing(const Step& step) const;

    const QarUnicodeString file_, document_;
    std::vector<Step> steps_;
    ScriptVariables made_;
    int undoneBefore_ = 0; // steps that are older than the script
};
