/*
 * Measures two small costs of error handling that evaluations pay very often: opening and closing
 * a nested error scope, and raising the same error again.
 */
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarZebEvalContextSimple.h"

#include <benchmark/benchmark.h>

namespace
{
// What each node of an evaluation does.
void OpenAndCloseErrorScope(benchmark::State& state)
{
    // Stays open during the whole loop, so the measured scope is nested in another one, as in an
    // evaluation.
    const QarErrorScope outer(QarErrorScope::HandOn);
    for (auto _ : state) {
        const QarErrorScope scope(QarErrorScope::HandOn);
        benchmark::DoNotOptimize(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"));
    }
}
BENCHMARK(OpenAndCloseErrorScope);

// What each turn of a loop does that fails.
void RaiseTheSameErrorAgain(benchmark::State& state)
{
    // One scope encloses all iterations, so each error after the first meets a scope in which the
    // same one was raised before.
    const QarErrorScope outer(QarErrorScope::Forget);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    for (auto _ : state)
        QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "DividedBy0",
                                              {}, &context);
}
BENCHMARK(RaiseTheSameErrorAgain);
} // namespace
