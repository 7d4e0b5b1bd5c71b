/*
 * Measures two basic lookups, finding a type by name within a package and reading a real attribute
 * through its key.
 */
#include "QarGlobalFunctions.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarIType.h"
#include "QarMetaClass.h"
#include "QarSpecObject.h"

#include <benchmark/benchmark.h>

namespace
{
void FindTypeInPackage(benchmark::State& state)
{
    const QarITypeDictionary_var dictionary = QarGlobalFunctions::GetTypeDictionary();
    const QarUnicodeString name = "Feature", package = "Standard";
    // Receives the type that is found; it is declared outside the loop so that one variable serves
    // all iterations.
    QarIType_var type;
    for (auto _ : state) benchmark::DoNotOptimize(dictionary->LookupTypeInPackage(name, package, type));
}
BENCHMARK(FindTypeInPackage);

// As many attributes as a relation has.
void ReadAttribute(benchmark::State& state)
{
    const QarISpecObject_var feature = QarMake<QarSpecObject>(QarMetaClass::Declare("BenchFeature", nullptr));
    // The names run from 0 to 11, so the key "11" used below belongs to the attribute added last.
    for (int i = 0; i < 12; ++i) feature->AddAttribute(QarNumberText(i), TCReal);
    const QarISpecAttrAccess_var access = feature;
    // Fetched once before the loop, which leaves the reading of the value as the measured work.
    const QarISpecAttrKey_var key = access->GetKey("11");
    access->SetReal(key, 2.5);
    for (auto _ : state) benchmark::DoNotOptimize(access->GetReal(key));
}
BENCHMARK(ReadAttribute);
} // namespace
