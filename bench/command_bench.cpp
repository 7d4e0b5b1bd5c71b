#include "DocumentCommands.h"
#include "QarZebEngine.h"
#include "TimeOfEach.h"

#include <iostream>
#include <string>

// What a user's commands cost in a document of 1,000 to 100,000 parameters and formulas. The time of a command stays
// the same.
namespace
{
void RunCommands(benchmark::State& state)
{
    static const bool started = (QarZebEngine::Init(NULL_var), true);
    benchmark::DoNotOptimize(started);
    std::streambuf* screen = std::cout.rdbuf(nullptr);
    const int count = static_cast<int>(state.range(0));
    int commands = 0;
    for (auto _ : state) {
        DocumentCommands document("");
        const auto forEach = [&](std::initializer_list<const char*> texts) {
            for (int i = 0; i < count; ++i)
                for (const char* text : texts) {
                    QarUnicodeString command = text;
                    command.ReplaceAll("#", QarUnicodeString::BuildFromNum(i, "%d"));
                    document.Run(command);
                    ++commands;
                }
        };
        forEach({"parameter P# = #mm"});
        forEach({"set P# = 1m", "changes", "rename P# = Q#", "print Q#"});
        forEach({"undo"});
        forEach({"redo"});
        forEach({"delete Q#"});
        forEach({"parameter P# = #mm", "parameter R#: Length", "formula R# = 2*P# + 1mm", "set P# = 1m"});
    }
    std::cout.rdbuf(screen);
    ShowTimeOfEach(state, commands);
}
BENCHMARK(RunCommands)->RangeMultiplier(10)->Range(1000, 100000);
} // namespace
