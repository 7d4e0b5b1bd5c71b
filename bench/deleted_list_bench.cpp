#include "DocumentCommands.h"
#include "Quietly.h"
#include "TimeOfEach.h"

// Formulas read a list of 1,000 values, which is deleted, and comes back. The time of a formula stays the same: all
// share one copy of the values.
static void DeleteReadList(benchmark::State& state)
{
    const Quietly quietly;
    DocumentCommands document("");
    QarUnicodeString values = "1mm";
    for (int i = 2; i <= 1000; ++i) values += ", " + QarNumberText(i) + "mm";
    document.Run("parameter L: List");
    document.Run("set L = List(" + values + ")");
    for (int i = 1; i <= state.range(0); ++i) {
        document.Run("parameter Sum" + QarNumberText(i) + ": Length");
        document.Run("formula Sum" + QarNumberText(i) + " = L.Sum()");
    }
    for (auto _ : state) {
        document.Run("delete L");
        document.Run("undo");
    }
    ShowTimeOfEach(state);
}
BENCHMARK(DeleteReadList)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
