#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebRelationExp.h"
#include "QarIZebSignature.h"
#include "QarZebLikelySlips.h"
#include "Refused.h"

#include <optional>

// The text gives a parameter a value that it can't keep.
struct RefusedValue : Refused {
    RefusedValue(const char* why, const QarZebUnfitParameter& target, const QarIZebRelationExp_var& holder = NULL_var)
        : Refused(why), unfit(target), relation(holder)
    {
    }

    QarZebUnfitParameter unfit;
    QarIZebRelationExp_var relation; // that was to get the text; null for a new one
};

// The message tells how to write the text, or how to change a part of it.
struct RefusedText : Refused {
    RefusedText(const char* why, const QarZebParsedBody& text)
        : Refused(why), told(text.told), isToldWhole(text.isToldWhole)
    {
    }

    QarUnicodeString told;
    bool isToldWhole;
};

// Only a rule can do what the text of a formula means.
struct RefusedFormula : Refused {
    RefusedFormula(const char* why, const QarIZebParm_var& output, const QarUnicodeString& instead)
        : Refused(why), computed(output), rule(instead)
    {
    }

    QarIZebParm_var computed;
    QarUnicodeString rule; // that computes it
};

// Reads the text that the user has typed, before anything is made or changed. Tells what it gives although hardly
// anybody means it.

// Without a document: a formula, rule or check over these parameters. What a formula computes is its output. The
// caller's error scope hears why a text can't be read.
QarZebParsedBody ReadText(const QarIZebType_var& kind, const QarUnicodeString& text,
                          const QarListValQarBaseUnknown_var& parameters);
// The same in silence.
QarZebBodyReader ReaderOver(const QarListValQarBaseUnknown_var& parameters, const QarIZebType_var& kind);
// For relations. These throw Refused when the text can't be taken.

// For a new one of that kind, one of the types in QarZebContext. The output is what a formula computes; an action
// has a signature, whose arguments its text may name.
QarZebParsedBody ReadRelation(const QarIZebType_var& kind, const QarUnicodeString& text, const QarISpecObject_var& root,
                              const QarIZebParm_var& output = NULL_var,
                              const QarIZebSignature_var& signature = NULL_var);
// For a new law, which has to compute the result from the variable.
QarZebParsedBody ReadLaw(const QarIZebParm_var& variable, const QarIZebParm_var& result, const QarUnicodeString& text,
                         const QarISpecObject_var& root);
// A new text for a relation that exists.
QarZebParsedBody ReadRelation(const QarIZebRelationExp_var& relation, const QarUnicodeString& text);

// For a new relation without output. The text is the one that is understood once the mistakes are mended as their
// messages tell. Nothing where they can't be.
std::optional<QarZebParsedBody> ReadMended(const QarIZebType_var& kind, const QarUnicodeString& text,
                                           const QarISpecObject_var& root,
                                           const QarIZebSignature_var& signature = NULL_var);

// What a formula gives now; its parameter keeps its value. Null when that fails, of which the caller's error scope has
// heard.
QarIZebParm_var ComputeOnce(QarZebParsedBody formula);
// The same for a text that is only tried. Throws Refused when it can't be read.
QarIZebParm_var ComputeOnce(const QarUnicodeString& text, const QarISpecObject_var& root,
                            const QarIZebParm_var& output);
