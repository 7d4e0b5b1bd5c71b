#pragma once

#include "QarISpecObject.h"

#include <vector>

// What stands behind "law": "VARIABLE, RESULT = BODY", or a function as others write it, such as "Load(Travel) = …",
// "Load = f(Travel) = …" and "Travel -> Load = …".
struct LawText {
    std::vector<QarUnicodeString> variables; // none where the text doesn't tell them
    QarUnicodeString result, body;
    bool hasOwnHead = false;

    // Throws Refused for a text without head or body.
    static LawText Read(const QarUnicodeString& text);

    // Whether the body consists of statements, and isn't just a value.
    bool HasStatements() const;
    // The commands that make it, each in quotes. Throws Refused where the text doesn't tell them.
    std::string HowToWrite(const QarISpecObject_var& root) const;
};
