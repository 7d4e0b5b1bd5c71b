#pragma once

#include "QarDTEvaluators.h"

class QarDocument;

// What texts call to run macros, and to show and hide features.
QarDTEvaluator LaunchMacroEv, LaunchMacroFromDocEv, ShowEv;

// Runs the script of that name in the document or, when a file is given, the macro in that file, whose path has to name
// the folder, too. Fails when there is none. What goes wrong while it runs is shown to the user. S_FALSE: scripts are
// switched off.
HRESULT RunMacro(const QarUnicodeString& name, const QarUnicodeString& file, QarDocument* document);
