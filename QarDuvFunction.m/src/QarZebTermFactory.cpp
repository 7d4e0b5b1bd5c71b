/*
 * Builds the terms for the operators and statements of the language. Each is made from a method of
 * the method dictionary and a type, which go to the expression factory together. The terms come
 * back without operands from here, except that For adds its three.
 */
#include "QarZebTermFactory.h"

#include "QarZebExprFactory.h"

QarZebTermFactory QarZebTermFactory::myFactory_;

namespace
{
// Both singletons are fetched on each call and not stored, so myFactory_ can be constructed before
// they exist.
const QarZebExprFactory& Factory() { return *QarZebExprFactory::ExprFactory; }
QarZebMethodDictionary& Methods() { return *QarZebMethodDictionary::GetMethodDictionary(); }
} // namespace

QarIZebTerm_var QarZebTermFactory::And() const
{
    return Factory().CreateFctExpr(Methods().GetMethodAnd(), QarZebContext::PredicateType, 0);
}

QarIZebTerm_var QarZebTermFactory::Or() const
{
    return Factory().CreateFctExpr(Methods().GetMethodOr(), QarZebContext::PredicateType, 0);
}

QarIZebTerm_var QarZebTermFactory::Bloc() const
{
    return Factory().CreateClause(Methods().GetMethodBlock(), QarZebContext::ClauseType);
}

QarIZebTerm_var QarZebTermFactory::IfThenDeclarative() const
{
    return Factory().CreateComposedInstr(Methods().GetMethodIfThenDeclarative(), QarZebContext::IfThenDType);
}

QarIZebTerm_var QarZebTermFactory::IfThenElse(const QarZebMethodDictionary::IfThenElseNode& node) const
{
    return Factory().CreateComposedInstr(Methods().GetMethodIfThenElse(node), QarZebContext::ComposedInstrType);
}

// A nonzero condition makes `second` the condition of a while loop; zero makes it the list. The
// operands must be added in this order, since _for_ and _forwhile_ read them as 0, 1 and 2.
QarIZebTerm_var QarZebTermFactory::For(const QarIZebTerm_var& variable, const QarIZebTerm_var& second,
                                       const QarIZebTerm_var& body, int condition) const
{
    const QarIZebTerm_var loop = IfThenElse(condition ? QarZebMethodDictionary::ForWhile : QarZebMethodDictionary::For);
    for (const QarIZebTerm_var& operand : {variable, second, body}) loop->AddSubExpr(operand);
    return loop;
}

QarIZebInst_var QarZebTermFactory::ParseAndEval(const QarUnicodeString&, const QarIZebMagnitude_var&) const
{
    return NULL_var;
}
