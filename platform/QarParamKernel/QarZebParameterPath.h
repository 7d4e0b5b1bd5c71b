#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarZebSpelling.h"

#include <vector>

// Parameters at any depth. Paths are as texts write them, without back quotes.

// The one to which the names of what lies between lead. Null when there is none.
QarIZebParm_var QarZebFollowPath(const QarIParmPublisher_var& publisher, const QarUnicodeString& path);
// Also by the path that the top of a document gives it, in which a name of the user stands alone. Null when several
// have it.
QarIZebParm_var QarZebFindByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path);

// "Check.1\\warning": a check has its message only once somebody wants to write it. Null for any other path.
QarIZebParm_var QarZebMakeMessage(const QarIParmPublisher_var& top, const QarUnicodeString& path);

// How texts write the way from the publisher to the parameter: "?Plate\Width" or "..\Width". It holds when others have
// the same name, too. Empty when no way leads there.
QarUnicodeString QarZebReferenceTo(const QarISpecObject_var& parameter, const QarIParmPublisher_var& publisher);

// The names in the document that could be meant by a wrong one.
std::vector<QarUnicodeString> QarZebFindLikeNames(const QarIParmPublisher_var& top, const QarZebSpelling& wrong);
