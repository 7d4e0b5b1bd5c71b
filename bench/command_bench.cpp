/*
 * Feeds text commands to a DocumentCommands object and measures how their cost develops while the
 * document grows in steps of ten. RunForEach turns a few command templates into numbered commands,
 * and the benchmarks use it both for the work they time and to prepare a document beforehand. Some
 * benchmarks time a whole session or many small commands, others a single change or one opening of
 * a saved file. SharedInput describes a case in which many readers or writers meet at one value,
 * and three benchmarks run over the same five cases: making the readers, changing the value, and
 * opening the file.
 */
#include "DocumentCommands.h"
#include "Quietly.h"
#include "TimeOfEach.h"

#include <cstdio>
#include <string>

// What a user's commands cost in a document of 1,000 to 100,000 parameters and formulas. The time of a command stays
// the same.
namespace
{
// Carries out the commands once for each, with its number instead of `#` and that of the one before instead of `@`.
int RunForEach(DocumentCommands& document, int count, std::initializer_list<const char*> commands)
{
    // Numbers start at 1, so `@` gives 0 in the first turn: "formula P# = P@ + 1mm" becomes
    // "formula P1 = P0 + 1mm". All templates run for one number before the next number begins, so
    // a later template can use what an earlier one has just made.
    for (int i = 1; i <= count; ++i)
        for (const char* text : commands) {
            // A fresh copy for each number, because ReplaceAll changes the string in place and the
            // template is needed again in the next turn.
            QarUnicodeString command = text;
            command.ReplaceAll("#", QarNumberText(i));
            command.ReplaceAll("@", QarNumberText(i - 1));
            document.Run(command);
        }
    // The number of commands carried out, not of numbers: 1,000 numbers with four templates give
    // 4,000.
    return count * static_cast<int>(commands.size());
}

// Each formula reads what the one before computes.
void MakeChain(DocumentCommands& document, int count)
{
    // Must come first, since the formula for P1 reads P0, which RunForEach doesn't create.
    document.Run("parameter P0 = 1mm");
    RunForEach(document, count, {"parameter P#: Length", "formula P# = P@ + 1mm"});
}

void RunCommands(benchmark::State& state)
{
    const Quietly quietly;
    const int count = static_cast<int>(state.range(0));
    int commands = 0;
    for (auto _ : state) {
        // A new document for each iteration, so that the names P# and R# are free again. It is
        // destroyed at the end of the loop body with the timer running.
        DocumentCommands document("");
        const auto forEach = [&](std::initializer_list<const char*> texts) {
            // Adds up over all iterations. One pass runs twelve templates, so a count of 1,000
            // adds 12,000.
            commands += RunForEach(document, count, texts);
        };
        forEach({"parameter P# = #mm"});
        // Each number goes through all four commands before the next one starts; "print Q5"
        // therefore finds the name that "rename P5 = Q5" gave just before.
        forEach({"set P# = 1m", "changes", "rename P# = Q#", "print Q#"});
        // There are as many redos as undos. The deletion after them asks for the names Q#, so it
        // relies on the renames being in force again.
        forEach({"undo"});
        forEach({"redo"});
        forEach({"delete Q#"});
        // Reuses the names P#, which the renames and deletions have left free. Each R# reads just
        // its own P#, so the last command changes the input of one formula and not of a chain.
        forEach({"parameter P# = #mm", "parameter R#: Length", "formula R# = 2*P# + 1mm", "set P# = 1m"});
    }
    // Passes the number of commands, because one iteration here is many commands.
    ShowTimeOfEach(state, commands);
}
// Runs with 1,000, 10,000 and 100,000.
BENCHMARK(RunCommands)->RangeMultiplier(10)->Range(1000, 100000);

void MakeFormulasByCommand(benchmark::State& state)
{
    const Quietly quietly;
    const int count = static_cast<int>(state.range(0));
    for (auto _ : state) {
        // The parameters are made while the timer is paused, so that the measured stretch holds
        // the formula commands alone.
        state.PauseTiming();
        {
            // The inner block ends the document's life while the timer is paused again; without
            // it, closing the document would count as making formulas.
            DocumentCommands document("");
            document.Run("parameter P0 = 1mm");
            RunForEach(document, count, {"parameter P#: Length"});
            state.ResumeTiming();
            RunForEach(document, count, {"formula P# = P@ + 1mm"});
            state.PauseTiming();
        }
        // The timer has to run when the iteration ends, since the next one begins by pausing it.
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK(MakeFormulasByCommand)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);

// All formulas follow the new value, which the user can take back.
void SetRootOfChain(benchmark::State& state)
{
    const Quietly quietly;
    DocumentCommands document("");
    MakeChain(document, static_cast<int>(state.range(0)));
    int value = 0;
    // The value rises with each iteration, so no command sets P0 to what it already is, and the
    // whole chain has a change to follow.
    for (auto _ : state) document.Run("set P0 = " + QarNumberText(++value));
    ShowTimeOfEach(state);
}
BENCHMARK(SetRootOfChain)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMicrosecond);

void OpenAndClose(benchmark::State& state)
{
    const Quietly quietly;
    // The count is part of the name, so the sizes don't overwrite each other's file.
    const std::string file = "/tmp/" + std::to_string(state.range(0)) + " formulas.qar";
    {
        // The block closes the document that wrote the file before the loop opens it.
        DocumentCommands document("");
        MakeChain(document, static_cast<int>(state.range(0)));
        document.Run(("save " + file).c_str());
    }
    // The temporary object opens the file, runs one command and is destroyed within the statement,
    // so closing is measured too. P5 exists in each size, as the smallest has 1,000 formulas.
    for (auto _ : state) DocumentCommands(file.c_str()).Run("print P5");
    std::remove(file.c_str());
    ShowTimeOfEach(state);
}
BENCHMARK(OpenAndClose)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);

// What all formulas of a document read, or all rules and reactions change.
struct SharedInput {
    // An initializer_list doesn't own its strings' array, which lives as long as the object it was
    // initialized with. The cases are therefore constants of this namespace, handed on by
    // reference.
    std::initializer_list<const char*> commands;
    const char *reader, *formula;
    const char* changes[2];

    void AddReaders(DocumentCommands& document, benchmark::State& state) const
    {
        // Runs after MakeAllBut, because the formula template names the R# that the reader
        // template declares.
        RunForEach(document, static_cast<int>(state.range(0)), {formula});
    }
    void MakeAllBut(DocumentCommands& document, benchmark::State& state) const
    {
        // The common commands run once and in their order, since later ones name what earlier ones
        // declare.
        for (const char* command : commands) document.Run(command);
        RunForEach(document, static_cast<int>(state.range(0)), {reader});
    }
};

// With A = 1mm the list holds 1mm and 2mm, so each R# becomes 3mm; setting A to 3mm makes it 5mm.
const SharedInput list{{"parameter A = 1mm", "parameter L: List", "rule L = List(A, 2mm)"},
                       "parameter R#: Length",
                       "formula R# = L.Sum()",
                       {"set A = 3mm", "set A = 1mm"}};
// The law gives Y = 2*X + A, so at 5mm each reader gets 11mm while A is 1mm, and 13mm once A is
// 3mm.
const SharedInput law{{"parameter A = 1mm", "parameter X = 1mm", "parameter Y: Length", "law X, Y = Y = 2*X + A"},
                      "parameter R#: Length",
                      "formula R# = Law.1.Evaluate(5mm)",
                      {"set A = 3mm", "set A = 1mm"}};
// The readers refer to Formula.1, so the formula for B has to remain the first one made in the
// document. The doubled backslash is a single one in the command.
const SharedInput activity{{"parameter A = 1mm", "parameter B: Length", "formula B = 2*A"},
                           "parameter R#: Boolean",
                           "formula R# = Formula.1.Activity",
                           {"set Formula.1\\Activity = false", "set Formula.1\\Activity = true"}};
// Here the direction is reversed: each rule reads its own R# and A, and writes to the one list
// that the changes replace.
const SharedInput filledList{{"parameter A = 1mm", "parameter L: List"},
                             "parameter R# = #mm",
                             "rule L.Append(R# + A)",
                             {"set L = List(3mm)", "set L = List(1mm)"}};
// Each reaction answers a change of A by adding its R# to Sum. If each fires once, 1,000 of them
// add 1 + 2 + ... + 1,000 = 500,500mm for one change, so Sum keeps growing during the run.
const SharedInput sum{{"parameter A = 1mm", "parameter Sum = 0mm"},
                      "parameter R# = #mm",
                      "reaction A = Sum = Sum + R#",
                      {"set A = 3mm", "set A = 1mm"}};

void MakeReaders(benchmark::State& state, const SharedInput& shared)
{
    const Quietly quietly;
    for (auto _ : state) {
        state.PauseTiming();
        {
            DocumentCommands document("");
            shared.MakeAllBut(document, state);
            state.ResumeTiming();
            // The only timed step; the common part and the parameters R# exist already, and the
            // document is destroyed after the timer has stopped.
            shared.AddReaders(document, state);
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}

void ChangeWhatAllRead(benchmark::State& state, const SharedInput& shared)
{
    const Quietly quietly;
    DocumentCommands document("");
    shared.MakeAllBut(document, state);
    shared.AddReaders(document, state);
    int change = 0;
    // Alternates between the two changes, beginning with the one that differs from what MakeAllBut
    // set up, so that each command really changes the value.
    for (auto _ : state) document.Run(shared.changes[change++ % 2]);
    ShowTimeOfEach(state);
}

void OpenReaders(benchmark::State& state, const SharedInput& shared)
{
    // All five cases use this one path, which works because they run one after the other and each
    // saves its own document before it opens the file.
    constexpr const char* file = "/tmp/readers.qar";
    const Quietly quietly;
    {
        DocumentCommands document("");
        shared.MakeAllBut(document, state);
        shared.AddReaders(document, state);
        document.Run(QarUnicodeString("save ") + file);
    }
    for (auto _ : state) DocumentCommands(file).Run("print R5");
    std::remove(file);
    ShowTimeOfEach(state);
}

// The name of a case serves both as the benchmark's label and as the SharedInput that it gets. The
// last line has no semicolon, because the place of use supplies it.
#define FOR_EACH_SHARED_INPUT(run)                                                                                     \
    BENCHMARK_CAPTURE(run, list, list)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);                          \
    BENCHMARK_CAPTURE(run, law, law)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);                            \
    BENCHMARK_CAPTURE(run, activity, activity)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);                  \
    BENCHMARK_CAPTURE(run, filledList, filledList)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);              \
    BENCHMARK_CAPTURE(run, sum, sum)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond)
FOR_EACH_SHARED_INPUT(MakeReaders);
FOR_EACH_SHARED_INPUT(ChangeWhatAllRead);
FOR_EACH_SHARED_INPUT(OpenReaders);
} // namespace
