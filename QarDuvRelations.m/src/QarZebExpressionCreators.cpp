#include "QarIZebExpression.h"
#include "QarZebRelationFactory.h"

// The factory's operations that make expression objects.

QarIZebExpression_var QarZebRelationFactory::CreateOptConstraint(const QarUnicodeString&, const QarUnicodeString&,
                                                                 const QarUnicodeString&, const QarUnicodeString&)
{
    return NULL_var;
}

QarIZebExpression_var QarZebRelationFactory::CreateConstraint(const QarUnicodeString&, const QarUnicodeString&,
                                                              const QarUnicodeString&, const QarUnicodeString&)
{
    return NULL_var;
}

QarIZebExpression_var QarZebRelationFactory::CreateProgram(const QarUnicodeString&, const QarUnicodeString&,
                                                           const QarUnicodeString&, const QarUnicodeString&)
{
    return NULL_var;
}

QarIZebExpression_var QarZebRelationFactory::CreateFunctionalExpression(const QarUnicodeString&,
                                                                        const QarUnicodeString&,
                                                                        const QarUnicodeString&,
                                                                        const QarUnicodeString&)
{
    return NULL_var;
}

QarIZebExpression_var QarZebRelationFactory::CopyExpression(const QarIZebExpression_var&) { return NULL_var; }
QarIZebExpression_var QarZebRelationFactory::CreateExpression(const QarIZebType_var&, const QarIZebTerm_var&)
{
    return NULL_var;
}
