/*
 * Parses a command's text over its parameters and evaluates it once. The mode picks the relation
 * type that the text is read as; a text without a term ends in advice, if there is any, or in a
 * null result. A formula goes to ComputeOnce, while rules and checks go through the evaluator of
 * the term's signature: it gets the parameters first, then units are checked, then it runs. Errors
 * travel through error scopes, whose records RecordedErrors turns into text.
 */
#include "Evaluation.h"

#include "CallAdvice.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIZebEvaluator.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebType.h"
#include "QarZebContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebSignature.h"
#include "QarZebStopEvaluationError.h"
#include "RelationText.h"

namespace
{
const QarIZebType_var& KindOf(CommandLine::Mode mode)
{
    if (mode == CommandLine::Rule) return QarZebContext::RelationExpPgType;
    return mode == CommandLine::Check ? QarZebContext::RelationExpCtrType : QarZebContext::RelationExpFctType;
}

[[noreturn]] void Fail(const QarUnicodeString& text) { QarError::Throw((new QarError)->Setup(text, 0)); }

// Throws when the magnitudes don't fit, so that Run isn't reached. The message is built from the
// records while this scope still lives.
void CheckUnits(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext& context)
{
    const QarErrorScope scope(QarErrorScope::Forget, &context);
    QarIZebMKSUnit_var unit;
    if (!evaluator->CheckMagnitude(unit, &context)) Fail(RecordedErrors().Strip(3, u'\n'));
}

// What goes wrong is recorded.
void Run(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext& context)
{
    const QarErrorScope scope(QarErrorScope::HandOn, &context);
    try {
        evaluator->Evaluate(&context);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        throw; // there is no whole value
    } catch (const QarError::ThrowSmartPtr& error) {
        // A reported error ends here, and Evaluate goes on to ask the evaluator for its result.
        // One that isn't reported has to leave as an exception, or it would be lost.
        if (!error->IsReported()) throw;
    }
}
} // namespace

QarIZebParm_var Evaluate(const CommandLine& line)
{
    QarListValQarBaseUnknown_var parameters;
    for (const QarIZebParm_var& parameter : line.parameters) parameters.Append(parameter);
    QarZebParsedBody text = ReadText(KindOf(line.mode), line.text, parameters);
    if (!text.term) {
        const QarUnicodeString advice = AdviceOnText(text, parameters).c_str();
        QarJUXError error(advice, advice, QarJUXErrorSeverity::Error);
        if (advice.GetLengthInChar()) QarDuvErrorManager::Instance()->ErrorThrow(&error);
        return NULL_var;
    }
    if (line.mode == CommandLine::Formula) return ComputeOnce(text);
    const QarIZebParm_var result = Evaluate(text.term, text.parameters);
    return line.mode == CommandLine::Rule ? QarIZebParm_var() : result;
}

QarIZebParm_var Evaluate(const QarIZebTerm_var& term, QarListValQarBaseUnknown_var& parameters)
{
    const QarIZebSignature_var signature = term->Signature();
    const QarIZebEvaluator_var evaluator = QarCast<QarZebSignature>(signature)->Evaluator();
    evaluator->SetParameters(&parameters);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    CheckUnits(evaluator, context);
    Run(evaluator, context);
    return evaluator->Result();
}

QarUnicodeString RecordedErrors()
{
    QarUnicodeString text;
    // Silent errors are left out, so an empty text can also mean that only such errors were
    // recorded.
    for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList("QarJUXError"))
        if (error->GetSeverity() != QarJUXErrorSeverity::Silent) text += error->GetNLSMessage() + "\n";
    return text;
}
