#pragma once

#include "QarZebLikelySlips.h"
#include "QarZebMissingUnits.h"

// Numbers of a text that lack their unit, as spreadsheets have them: 5 in Width + 5.

// The changes that give it to those that were heard of. None where the text has them in another way.
std::vector<QarZebTextChange> QarZebWithUnits(const QarZebParsedBody& text, const QarZebMissingUnits& missing);

// Tells the text with all units that it lacks. Empty where it lacks none, or only the user knows them.
QarZebWayOut QarZebFindNumbersWithoutUnit(const QarZebParsedBody& text, const QarZebBodyReader& read);
