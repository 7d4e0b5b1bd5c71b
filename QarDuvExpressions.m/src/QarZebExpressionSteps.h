#pragma once

#include "QarIZebExpression.h"
#include "QarIZebRelation.h"
#include "QarZebOpenStep.h"

// The relation to which the expression belongs, or null.
QarIZebRelation_var QarZebRelationOf(const QarIZebExpression_var& expression);

// An evaluation of an expression, as a debug session is told about it: a step, and further ones inside with the text
// and the parameters of its relation. Made only when the session wants them.
class QarZebExpressionSteps
{
  public:
    static bool AreWanted() { return QarZebOpenStep::IsWanted(QarZebExecutionManager::StepLevel1); }

    explicit QarZebExpressionSteps(const QarIZebExpression_var& expression);
    // At the end, what was computed.
    void TellOutputs() const;

  private:
    const QarIZebRelation_var relation_;
    const QarZebOpenStep step_;
};
