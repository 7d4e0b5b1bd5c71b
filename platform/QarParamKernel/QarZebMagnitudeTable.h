#pragma once

#include "QarZebMKSUnit.h"

#include <initializer_list>

// A way of writing a quantity. The storage value is (written + offset) * factor.
struct QarZebUnitRow {
    const char* symbol;
    double factor;
    double offset = 0;
};

struct QarZebMagnitudeRow {
    const char* name;
    const char* secondName; // by which the parser asks; null for the last ones
    QarZebMKSUnit::Exponents exponents;
    const char* unit;                           // in which values are shown and typed
    std::initializer_list<QarZebUnitRow> units; // the storage unit first
};

// All magnitudes. The order decides which one a quantity gets when several fit.
extern const std::initializer_list<QarZebMagnitudeRow> QarZebMagnitudeTable;
