#pragma once

#include "KnownDocument.h"

// A document with which scripts work. They find its relations as "relations", and its parameters by their names.
class ScriptedDocument : public KnownDocument
{
  public:
    // What the script shows with MsgBox, and what went wrong: "error: " and the reason.
    std::string Run(const std::string& statements);
};
