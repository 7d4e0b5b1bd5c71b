#pragma once

#include "QarISpecObject.h"

#include <unordered_set>

class QarJuxScriptSecurityData;

// Relations of a document that was opened start no scripts until the user allows it, since they may be somebody else's.
class ScriptPermissions
{
  public:
    // Each relation that can start scripts and may not is told of once, with the command that allows it. So is one that
    // wanted to write a file.
    void TellOfNew();
    // Again of one that the user starts: a part of it is left out.
    static void TellOf(const QarISpecObject_var& relation);
    // Those of the name in that command, which can be several.
    static QarListValQarISpecObject_var Find(const QarUnicodeString& name);

    // Evaluates a relation again, as its scripts were left out; actions and reactions wait for the next time. Both hold
    // until the document closes.
    static void Allow(const QarISpecObject_var& relation);
    static void Refuse(const QarISpecObject_var& relation);

  private:
    std::unordered_set<const QarJuxScriptSecurityData*> told_, toldOfFile_;
};
