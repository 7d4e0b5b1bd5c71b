#pragma once

#include "QarIScriptMethodCall.h"

// Records macros: for those who write whole lines of a script. They become items of the journal, so that one list has
// everything in the order of the replay.
class QarScriptManager
{
  public:
    // A new line, with one reference for the caller.
    HRESULT CreateCall(QarIScriptMethodCall*& call);
    // Writes it down behind the others.
    HRESULT Append(QarIScriptMethodCall* call);
};

// Null while nothing is recorded.
QarScriptManager* GetScriptManager();
