#pragma once

#include "QarIZebArg.h"
#include "QarIZebEvaluator.h"
#include "QarIZebSignature.h"
#include "QarIZebType.h"
#include "QarZebTrait.h"

#include <initializer_list>
#include <vector>

// The built-in vocabulary of the language. Each family has a file of its own with the bodies of its functions and,
// below, the table that declares them. The order of the tables is the order in which a call tries the signatures of one
// name.

struct QarZebBuiltinArgument {
    const char* name; // may be empty
    QarIZebType_var type;
    QarIZebArg::Mode mode = QarIZebArg::In;
};

// What it costs to call a function, and where it may stand: bits of QarIZebSignature::SetFunctionQuality.
enum QarZebQuality : unsigned short {
    AnyQuality = 0,
    PureQuality = 1, // the same arguments give the same result
    MakesListQuality = 2,
    DialogQuality = 4,
    ObjectQuality = 8
};

// A function with a body of its own.
struct QarZebNativeBuiltin {
    const char* name;
    QarIZebSignature::Mode notation;
    std::vector<QarZebBuiltinArgument> arguments; // the first one of a method is its object
    QarIZebType_var result;
    QarZebEvaluationFunction body;
    QarZebQuality quality = AnyQuality;
    int traits = QarZebTrait::NoFlag;
    QarZebMagnitudeFunction check = nullptr; // null: every unit is right
};
// Calls find these through the package.
void QarZebAddBuiltins(const QarUnicodeString& package, std::initializer_list<QarZebNativeBuiltin> rows);

// The families, in order of registration. The functions on pointers need the types of pointers.
void QarZebAddOperators();
void QarZebAddTextFunctions();
void QarZebAddMessageFunctions();
void QarZebAddObjectFunctions();
void QarZebAddValueAttributes();
void QarZebAddListFunctions();
void QarZebAddSearchFunctions();
void QarZebAddPointerFunctions();
void QarZebAddExtensionFunction();
void QarZebAddMathFunctions();
void QarZebAddConstants();
