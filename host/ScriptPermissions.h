#pragma once

#include "QarISpecObject.h"

// Relations of a document that was opened start no scripts until the user allows it, since they may be somebody else's.
class ScriptPermissions
{
  public:
    // Each relation that can start scripts and may not is told of once, with the command that allows it.
    void TellOfNew();
    // Those of the name in that command, which can be several.
    static QarListValQarISpecObject_var Find(const QarUnicodeString& name);

    // Evaluates a relation again, as its scripts were left out; actions and reactions wait for the next time. Both hold
    // until the document closes.
    static void Allow(const QarISpecObject_var& relation);
    static void Refuse(const QarISpecObject_var& relation);

  private:
    int told_ = 0; // number of records
};
