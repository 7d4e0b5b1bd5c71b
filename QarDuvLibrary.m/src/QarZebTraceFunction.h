#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// The function "Trace" of the language: appends a line to the trace file of the process. That is the file named by
// QarKnowledgeTracePath, else a new one in the folder QarTemp. Without either there is no trace.
void QarZebTrace(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                 const QarZebEvalContext* context);
