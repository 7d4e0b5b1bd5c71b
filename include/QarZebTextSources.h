#pragma once

#include "QarIZebParm.h"

class QarDocument;

// A text may run another one that it reads, such as the value of a parameter. Tells what the documents may do with
// scripts from which these come, also by way of the relations that compute them: the strictest
// QarIJuxScriptDetector::ExecutionMode among them, with the user's answer where a relation has one. Inputs of which
// only a number is read, or that are only run, don't count.
int QarZebModeOfSources(const QarBaseUnknown_var& reader);

// The other way round: whether the parameter holds a text, or may hold a list of some, and a relation could run that,
// or what others make of it. False for null.
bool QarZebMayBeRun(const QarIZebParm_var& text);

// Whether the document could also run texts that no relation names: one of its texts runs others, and one finds them by
// itself, such as the comment of a parameter, or a text below a relation.
bool QarZebMayRunFoundTexts(const QarDocument& document);
