#pragma once

#include "QarIZebRelation.h"
#include "QarZebTermFactory.h"

// What differs between the kinds of relations that hold an expression, except for their behaviour.
struct QarZebRelationKind {
    using Parser = QarZebParseError* (QarZebTermFactory::*)(QarZebMajordomeParm& names, const QarUnicodeString& body,
                                                            QarIZebTerm_var& term) const;

    const QarIZebType_var &expression, &relation;
    Parser parser;        // null for a formula, whose value has to fit
    const char* creation; // call with which a script makes one; null: it can't
    const char* failure;  // key of the message that its evaluation failed; null: that of all others

    // For a type of relations in QarZebContext. Null for another one, also for one derived from these.
    static const QarZebRelationKind* Find(const QarIZebType_var& relation);
    // The same for a type that has a kind for certain.
    static const QarZebRelationKind& Of(const QarIZebType_var& relation);
    // For a type of expressions: what holds one if nothing else is said. Null when nothing does.
    static const QarZebRelationKind* FindHolder(const QarIZebType_var& expression);

    bool IsFormula() const { return !parser; }
    // Whether the text itself writes what it computes.
    bool IsProgram() const { return expression == QarZebContext::ProgramType; }

    // Gives null, or the first error for the caller to delete. The result is what a formula computes.
    QarZebParseError* Parse(QarZebMajordomeParm& names, const QarIZebType_var& result, const QarUnicodeString& body,
                            QarIZebTerm_var& term) const;
    // Whether a text parses over these parameters. The error manager hears why not, and where its units don't fit.
    bool Test(const QarListValQarBaseUnknown_var* parameters, const QarIZebType_var& result,
              const QarUnicodeString& body, const QarIParmPublisher_var& root, const QarZeb::Boolean& naming) const;
};

bool QarZebIsFormula(const QarIZebRelation_var& relation);
// By its type. Another library holds these.
bool QarZebIsSetOfEquations(const QarIZebType_var& relation);
