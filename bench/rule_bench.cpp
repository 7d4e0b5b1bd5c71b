#include "DocumentCommands.h"
#include "Quietly.h"
#include "TimeOfEach.h"

// A rule of 1,000 and 10,000 statements, each with an input and an output of its own. Changes of the rule and of what
// it uses are undone and made again. The time of a statement stays the same.
namespace
{
void UndoAndRedo(benchmark::State& state, const char* change)
{
    const Quietly quietly;
    DocumentCommands document("");
    QarUnicodeString rule = "rule";
    for (int i = 1; i <= state.range(0); ++i) {
        const QarUnicodeString number = QarNumberText(i);
        document.Run("parameter In" + number + " = 1mm");
        document.Run("parameter Out" + number + ": Length");
        rule += " Out" + number + " = 2*In" + number;
    }
    document.Run(rule);
    document.Run(change);
    for (auto _ : state) {
        document.Run("undo");
        document.Run("redo");
    }
    ShowTimeOfEach(state);
}
BENCHMARK_CAPTURE(UndoAndRedo, Value, "set In1 = 5mm")->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(UndoAndRedo, NoInput, "delete In1")->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(UndoAndRedo, NoOutput, "delete Out1")->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(UndoAndRedo, NoRule, "delete Rule.1")->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
} // namespace
