/*
 * Reports one evaluation of an expression to a debug session. The constructor finds the relation
 * that owns the expression and tells its inputs, its outputs and its text; TellOutputs tells the
 * outputs again, so that their values before and after can be compared. Without a relation only
 * the outer step appears.
 */
#include "QarZebExpressionSteps.h"

#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarZebContext.h"
#include "QarZebDebugInfoExt.h"
#include "QarZebRelationKind.h"

using Debug = QarJuxDebugServices;

QarIZebRelation_var QarZebRelationOf(const QarIZebExpression_var& expression)
{
    const QarISpecObject_var feature = expression;
    return feature ? feature->GetFather() : QarISpecObject_var();
}

namespace
{
void Tell(const char* title, const QarUnicodeString& text)
{
    if (text.GetLengthInChar())
        QarZebDebugInfoExt::Tell(title, Debug::HTMLEscape(text), QarZebExecutionManager::StepLevel2);
}

void TellParameters(const char* title, const QarListValQarBaseUnknown_var& parameters)
{
    QarUnicodeString lines;
    // Entries that are not parameters come out null in this loop and are skipped.
    for (const QarIZebParm_var parameter : parameters)
        if (parameter) lines += parameter->Pathname(NULL_var) + " = " + parameter->Show() + "\n";
    Tell(title, lines);
}

// A formula with what it computes.
QarUnicodeString TextOf(const QarIZebRelation& relation, const QarIZebExpression_var& expression)
{
    const QarUnicodeString body = Debug::GetExpressionText(&relation, expression);
    const QarListValQarBaseUnknown_var& outputs = *relation.OutParameters();
    if (!QarZebIsFormula(&relation) || !outputs.Size()) return body;
    // Lists count from 1, so this takes the last output. An empty list would give index 0, which
    // is why the size is tested first.
    return QarIZebParm_var(outputs[outputs.Size()])->RelativeName(NULL_var) + " = " + body;
}
} // namespace

QarZebExpressionSteps::QarZebExpressionSteps(const QarIZebExpression_var& expression)
    : relation_(QarZebRelationOf(expression)),
      step_([&] { return QarBaseUnknown_var(expression); }, QarZebExecutionManager::StepLevel1)
{
    // Both members are set up by now, so what is told below falls inside step_.
    if (!relation_) return;
    Debug::AddErrorTracesObjects(relation_);
    TellParameters("ExpressionInParm", *relation_->InParameters());
    TellParameters("ExpressionOutParm", *relation_->OutParameters());
    Tell("ExpressionBody", TextOf(*relation_, expression));
}

void QarZebExpressionSteps::TellOutputs() const
{
    if (relation_) TellParameters("ExpressionOutParm", *relation_->OutParameters());
}
