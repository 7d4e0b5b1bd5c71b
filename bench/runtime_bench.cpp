#include "QarListVal.h"

#include <benchmark/benchmark.h>

namespace
{
QAR_INTERFACE(QarIBenchCount);
QAR_INTERFACE(QarIBenchOther);

class QarIBenchCount : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBenchCount)
    virtual int Count() = 0;
};

class QarIBenchOther : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBenchOther)
    virtual int Other() = 0;
};

class BenchObject : public virtual QarIBenchCount, public virtual QarIBenchOther
{
    QAR_CLASS(BenchObject, QarBaseUnknown, QarIBenchOther, QarIBenchCount)
  public:
    int Count() override { return 1; }
    int Other() override { return 2; }
};

void QueryOwnInterface(benchmark::State& state)
{
    const QarBaseUnknown_var object = QarMake<BenchObject>();
    for (auto _ : state) {
        const QarIBenchCount_var count = object;
        benchmark::DoNotOptimize(static_cast<QarIBenchCount*>(count));
    }
}
BENCHMARK(QueryOwnInterface);

void CopyHandle(benchmark::State& state)
{
    const QarIBenchCount_var object = QarMake<BenchObject>();
    for (auto _ : state) {
        const QarIBenchCount_var copy = object;
        benchmark::DoNotOptimize(static_cast<QarIBenchCount*>(copy));
    }
}
BENCHMARK(CopyHandle);
} // namespace
