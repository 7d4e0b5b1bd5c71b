#pragma once

#include "QarUnicodeString.h"

// What texts may do that have no tree: scripts, and texts that stand in others and belong elsewhere. Where that can't
// be told, they may.

// Whether an attribute of that name is a part of what a relation, action or script runs.
bool QarZebIsTextOfProgram(const QarUnicodeString& attribute);

// Whether the text, of the language or of a script, may run others or start a script.
bool QarZebMayRunOthers(const QarUnicodeString& text);

// Whether the script may give a relation a text that doesn't stand there, or one that may run others.
bool QarZebScriptGivesTexts(const QarUnicodeString& script);
// Whether it may find a text by itself.
bool QarZebScriptReadsMembers(const QarUnicodeString& script);
