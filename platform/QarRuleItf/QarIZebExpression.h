#pragma once

#include "QarIZebNaming.h"
#include "QarKnowledgeInterfaces.h"

// Holds name, comment, parameter declaration and body of a formula, check, program or optimisation constraint.
class QarIZebExpression : public virtual QarIZebNaming
{
    QAR_INTERFACE_CLASS(QarIZebExpression)

    // Parses the declaration when needed.
    virtual QarIZebSignature_var Signature() = 0;
    virtual QarUnicodeString Body() const = 0;
    // Stores both and parses.
    virtual void SetBody(const QarUnicodeString& declaration, const QarUnicodeString& body) = 0;
    // Body with the formal arguments renamed.
    virtual QarUnicodeString ViewBody(const QarListValQarUnicodeString& names) = 0;
    virtual QarIZebExpression_var Copy() = 0;
    // Takes over a parsed tree.
    virtual void Replace(const QarIZebTerm_var& term) = 0;
    // Takes over texts and tree.
    virtual void Replace(const QarIZebExpression_var& expression) = 0;
    virtual QarZeb::Boolean CanBeEdited() const = 0;
    // Parses the body when needed.
    virtual QarZeb::Boolean CanBeEvaluated() = 0;
    virtual QarZeb::Boolean UsesExternalFunctions() const = 0;
    virtual QarZeb::Boolean IsBroken() = 0;
    virtual QarZeb::Boolean IsTimeConsuming() const = 0;
};
