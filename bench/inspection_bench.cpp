#include "QarDocumentServices.h"
#include "QarISpecObject.h"
#include "QarSolversMediator.h"
#include "StartEngine.h"
#include "SumRelation.h"
#include "TimeOfEach.h"

// What it costs to ask where values come from and what a change would reach: layers of ten parameters, each the sum of
// two of the layer before, so that the ways between them branch and join.
namespace
{
constexpr int width = 10;

struct Layers {
    explicit Layers(std::int64_t count)
    {
        StartEngine();
        std::vector<QarIZebParm_var> before;
        for (std::int64_t i = 0; i < count; ++i) {
            parameters.push_back(MakeLength(*document, "", 1));
            const auto place = static_cast<std::size_t>(i % width);
            if (i >= width)
                MakeSum(*document, "", {before[place], before[(place + 1) % width]}, parameters.back())->Activate();
            if (place == width - 1) before.assign(parameters.end() - width, parameters.end());
        }
    }
    Layers(const Layers&) = delete;
    ~Layers() { QarDocumentServices::Remove(document); }

    QarDocument* document = QarDocumentServices::New("QarPart");
    std::vector<QarIZebParm_var> parameters;
};

void WhatIf(benchmark::State& state)
{
    const Layers layers(state.range(0));
    for (auto _ : state) QarMake<QarSolversMediator>(layers.document, nullptr)->WhatIf(layers.parameters.front());
    ShowTimeOfEach(state);
}
BENCHMARK(WhatIf)->RangeMultiplier(10)->Range(1000, 10000);

void How(benchmark::State& state)
{
    const Layers layers(state.range(0));
    for (auto _ : state) QarMake<QarSolversMediator>(layers.document, nullptr)->How(layers.parameters.back());
    ShowTimeOfEach(state);
}
BENCHMARK(How)->RangeMultiplier(10)->Range(1000, 10000);

// Remembers all values and hears of all changes, from its start to its end.
void WatchDocument(benchmark::State& state)
{
    const Layers layers(state.range(0));
    const QarISpecObject_var root = layers.document->Root();
    for (auto _ : state) QarMake<QarSolversMediator>(layers.document, root)->PrepareWhatIfOnly();
    ShowTimeOfEach(state);
}
BENCHMARK(WatchDocument)->RangeMultiplier(10)->Range(1000, 10000);
} // namespace
