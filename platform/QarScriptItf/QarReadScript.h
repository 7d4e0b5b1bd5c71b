#pragma once

#include "QarScriptCode.h"

// The text as it was read when it last ran, if that isn't long ago: each script object loads a program of its own, most
// often with the same text again. Throws a QarScriptError for a mistake in the text.
std::shared_ptr<const QarScriptCode> QarReadScript(const QarUnicodeString& text);
