#pragma once

#include "QarUnicodeString.h"

#include <optional>
#include <vector>

// A program or function as other languages write it, with its name and arguments in front: "def Widen(by: float): …",
// "Sub Widen(by As Double)", "void Widen(Length by) { … }" and "Widen = (by) => …".
struct ForeignHead {
    struct Argument {
        QarUnicodeString name, type; // the type as it is called here; empty for none
    };

    QarUnicodeString name;
    std::vector<Argument> arguments;
    bool hasBracket = false; // around the arguments, if any
    QarUnicodeString body;   // without the signs that enclose it

    // Nothing for a text that has no name or no body.
    static std::optional<ForeignHead> Read(const QarUnicodeString& text);
    // "by: Length", "by As Length", "Length by" or "by"
    static Argument ReadArgument(std::u16string_view text);
};
