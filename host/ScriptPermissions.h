#pragma once

#include "QarIZebRelation.h"

// Relations of a document that was opened start no scripts until the user allows it, since they may be somebody else's.
class ScriptPermissions
{
  public:
    // Each relation that can start scripts and may not is told of once, with the command that allows it.
    void TellOfNew();

    // Evaluates the relation again, as its scripts were left out. Both hold until the document closes.
    static void Allow(const QarIZebRelation_var& relation);
    static void Refuse(const QarIZebRelation_var& relation);

  private:
    int told_ = 0; // number of records
};
