#pragma once

#include "QarIZebMKSUnit.h"
#include "QarUnicodeString.h"
#include "QarZebEvalContext.h"

#include <vector>

class QarZebTerm;

// A call that takes a quantity for a plain number, and gives one of the same kind: the whole number of a length, or
// what a law makes of it. Nobody means its metres or radians: round(A) is 1 for 30.4deg. Only angles fit there at all.
struct QarZebRoundedQuantity {
    QarUnicodeString written, meant; // the call, and what to write instead

    // Why an angle that fits isn't meant.
    QarUnicodeString Tell() const;

    // All in a value that is meant to have the unit; null where nobody knows. The context may be null.
    static std::vector<QarZebRoundedQuantity> FindAll(QarZebTerm& value, const QarIZebMKSUnit_var& meant,
                                                      const QarZebEvalContext* context);
    // The text of such a value with what is meant.
    static QarUnicodeString Mend(QarUnicodeString text, QarZebTerm& value, const QarIZebMKSUnit_var& meant);
    // What to write instead of the call that the context is at, as the end of its message. Empty for other calls.
    static QarUnicodeString InsteadOfCall(const QarZebEvalContext* context);
};
