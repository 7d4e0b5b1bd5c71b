#pragma once

#include "QarUnicodeString.h"
#include "QarZebEvalContext.h"

#include <vector>

class QarZebTerm;

// A call that gives a whole number of an angle. It counts in radians, which nobody means: round(A) is 1 for 30.4deg.
struct QarZebRoundedAngle {
    QarUnicodeString written, meant; // the call, and what to write instead

    QarUnicodeString Tell() const;

    // All in a value, which is meant as an angle or as a plain number, and may be an operand. The context may be null.
    static std::vector<QarZebRoundedAngle> FindAll(QarZebTerm& value, bool isAngle, bool isOperand,
                                                   const QarZebEvalContext* context);
    // The text of such a value with what is meant.
    static QarUnicodeString Mend(QarUnicodeString text, QarZebTerm& value, bool isAngle);
};
