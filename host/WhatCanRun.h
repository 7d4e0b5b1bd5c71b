#pragma once

#include "QarISpecObject.h"

#include <unordered_set>
#include <vector>

class QarDocument;

// Who has read all these texts knows what a document can do, also one that was made to hide some. Serves until
// something changes.
class WhatCanRun
{
  public:
    explicit WhatCanRun(const QarDocument& document);

    // Relations, actions, reactions, behaviours and methods in whichever container and below whatever they lie, then
    // the scripts, then texts that relations could run and `print` doesn't show.
    QarListValQarISpecObject_var Features() const;
    // The other texts that relations could run, such as comments, as lines that begin with their names. Those features
    // are shown already.
    std::vector<QarUnicodeString> ShowOtherTexts(const QarListValQarISpecObject_var& shown) const;

  private:
    const QarDocument& document_;
    const bool findsTexts_;                             // and runs them
    std::unordered_set<const QarBaseUnknown*> printed_; // by `print`, which lists no feature in an odd place
};

// A line, which begins with the name.
QarUnicodeString ShowWhatRuns(const QarISpecObject_var& feature, const QarISpecObject_var& root);
