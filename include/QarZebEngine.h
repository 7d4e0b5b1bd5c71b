#pragma once

#include "QarIContainer.h"

// Starts and ends the engine. The host calls both, here or through a QarIZebRelationFactory. All calls into the library
// come from one thread.
class QarZebEngine
{
  public:
    // Before the first knowledge object. Reads the switches of the environment. A batch host has no container.
    static void Init(const QarIContainer_var& container);
    static void End();
};

// Version of the language in which new texts are written.
extern int QarJuxParserVersion;
// Not 0: stored texts are read in that version, too, whatever they were written for. ZEB_FORCE_LAST_PARSER_VERSION in
// the environment switches it on.
extern int QarJuxForceLastParserVersion;

// Not 0: the function Update also brings features up to date that can't solve themselves. ZEB_V17 in the environment
// switches it on for good.
extern int QarJuxVersion17;
