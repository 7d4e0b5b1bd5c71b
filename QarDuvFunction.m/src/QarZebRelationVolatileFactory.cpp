/*
 * Builds lists and three kinds of expression from their texts, and lets an existing expression
 * copy itself through this factory.
 */
#include "QarZebRelationVolatileFactory.h"

#include "QarZebCheckVol.h"
#include "QarZebExpressionFeat.h"
#include "QarZebList.h"
#include "QarZebRuleVol.h"

QAR_EXTENSION(QarZebRelationVolatileFactory, "QarZebUsrFactory");

QarIList_var QarZebRelationVolatileFactory::CreateList(const QarUnicodeString& name)
{
    return QarMake<QarZebList>(name);
}

QarIZebExpression_var QarZebRelationVolatileFactory::CreateConstraint(const QarUnicodeString& name,
                                                                      const QarUnicodeString& comment,
                                                                      const QarUnicodeString& declaration,
                                                                      const QarUnicodeString& body)
{
    // The constructor wants the comment last, while the factory gets it second. All four are
    // strings, so the compiler wouldn't notice a wrong order.
    return QarMake<QarZebCheckVol>(name, declaration, body, comment);
}

QarIZebExpression_var QarZebRelationVolatileFactory::CreateProgram(const QarUnicodeString& name,
                                                                   const QarUnicodeString& comment,
                                                                   const QarUnicodeString& declaration,
                                                                   const QarUnicodeString& body)
{
    // Reordered in the same way: name, declaration, body, comment.
    return QarMake<QarZebRuleVol>(name, declaration, body, comment);
}

QarIZebExpression_var QarZebRelationVolatileFactory::CreateFunctionalExpression(const QarUnicodeString& name,
                                                                                const QarUnicodeString& comment,
                                                                                const QarUnicodeString& declaration,
                                                                                const QarUnicodeString& body)
{
    return QarMake<QarZebExpressionVol>(name, declaration, body, comment);
}

// Only expressions built on QarZebExpressionFeat can be copied. For others, the cast gives null
// and so does this method, without raising an error.
QarIZebExpression_var QarZebRelationVolatileFactory::CopyExpression(const QarIZebExpression_var& expression)
{
    const auto* own = QarCast<QarZebExpressionFeat>(expression);
    // The expression makes the copy itself and gets this factory to do it with, so the kind of the
    // copy is decided there and not here.
    return own ? own->CopyBy(this) : QarIZebExpression_var();
}
