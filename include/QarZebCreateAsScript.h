#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebType.h"
#include "QarosParameter.h"
#include "any.h"

// Makes a parameter below the root by the call of a script, so that a recorded session has it. Without a value it gets
// that of its type. Null for a type of which scripts make none.
QarosParameter_var QarZebCreateAsScript(const QarIZebType_var& type, const QarUnicodeString& name,
                                        const QarIParmPublisher_var& root, const any& value = {});
