#pragma once

#include "QarIZebParm.h"
#include "QarIZebTerm.h"
#include "QarZebMajordomeParm.h"
#include "QarZebRelationKind.h"

// The text of a relation, read over the parameters that it may name.
struct QarZebParsedBody {
    // The output is what a formula computes. Other texts name theirs; a law may give its own to whoever writes only the
    // value.
    QarZebParsedBody(const QarZebRelationKind& kind, QarZebMajordomeParm& names, const QarIZebParm_var& output,
                     const QarUnicodeString& text);

    const QarZebRelationKind& kind;
    QarUnicodeString text;
    QarIZebTerm_var term;                    // null when it doesn't parse, of which the error manager has heard
    QarListValQarBaseUnknown_var parameters; // that the text uses, and the output at last
    QarZebUnfitParameter unfit;              // why it doesn't parse
    QarUnicodeString told;                   // the text with what the message says about that
    bool isToldWhole = false;                // by the message itself
    bool isToldAsRule = false;               // instead of the formula, which can't do that

  private:
    void TellWholeText(QarZebMajordomeParm& names, const QarIZebParm_var& output, const QarZebParseError& mistake);
    QarUnicodeString WholeTextMessage(const QarUnicodeString& notes) const;
};
