#pragma once

#include "QarZebFctExpr.h"

#include <optional>

// Whether the type's values are numbers or truth values, which run as no text.
bool QarZebIsNumber(const QarIZebType_var& type);

// Methods such as Filter run a text on each item of a list, or on what they find.

// Whether that text has such a term, or may have one, since it doesn't stand there. False for other methods. Nothing
// for a text that can't run now: it may be about types that only another host knows.
std::optional<bool> QarZebItemTextHas(const QarZebFctExpr& method, bool (*isMeant)(QarZebTerm& term));
// Whether it could run an item that is a text itself, or hand it to something that may. False only where it does no
// more than to compute a value.
bool QarZebMayRunItems(const QarZebFctExpr& method);
