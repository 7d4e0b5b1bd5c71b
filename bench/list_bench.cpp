#include "Evaluation.h"
#include "QarZebEngine.h"
#include "TimeOfEach.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <string>
#include <vector>

// A rule that fills a list with 1,000 or 10,000 numbers and works on it. The time of each number stays the same, nearly
// so when they are sorted.
namespace
{
constexpr const char* fill = "let L (List) let i = 1 for i while i <= Count { L.Append(1.5*i) } ";

constexpr const char* uses[] = {"Sum = L.Sum()", "i = 1 for i while i <= Count { Sum = Sum + L[i] }",
                                "L.RemoveDuplicates() Sum = L.Sum()",
                                "L = L.Sort(\">\", \"Real\", \"\", \"\") Sum = L.Sum()"};

void WorkOnList(benchmark::State& state)
{
    static const bool started = (QarZebEngine::Init(NULL_var), true);
    benchmark::DoNotOptimize(started);
    const char* use = uses[state.range(1)];
    state.SetLabel(use);
    const CommandLine rule =
        CommandLine::Read({"--rule", std::string(fill) + use, "Count=" + std::to_string(state.range(0)), "Sum:Real=0"});
    for (auto _ : state) Evaluate(rule);
    ShowTimeOfEach(state);
}
BENCHMARK(WorkOnList)->ArgsProduct({{1000, 10000}, {0, 1, 2, 3}})->Unit(benchmark::kMicrosecond);

void SortVector(benchmark::State& state)
{
    for (auto _ : state) {
        std::vector<double> numbers;
        for (int i = 1; i <= state.range(0); ++i) numbers.push_back(1.5 * i);
        std::ranges::sort(numbers, std::greater());
        benchmark::DoNotOptimize(std::accumulate(numbers.begin(), numbers.end(), 0.0));
    }
    ShowTimeOfEach(state);
}
BENCHMARK(SortVector)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);
} // namespace
