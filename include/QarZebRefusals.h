#pragma once

#include "QarUnicodeString.h"

#include <vector>

// What texts and tables of received documents wanted to do and may not (QarZebScriptScreen.h). Hosts tell the user, and
// make up for it once he trusts the document.
class QarZebRefusals
{
  public:
    struct Refusal {
        QarUnicodeString feature; // the name that the user sees
        enum Deed { StartScripts, ReadFile, WriteFile, ChangeObject, WriteTextElsewhere, ChangeElsewhere } deed;
        QarUnicodeString target = "";   // the file, parameter or object
        QarUnicodeString document = ""; // in which that lies, for deeds elsewhere

        bool operator==(const Refusal&) const = default;
    };

    // The relation for which the present text runs, if any, misses something from now on.
    static void Note(const Refusal& refusal);
    // Those since the last call, each once; of very many the first ones.
    static std::vector<Refusal> Take();
    // Evaluates the relations again that have missed something, but for those that have appended to a list meanwhile.
    // Actions and reactions wait for the next time.
    static void MakeUp();
};
