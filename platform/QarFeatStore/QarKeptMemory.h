#pragma once

#include "QarSpecChange.h"

#include <cstddef>

class QarSpecObject;

// What only the undo history keeps in memory because of this change of the feature, besides the change itself: former
// values and texts, and the feature when it was deleted. In bytes, roughly.
std::size_t QarKeptMemory(const QarSpecObject& feature, const QarSpecChange& change);
