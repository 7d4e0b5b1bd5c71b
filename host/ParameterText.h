#pragma once

#include "QarIZebParm.h"

#include <string>

// The parameter that NAME=VALUE, NAME:TYPE=VALUE or NAME:TYPE stands for. Throws WrongUse when it doesn't read.
QarIZebParm_var ReadParameterArgument(const std::string& argument);

// The type that a value's own text tells, and the text without the quotes around it.
struct TypedText {
    QarIZebType_var type;
    QarUnicodeString text;

    static TypedText Of(const QarUnicodeString& text);
    // Null when the text doesn't read.
    QarIZebParm_var MakeParameter(const QarUnicodeString& name) const;
};
