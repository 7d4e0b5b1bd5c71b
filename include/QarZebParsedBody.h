#pragma once

#include "QarIZebParm.h"
#include "QarIZebTerm.h"
#include "QarZebMajordomeParm.h"
#include "QarZebTermFactory.h"

// How a kind of expression is read and which relation holds it.
struct QarZebRelationKind {
    using Parser = QarZebParseError* (QarZebTermFactory::*)(QarZebMajordomeParm& names, const QarUnicodeString& body,
                                                            QarIZebTerm_var& term) const;

    const QarIZebType_var &expression, &relation;
    Parser parse; // null for a formula, whose value has to fit

    // For a type of expressions in QarZebContext; null for another one.
    static const QarZebRelationKind* Find(const QarIZebType_var& expression);
    // For a type of relations there that hold an expression.
    static const QarZebRelationKind& Of(const QarIZebType_var& relation);
};

// The text of a relation, read over the parameters that it may name.
struct QarZebParsedBody {
    // The output is what a formula computes; other texts name theirs.
    QarZebParsedBody(const QarZebRelationKind& kind, QarZebMajordomeParm& names, const QarIZebParm_var& output,
                     const QarUnicodeString& text);

    const QarZebRelationKind& kind;
    QarUnicodeString text;
    QarIZebTerm_var term;                    // null when it doesn't parse, of which the error manager has heard
    QarListValQarBaseUnknown_var parameters; // that the text uses, and the output at last
    QarZebUnfitParameter unfit;              // why it doesn't parse
};
