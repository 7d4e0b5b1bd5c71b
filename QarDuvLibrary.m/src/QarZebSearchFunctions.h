#pragma once

#include "QarZebFunctions.h"

// Searches for objects, by type and condition or by path.

// What lies at a path of names, written "Wing\Rib\Length", below the object; null for nothing. An empty path is the
// object itself. Without type name the path leads to any object, with that of a plain value to a parameter.
// `asOneName`: when nothing is there, the whole path may be one quoted name.
QarBaseUnknown_var PathAccess(const QarBaseUnknown_var& start, const QarUnicodeString& path,
                              const QarUnicodeString& typeName, bool asOneName = false);

// Body of the list method Filter, which selects as Find and Query do.
void QarZebFilter(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                  const QarZebEvalContext* context);
