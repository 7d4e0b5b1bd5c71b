/*
 * Turns texts into expression objects, with one method for each kind of expression and one that
 * copies. The four creating methods take the same arguments, so the kind depends on the method
 * alone, and calling the wrong one still compiles.
 */
#pragma once

#include "QarKnowledgeInterfaces.h"

// Makes expression objects, each from its parameter declaration and its body.
class QarIZebExpressionFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebExpressionFactory)

    virtual QarIZebExpression_var CreateOptConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                      const QarUnicodeString& declaration,
                                                      const QarUnicodeString& body) = 0;
    // All four arguments have one type, so the compiler doesn't notice when declaration and body
    // are swapped.
    virtual QarIZebExpression_var CreateConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                   const QarUnicodeString& declaration,
                                                   const QarUnicodeString& body) = 0;
    virtual QarIZebExpression_var CreateProgram(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                const QarUnicodeString& declaration, const QarUnicodeString& body) = 0;
    // To learn whether the body can be used, ask the result's CanBeEvaluated, which parses it when
    // needed.
    virtual QarIZebExpression_var CreateFunctionalExpression(const QarUnicodeString& name,
                                                             const QarUnicodeString& comment,
                                                             const QarUnicodeString& declaration,
                                                             const QarUnicodeString& body) = 0;
    // Takes no name; a copy that needs another one gets it through Rename.
    virtual QarIZebExpression_var CopyExpression(const QarIZebExpression_var& expression) = 0;
};
