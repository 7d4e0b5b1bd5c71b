#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"

// The parameter at any depth that has that path from the top of a document, as texts write it without back quotes. Null
// when there is none.
QarIZebParm_var QarZebFindByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path);
