#include "Evaluation.h"
#include "QarIZebInst.h"
#include "QarScriptCode.h"
#include "StartEngine.h"
#include "TimeOfEach.h"

#include <string>

// The same counting loop as a script and as a rule, and a text that grows. A round takes the same time however many
// there are.
namespace
{
// Runs the statement so often in a function whose result is `Result`.
void RunLoop(benchmark::State& state, const char* statement)
{
    const QarScriptCode code(QarUnicodeString("Function Result(count)\n"
                                              "  For i = 1 To count\n") +
                             statement + "\n  Next\nEnd Function\n");
    const any count(static_cast<int>(state.range(0)));
    for (auto _ : state) code.Run(*code.Main(), {&count, 1}, {});
    ShowTimeOfEach(state);
}

void CountInScript(benchmark::State& state) { RunLoop(state, "Result = Result + 0.5*i"); }
BENCHMARK(CountInScript)->Arg(10000)->Arg(1000000)->Unit(benchmark::kMillisecond);

void AppendInScript(benchmark::State& state) { RunLoop(state, "Result = Result & \"ab\""); }
BENCHMARK(AppendInScript)->Arg(10000)->Arg(1000000)->Unit(benchmark::kMillisecond);

void CountInRule(benchmark::State& state)
{
    StartEngine();
    const CommandLine rule =
        CommandLine::Read({"--rule", "let s (Real) s = 0 let i = 1 for i while i <= Count { s = s + 0.5*i } Sum = s",
                           "Count=" + std::to_string(state.range(0)), "Sum:Real=0"});
    for (auto _ : state) Evaluate(rule);
    if (rule.parameters.back()->Value()->AsReal() <= 0) state.SkipWithError("the rule has failed");
    ShowTimeOfEach(state);
}
BENCHMARK(CountInRule)->Arg(10000)->Arg(1000000)->Unit(benchmark::kMillisecond);
} // namespace
