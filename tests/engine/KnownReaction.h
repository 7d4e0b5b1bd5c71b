#pragma once

#include "KnownDocument.h"
#include "QarIJuxReaction.h"

#include <functional>

using RunOfTest = std::function<void(const QarListValQarBaseUnknown_var& arguments)>;

// A reaction of the document whose action runs that. It still does after undo, and when the document is opened again.
QarISpecObject_var AddReaction(KnownDocument& document, const char* event, const QarListValQarBaseUnknown_var& sources,
                               RunOfTest run);
