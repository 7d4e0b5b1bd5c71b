/*
 * Gives the parse context's actions a fallback body that raises a "not yet implemented" error, so
 * that the program links while some of them have no real definition. Each row of the list becomes
 * one weak member function. At link time an ordinary definition of the same signature in another
 * source file takes its place, without a clash over duplicates.
 */
#include "QarZEBExpressionParseContext.h"

#include "QarZebMajordome.h"
#include "QarZebRaiseExc.h"

// What nobody has written yet. It gives way to what is.
#define MISSING(result, action) MISSING_OF(QarZEBExpressionParseContext, result, action)
// The body returns nothing even where the result is a Term, so the raising call must not come
// back: running off the end would be undefined behaviour. The action is pasted behind "Class::",
// so its signature has to match a declaration in that class exactly.
#define MISSING_OF(Class, result, action)                                                                              \
    [[gnu::weak]] result Class::action { QarZebRaiseExc::RaiseNotYetImplemented(); }

using Text = QarUnicodeString;
using Term = QarIZebTerm_var;

// Overloads need a row each, as with the two of MakeExprType: a real definition replaces just the
// one whose parameters it has. Commas between parameters don't split the macro's arguments,
// because the action's own brackets enclose them.
MISSING(Term, MakeExprVariable(const QarZebParseTool&, QarZeb::Boolean))
MISSING(Term, MakeExprReal(double))
MISSING(Term, MakeExprBoolean(int))
MISSING(Term, MakeExprString(const Text&))
MISSING(Term, MakeExprDim(double, const Text&))
MISSING(Term, MakeExprAttribute(const Term&, const Text&))
MISSING(QarIZebType_var, MakeExprType(TypeWord))
MISSING(QarIZebType_var, MakeExprType(const Text&))
MISSING(Term, MakeExprComparator(const Term&, const Text&, const Term&))
MISSING(Term, MakeExprComparison(const Term&, const Term&, QarZeb::Boolean))
MISSING(Term, MakeExprPredicateOperation(const Term&, const Text&, const Term&))
MISSING(Term, MakeExprOperation(const Term&, const Text&, const Term&))
MISSING(Term, MakeExprFunction(const Text&))
MISSING(Term, MakeExprMethod(const Term&, const Text&))
MISSING(Term, MakeExprAffectation(const Term&, const Term&))
MISSING(Term, MakeExprSet(const Term&, const Term&, QarZeb::Boolean))
MISSING(Term, MakeExprIfThenElse(QarZebMethodDictionary::IfThenElseNode, const Term&, const Term&, const Term&))
MISSING(Term, MakeExprIfThenDeclarative(const Term&, const Term&))
MISSING(Term, MakeExprFor(const Term&, const Term&, const Term&, int))
MISSING(Term, MakeBloc(int))
MISSING(Term, AddParamLocal(const Text&, const QarZebParseTool&))
MISSING(Term, AddParamLocal(const Text&, const Term&))
MISSING(void, ClearParamExs())
MISSING(void, AddParamEx(const Text&, QarIZebArg::Mode, const QarIZebType_var&))
MISSING(void, MakeFormula(const Text&))
MISSING(void, MakeRule(const Text&))
MISSING(void, MakeCheck(const Text&))
MISSING(void, MakeConstraint(const Text&))
MISSING(void, MakeEquation(const Text&))
MISSING(void, MakeSignature(const Text&))
MISSING(void, MakeListSignature(const Text&))
MISSING(void, MakeListSignatureMethode(const Text&))
MISSING(void, MakeListSignatureEvent(const Text&))
MISSING(void, MakeFormulaEdit(const Term&))
MISSING(void, MakeRuleEdit(const Term&))
MISSING(void, MakeEquationEdit(const Term&))
MISSING(void, MakeCheckEdit(const Term&))
MISSING(void, LinkFormulaBody(const Term&))
MISSING(void, LinkRuleBody(const Term&))
MISSING(void, LinkCheckBody(const Term&))
MISSING(void, LinkEquationBody(const Term&))
