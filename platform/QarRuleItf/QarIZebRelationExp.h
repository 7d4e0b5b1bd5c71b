#pragma once

#include "QarIZebRelation.h"
#include "QarKnowledgeInterfaces.h"

// Relations that hold an expression: formula, rule, check, law, optimisation constraint, action. Separates them from
// design tables.
class QarIZebRelationExp : public virtual QarIZebRelation
{
    QAR_INTERFACE_CLASS(QarIZebRelationExp)

    // New body over the candidate parameters, named by name (true) or as a1, a2, … True when it parsed, which also
    // deactivates the relation: activate it again.
    virtual QarZeb::Boolean Modify(QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                                   const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) = 0;
    // Body with the parameters' names.
    virtual QarUnicodeString Body(const QarZeb::Boolean& force, const QarIParmPublisher_var& publisher) = 0;
    // Installs both. Also deactivates the relation.
    virtual void Update(const QarIZebExpression_var& expression, QarListValQarBaseUnknown_var* parameters,
                        QarZeb::Boolean update) = 0;
    // Null without expression.
    virtual QarIZebSignature_var Signature() = 0;
    virtual QarIZebExpression_var Expression() const = 0;
    // Whether the units fit. Messages tell where they don't; without this call nobody hears of it, and the text is used
    // all the same.
    virtual QarZeb::Boolean CheckMagnitude() = 0;
    virtual HRESULT IntegrateToUpdate(int on) = 0;
    virtual int IsIntegratedToUpdate() = 0;
    virtual void CatchEvaluationError(int on) = 0;
    // 1 unless switched off. A relation that does not answer this interface counts as catching.
    virtual int IsEvaluationErrorCatched() = 0;
};
