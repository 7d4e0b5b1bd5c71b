#include "QarDuvErrorManager.h"

#include <benchmark/benchmark.h>

namespace
{
// What each node of an evaluation does.
void OpenAndCloseErrorScope(benchmark::State& state)
{
    const QarErrorScope outer(QarErrorScope::HandOn);
    for (auto _ : state) {
        const QarErrorScope scope(QarErrorScope::HandOn);
        benchmark::DoNotOptimize(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"));
    }
}
BENCHMARK(OpenAndCloseErrorScope);
} // namespace
