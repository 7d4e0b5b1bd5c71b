#pragma once

#include "QarZebParsedBody.h"
#include "QarZebWayOut.h"

#include <functional>
#include <optional>

// What a text gives although hardly anybody means it, with what to write instead. For whoever has typed it: stored
// texts go on as they are. Nothing when its units don't fit, which the unit check tells.
std::optional<std::vector<QarZebWayOut>> QarZebFindLikelySlips(const QarZebParsedBody& text);

using QarZebBodyReader = std::function<QarZebParsedBody(const QarUnicodeString& text)>;
// For a text whose units don't fit since it has one with the name of a parameter: L - 2t means 2*t, not tonnes. Empty
// when that isn't why.
QarZebWayOut QarZebFindMeantProduct(const QarUnicodeString& text, const QarZebBodyReader& read);
// The same since it takes a quantity for a number, or the other way round: ceil(W) means millimetres, and T - 20 a
// difference from 20degC.
QarZebWayOut QarZebFindMeantQuantity(const QarZebParsedBody& text);
