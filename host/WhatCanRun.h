#pragma once

#include "QarISpecObject.h"

#include <vector>

class QarDocument;

// Who has read the texts of all these knows what a document can do, also one that was made to hide some: relations,
// actions, reactions, behaviours and methods in whichever container and below whatever they lie, then the scripts, then
// texts that relations could run and `print` doesn't show.
QarListValQarISpecObject_var FindAllThatCanRun(const QarDocument& document);

// A line, which begins with the name.
QarUnicodeString ShowWhatRuns(const QarISpecObject_var& feature, const QarISpecObject_var& root);

// The other texts that relations could run, such as comments, as lines that begin with their names, too. Those features
// are shown already.
std::vector<QarUnicodeString> ShowOtherTextsThatCanRun(const QarDocument& document,
                                                       const QarListValQarISpecObject_var& shown);
