/*
 * Times five small operations on types and units, without a document. Names and units that they
 * need are made before the loop, so that the call alone is timed, and DoNotOptimize keeps its
 * result from being dropped as unused.
 */
#include "QarIZebMKSUnit.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebVolatileType.h"

#include <benchmark/benchmark.h>

namespace
{
void FindType(benchmark::State& state)
{
    const QarUnicodeString name = "Length";
    for (auto _ : state) benchmark::DoNotOptimize(QarParmDictionary::FindType(name));
}
BENCHMARK(FindType);

void FindUnit(benchmark::State& state)
{
    const QarUnicodeString symbol = "mm";
    for (auto _ : state) benchmark::DoNotOptimize(QarTypeRegistry::Get().FindUnit(symbol));
}
BENCHMARK(FindUnit);

void MatchArgument(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(
            QarZebVolatileType::FulfillArgumentType(QarParmDictionary::LengthType, QarParmDictionary::StringType));
}
BENCHMARK(MatchArgument);

void MultiplyUnits(benchmark::State& state)
{
    const QarIZebMKSUnit_var length = QarParmDictionary::LengthType->MKS();
    QarIZebMKSUnit_var area;
    // The product goes to area, which is used again in each iteration; what DoNotOptimize gets is
    // the return value.
    for (auto _ : state) benchmark::DoNotOptimize(length->Multiply(length, area));
}
BENCHMARK(MultiplyUnits);

void CompareUnits(benchmark::State& state)
{
    const QarIZebMKSUnit_var length = QarParmDictionary::LengthType->MKS();
    const QarIZebMKSUnit_var angle = QarParmDictionary::AngleType->MKS();
    for (auto _ : state) benchmark::DoNotOptimize(length->IsEqual(angle));
}
BENCHMARK(CompareUnits);
} // namespace
