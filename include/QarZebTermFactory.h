#pragma once

#include "QarIZebInst.h"
#include "QarIZebMagnitude.h"
#include "QarIZebSignature.h"
#include "QarIZebTerm.h"
#include "QarZebMethodDictionary.h"

class QarZebMajordomeParm;
class QarZEBExpressionParseContext;
struct QarZebParseError;

// Makes trees from texts, and the nodes that a parser needs.
//
// The functions that parse a text return null, or the first error, which the caller deletes; then there is no term. One
// text is read at a time.
class QarZebTermFactory : public QarZebContext
{
  public:
    static QarZebTermFactory myFactory_;

    // Lazy: calls that can't run are accepted, too. The started engine doesn't.
    QarZeb::Boolean GetLazzyMode() const { return lazy_; }
    void SetLazzyMode(const QarZeb::Boolean& lazy) { lazy_ = lazy; }

    // The body of something in a document: the majordome knows its names and keeps what was found out.

    QarZebParseError* ParseFormula(QarZebMajordomeParm& majordome, const QarIZebType_var& expected,
                                   const QarUnicodeString& body, QarIZebTerm_var& term) const;
    QarZebParseError* ParseCheck(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                 QarIZebTerm_var& term) const;
    QarZebParseError* ParseOptConstraint(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                         QarIZebTerm_var& term) const;
    QarZebParseError* ParseRule(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                QarIZebTerm_var& term) const;
    QarZebParseError* ParseSetOfEquations(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                          QarZEBExpressionParseContext* context, QarIZebTerm_var& term) const;

    // A text that declares its parameters, such as "(x : #In #Real) : #Real".

    QarZebParseError* ParseFormula(const QarUnicodeString& name, const QarUnicodeString& comment,
                                   const QarUnicodeString& parameters, const QarUnicodeString& body,
                                   QarIZebTerm_var& term) const;
    QarZebParseError* ParseCheck(const QarUnicodeString& name, const QarUnicodeString& comment,
                                 const QarUnicodeString& parameters, const QarUnicodeString& body,
                                 QarIZebTerm_var& term) const;
    QarZebParseError* ParseOptConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                         const QarUnicodeString& parameters, const QarUnicodeString& body,
                                         QarIZebTerm_var& term) const;
    QarZebParseError* ParseRule(const QarUnicodeString& name, const QarUnicodeString& comment,
                                const QarUnicodeString& parameters, const QarUnicodeString& body,
                                QarIZebTerm_var& term) const;
    QarZebParseError* ParseSetOfEquations(const QarUnicodeString& name, const QarUnicodeString& comment,
                                          const QarUnicodeString& parameters, const QarUnicodeString& body,
                                          QarZEBExpressionParseContext* context, QarIZebTerm_var& term) const;

    QarZebParseError* ParseSignature(const QarUnicodeString& name, const QarUnicodeString& declaration,
                                     QarIZebSignature_var& signature) const;
    // Appends the signatures to the list.
    QarZebParseError* ParseDictionary(const QarUnicodeString& text, QarListValQarBaseUnknown_var*& signatures) const;
    // The type of a formula's value: a magnitude when it is a quantity.
    QarZebParseError* FormulaType(QarZebMajordomeParm& majordome, const QarUnicodeString& body, QarIZebType_var& type,
                                  QarIZebTerm_var& term) const;
    // The quantity that a text found in data gives, or null. It may only compute: no calls of anything but mathematical
    // functions. A plain number is in the magnitude's unit.
    QarIZebInst_var ParseAndEval(const QarUnicodeString& text, const QarIZebMagnitude_var& magnitude) const;
    // The declaration of the signature's parameters, as ParseFormula reads it.
    QarUnicodeString ComputeInternalSignature(const QarIZebSignature_var& signature) const;

    // Nodes. The operands are added afterwards, except those of a loop.

    QarIZebTerm_var And() const;
    QarIZebTerm_var Or() const;
    QarIZebTerm_var Bloc() const;
    QarIZebTerm_var IfThenDeclarative() const;
    QarIZebTerm_var IfThenElse(const QarZebMethodDictionary::IfThenElseNode& node) const;
    // Over the items of a list, or, with `condition` not 0, as long as the second operand is true.
    QarIZebTerm_var For(const QarIZebTerm_var& variable, const QarIZebTerm_var& second, const QarIZebTerm_var& body,
                        int condition) const;
    QarIZebTerm_var Action(const QarIZebSignature_var& signature) const;
    QarIZebTerm_var Predicate(const QarIZebSignature_var& signature) const;

    QarIZebTerm_var CstBoolean(const QarZeb::Boolean& value) const;
    QarIZebTerm_var CstInteger(int value) const;
    QarIZebTerm_var CstReal(double value) const;
    QarIZebTerm_var CstString(const QarUnicodeString& value) const;
    // In storage units.
    QarIZebTerm_var CstDim(double value, const QarIZebType_var& magnitude) const;

    // Whole definitions; calling the signature evaluates them. Null without signature.

    QarIZebTerm_var FunctionalExpression(const QarIZebSignature_var& signature, const QarIZebTerm_var& body) const;
    QarIZebTerm_var Program(const QarIZebSignature_var& signature, const QarIZebTerm_var& body) const;
    QarIZebTerm_var SetOfEquations(const QarIZebSignature_var& signature, const QarIZebTerm_var& body) const;
    // Whether it can be the body of a constraint: it compares, joins comparisons or tells what follows from one.
    static bool CanBeChecked(const QarIZebTerm_var& body);
    // Raises the invalid-type error for any other body.
    QarIZebTerm_var Constraint(const QarIZebSignature_var& signature, const QarIZebTerm_var& body) const;

  private:
    QarZeb::Boolean lazy_ = QarZeb::True;
};
