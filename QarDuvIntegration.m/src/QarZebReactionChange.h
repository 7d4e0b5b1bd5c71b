#pragma once

#include "QarIJuxReaction.h"

// Called when a text or a host has given the reaction another part, such as a source or an action. A text may change
// several one after the other, so the reaction goes on as it was until that text has ended.
void QarZebFollowReactionChange(const QarIJuxReaction_var& reaction);
