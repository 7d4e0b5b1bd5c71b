#include "Evaluation.h"

#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIParmPublisher.h"
#include "QarIZebEvaluator.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebType.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebMajordomeParm.h"
#include "QarZebSignature.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebTermFactory.h"

#include <memory>

namespace
{
// The text as a tree. Null when it didn't parse; the reason is recorded.
QarIZebTerm_var Parse(const CommandLine& line, QarZebMajordomeParm& majordome)
{
    const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
    QarIZebTerm_var term;
    std::unique_ptr<QarZebParseError> error;
    if (line.mode == CommandLine::Rule) {
        error.reset(factory.ParseRule(majordome, line.text, term));
    } else if (line.mode == CommandLine::Check) {
        error.reset(factory.ParseCheck(majordome, line.text, term));
    } else {
        QarIZebType_var type;
        error.reset(factory.FormulaType(majordome, line.text, type, term));
        if (error) return NULL_var;
        error.reset(factory.ParseFormula(majordome, type, line.text, term));
    }
    return error ? QarIZebTerm_var() : term;
}

[[noreturn]] void Fail(const QarUnicodeString& text) { QarError::Throw((new QarError)->Setup(text, 0)); }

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
        if (!error->IsReported()) throw;
    }
}
} // namespace

QarIZebParm_var Evaluate(const CommandLine& line)
{
    QarListValQarBaseUnknown_var parameters;
    for (const QarIZebParm_var& parameter : line.parameters) parameters.Append(parameter);
    QarListValQarBaseUnknown_var* candidates = &parameters;
    QarZebMajordomeParm majordome(candidates, QarZeb::True, NULL_var);
    const QarIZebTerm_var term = Parse(line, majordome);
    if (!term) return NULL_var;
    const std::unique_ptr<QarListValQarBaseUnknown_var> used(majordome.DeduceParms());
    const QarIZebParm_var result = Evaluate(term, *used);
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
    for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList("QarJUXError"))
        if (error->GetSeverity() != QarJUXErrorSeverity::Silent) text += error->GetNLSMessage() + "\n";
    return text;
}
