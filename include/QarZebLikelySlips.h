#pragma once

#include "QarZebParsedBody.h"
#include "QarZebWayOut.h"

#include <optional>

// What a text gives although hardly anybody means it, with what to write instead. For whoever has typed it: stored
// texts go on as they are. Nothing when its units don't fit, which the unit check tells.
std::optional<std::vector<QarZebWayOut>> QarZebFindLikelySlips(const QarZebParsedBody& text);
