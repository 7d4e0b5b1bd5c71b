#pragma once

#include "QarIZebInst.h"
#include "QarIZebMagnitude.h"
#include "QarIZebTerm.h"
#include "QarZebMethodDictionary.h"

// Makes the nodes of the language's forms, and reads texts. The operands are added afterwards, except those of a loop.
class QarZebTermFactory
{
  public:
    static QarZebTermFactory myFactory_;

    QarIZebTerm_var And() const;
    QarIZebTerm_var Or() const;
    QarIZebTerm_var Bloc() const;
    QarIZebTerm_var IfThenDeclarative() const;
    QarIZebTerm_var IfThenElse(const QarZebMethodDictionary::IfThenElseNode& node) const;
    // Over the items of a list, or, with `condition` not 0, as long as the second operand is true.
    QarIZebTerm_var For(const QarIZebTerm_var& variable, const QarIZebTerm_var& second, const QarIZebTerm_var& body,
                        int condition) const;

    // The quantity that the text gives, or null. It gives none as long as there is no parser.
    QarIZebInst_var ParseAndEval(const QarUnicodeString& text, const QarIZebMagnitude_var& magnitude) const;
};
