#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebSignature.h"
#include "QarIZebType.h"

#include <memory>

class QarZebParseError;

// What a text may name, found by its names: however much the document holds, the others cost nothing.
struct QarZebTextOfRelation {
    QarIZebType_var kind; // of the relation, one of the types in QarZebContext
    QarUnicodeString text;
    QarISpecObject_var root;
    QarIZebParm_var output;         // of a formula
    QarIZebSignature_var signature; // of an action, whose arguments the text may name
    // Of a law that has to be a function of one variable; empty before it has any.
    QarListValQarBaseUnknown_var formalParameters = {};
};

// Appends the parameters that the text names and the list doesn't have, and parameters that refer to the other objects.
// Null, or why the text isn't taken: then what was found until there.
std::unique_ptr<QarZebParseError> QarZebFindNamedObjects(const QarZebTextOfRelation& relation,
                                                         QarListValQarBaseUnknown_var& candidates);

// The type of a parameter that could take what the text computes there as a formula. Null when it can't be read as one.
QarIZebType_var QarZebTypeOfFormula(const QarUnicodeString& text, const QarISpecObject_var& root);
