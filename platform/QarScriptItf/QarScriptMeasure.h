#pragma once

#include "any.h"

#include <optional>

// Whether both are parameters of the same quantity, which users see in another unit than scripts.
bool QarScriptHasOtherUnit(const any& parameter, const any& other);

// A number with a unit, such as "12.5mm". Scripts have it in texts only, and calculate with the number in storage
// units.
struct QarScriptMeasure {
    QarUnicodeString text; // that parameters read
    double stored;
    double distance; // of two temperatures

    // Out of a text, also with a unit in the notation of other languages: "5 N/mm2". Other values have none.
    static std::optional<QarScriptMeasure> Read(const any& value);

    // Refuses a number with a unit where scripts calculate, and tells the number to write instead: two of them for a
    // temperature in a sum, which may mean a point or a distance. `shown`: as it stands in the script.
    [[noreturn]] void FailAsNumber(const QarUnicodeString& shown, bool isTerm, int line = 0) const;
};
