/*
 * Runs scripts of document commands at two sizes and reports the time of each kind of command
 * apart. WorkOnMany picks an entry of works, expands its commands one after another with Expand,
 * and runs them in a new document per iteration. Later commands rely on what earlier ones made, so
 * their order within an entry matters.
 */
#include "DocumentCommands.h"
#include "Quietly.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <string>
#include <vector>

// Documents with 1,000 and 10,000 objects of one kind, or texts with as many parts. The counters are the milliseconds
// that each kind of command takes; ten times as many objects take about ten times as long.
namespace
{
// A command with "#" is carried out with each number in its place. What stands in brackets is repeated within one
// command.
struct Work {
    const char* name;
    // The first word of a command names its counter, so commands that share it, such as several
    // that start with "parameter", are added up in one.
    std::vector<std::string> commands;
};

const Work works[] = {
    {"actions that write one parameter", {"parameter P = 1mm", "action A#() = P = P + 1mm", "set P = 2mm"}},
    {"reactions to one parameter", {"parameter P = 1mm", "parameter R# = 1mm", "reaction P = R# = 2*P", "set P = 2mm"}},
    {"constraints", {"parameter P = 1mm", "constraint P < #m", "set P = 2mm"}},
    {"rule that fills a list",
     {"parameter P# = #mm", "parameter L: List", "rule L = List([P#, ]1mm)", "delete P1", "undo"}},
    {"list of numbers", {"parameter L: List", "set L = List([#, ]0)"}},
    {"list that grows under a reader",
     {"parameter L: List", "parameter P = 0", "parameter S = 0", "rule L.Append(P + 0)", "formula S = L.Size()",
      "set P = #"}},
    {"rule of many steps that read a list",
     {"parameter P# = #mm", "parameter L: List", "set L = List([P#, ]1mm)", "parameter Q# = 1mm",
      "rule [Q# = 1mm*L.Size() ]"}},
    {"rule of many steps", {"parameter P# = #mm", "rule [if P1 > #mm { P# = 2*P1 } ]", "set P1 = 2mm"}},
};

std::string Replace(std::string text, int number)
{
    // The search goes on from the number just written, which holds no sign itself, so the loop
    // ends. With 12, "P# = #mm" becomes "P12 = 12mm".
    for (std::size_t sign = 0; (sign = text.find('#', sign)) != text.npos;)
        text.replace(sign, 1, std::to_string(number));
    return text;
}

std::vector<std::string> Expand(const std::string& command, int count)
{
    // With a count of 3, "set L = List([#, ]0)" becomes the single command "set L = List(1, 2, 3,
    // 0)"; the last item stands outside the brackets because each repeated part ends with a comma.
    // One pair is expanded, the closing bracket must follow the opening one, and a "#" outside
    // them stays as it is.
    const std::size_t open = command.find('['), close = command.find(']');
    if (open != command.npos) {
        std::string whole = command.substr(0, open);
        const std::string part = command.substr(open + 1, close - open - 1);
        for (int i = 1; i <= count; ++i) whole += Replace(part, i);
        return {whole + command.substr(close + 1)};
    }
    if (command.find('#') == command.npos) return {command};
    std::vector<std::string> all;
    // Here "set P = #" becomes the separate commands "set P = 1", "set P = 2" and so on.
    for (int i = 1; i <= count; ++i) all.push_back(Replace(command, i));
    return all;
}

void WorkOnMany(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;

    const Quietly quietly;
    const Work& work = works[state.range(1)];
    state.SetLabel(work.name);
    for (auto _ : state) {
        DocumentCommands document("");
        for (const std::string& command : work.commands) {
            const std::vector<std::string> all = Expand(command, static_cast<int>(state.range(0)));
            // The texts are expanded before the clock starts, so mainly the document's own work is
            // counted.
            const auto start = Clock::now();
            for (const std::string& each : all) document.Run(QarUnicodeString(std::string_view(each)));
            const std::chrono::duration<double, std::milli> time = Clock::now() - start;
            benchmark::Counter& sum = state.counters[command.substr(0, command.find(' '))];
            // A new counter starts at 0. The assignment replaces the whole counter, so the flag
            // has to be given again each time; it makes the library divide the sum by the number
            // of iterations.
            sum = benchmark::Counter(sum + time.count(), benchmark::Counter::kAvgIterations);
        }
    }
}
// The second argument is an index into works. The dense range includes its upper end, hence the -
// 1, and a new entry is picked up without a change here.
BENCHMARK(WorkOnMany)
    ->ArgsProduct({{1000, 10000}, benchmark::CreateDenseRange(0, std::size(works) - 1, 1)})
    ->Unit(benchmark::kMillisecond);
} // namespace
