/*
 * Times work on networks of sum relations: changing an input, activating, adding inputs, opening a
 * saved document, and undoing a deletion. A Relations object owns the document, creates lengths
 * and relations in it and remembers the relations in `all`. The benchmarks build their network
 * first and activate it afterwards, inside or outside the timed part according to what they
 * measure.
 */
#include "QarDocumentServices.h"
#include "QarISpecObject.h"
#include "StartEngine.h"
#include "SumRelation.h"
#include "TimeOfEach.h"

#include <algorithm>
#include <cstdio>
#include <malloc.h>
#include <numeric>
#include <random>

// What it costs to keep relations in step with their inputs. A relation of the tests stands in for a formula: it adds
// its inputs, so that next to nothing of the time is its own.
namespace
{
// Written, opened and finally deleted by OpenReadersOfOne.
constexpr const char* fileName = "/tmp/relation_bench.qar";

struct Relations {
    explicit Relations(bool keepsUndo = false)
    {
        StartEngine();
        document->EnableUndo(keepsUndo);
    }
    // The destructor removes the document, so a copy would remove it a second time.
    Relations(const Relations&) = delete;
    ~Relations() { QarDocumentServices::Remove(document); }

    QarIZebParm_var Length() { return MakeLength(*document, "", 0); }
    // Also keeps the relation in `all`, the list that Activate goes through.
    QarIZebRelation_var Add(const QarIZebParm_var& input, const QarIZebParm_var& output)
    {
        return all.emplace_back(MakeSum(*document, "", {input}, output));
    }
    // Each reads what the one before computes.
    void AddChain(std::int64_t count)
    {
        // Begins at the root and makes a new length for each relation. A count of 3 gives root, a,
        // b and c with three relations between them; having a single input, each passes its value
        // on unchanged.
        QarIZebParm_var last = root;
        while (count--) {
            const QarIZebParm_var next = Length();
            Add(last, next);
            last = next;
        }
    }
    void Activate()
    {
        // Goes by the order in `all`, which is the order of creation unless a benchmark has
        // rearranged it, as ActivateChain does.
        for (const QarIZebRelation_var& relation : all) relation->Activate();
    }

    // Must stay ahead of `root`, whose initializer already makes a length in this document.
    QarDocument* document = QarDocumentServices::New("QarPart");
    QarIZebParm_var root = Length();
    std::vector<QarIZebRelation_var> all;
};

void ChangeRootOfChain(benchmark::State& state)
{
    Relations relations;
    relations.AddChain(state.range(0));
    relations.Activate();
    double value = 0;
    // The value rises with each iteration, so every write is a real change that concerns the whole
    // chain.
    for (auto _ : state) relations.root->Valuate(++value);
    ShowTimeOfEach(state);
}
BENCHMARK(ChangeRootOfChain)->RangeMultiplier(10)->Range(100, 100000);

// Like a slider, with a step of undo for each change. Shows the memory that these take, too.
void SlideRootOfChain(benchmark::State& state)
{
    Relations relations(true);
    relations.AddChain(state.range(0));
    relations.Activate();
    double value = 0;
    const auto slide = [&] {
        relations.root->Valuate(++value);
        relations.document->CloseUndoStep();
    };
    constexpr int steps = 100;
    // One step ahead of the measurement, so that memory taken only once, at the first change,
    // isn't counted.
    slide();
    // The bytes that glibc's malloc has handed out from its arenas at this moment.
    const std::size_t before = mallinfo2().uordblks;
    for (int i = 0; i < steps; ++i) slide();
    const auto taken = static_cast<double>(mallinfo2().uordblks - before);
    // Bytes for each relation and step. If 100 steps on 1,000 relations take 8,000,000 bytes, this
    // shows 80.
    state.counters["bytes"] = taken / static_cast<double>(state.range(0) * steps);
    for (auto _ : state) slide();
    ShowTimeOfEach(state);
}
BENCHMARK(SlideRootOfChain)->Arg(1000)->Arg(10000);

void ChangeOneAmongMany(benchmark::State& state)
{
    Relations relations;
    std::vector<QarIZebParm_var> inputs;
    // Each relation has an input and an output of its own, so a change of one input concerns one
    // relation only.
    for (std::int64_t i = 0; i < state.range(0); ++i)
        relations.Add(inputs.emplace_back(relations.Length()), relations.Length());
    relations.Activate();
    double value = 0;
    std::size_t next = 0;
    // Jumps through the inputs instead of taking neighbours. For 1,000 inputs the indices are 919,
    // 838, 757 and so on. As 7919 has no factor in common with a power of ten, every input has its
    // turn before one comes again.
    for (auto _ : state) inputs[next = (next + 7919) % inputs.size()]->Valuate(++value);
}
BENCHMARK(ChangeOneAmongMany)->RangeMultiplier(10)->Range(1000, 100000);

// Passed as the second argument of ActivateChain, so the values appear as 0, 1 and 2 in the name
// of the run.
enum Order { FromStart, FromEnd, Random };

void ActivateChain(benchmark::State& state)
{
    for (auto _ : state) {
        // The clock stands while the chain is built and while it is destroyed. The inner block
        // makes the destructor of `relations` run before the clock is started again.
        state.PauseTiming();
        {
            Relations relations;
            relations.AddChain(state.range(0));
            // From the end, each relation is activated before the one that computes its input.
            if (state.range(1) == FromEnd) std::ranges::reverse(relations.all);
            // The fixed seed gives the same order in every iteration and every run.
            if (state.range(1) == Random) std::ranges::shuffle(relations.all, std::mt19937(1));
            state.ResumeTiming();
            relations.Activate();
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK(ActivateChain)->ArgsProduct({{1000, 10000}, {FromStart, FromEnd, Random}})->ArgNames({"", "order"});

void AddInputs(benchmark::State& state)
{
    Relations relations;
    std::vector<QarIZebParm_var> inputs(state.range(0));
    for (QarIZebParm_var& input : inputs) input = relations.Length();
    for (auto _ : state) {
        // Starts with no inputs, so that each is added by a call of its own. The new output length
        // is part of the measured time.
        const QarIZebRelation_var sum = MakeSum(*relations.document, "", {}, relations.Length());
        for (const QarIZebParm_var& input : inputs) sum->Add(input, QarIZebArg::In);
        sum->Activate();
    }
    ShowTimeOfEach(state);
}
BENCHMARK(AddInputs)->RangeMultiplier(10)->Range(100, 10000);

void OpenReadersOfOne(benchmark::State& state)
{
    {
        Relations relations;
        for (std::int64_t i = 0; i < state.range(0); ++i) relations.Add(relations.root, relations.Length());
        relations.Activate();
        // The file is written once. The block around it removes the original document before the
        // first copy is opened.
        QarDocumentServices::SaveAs(relations.document, fileName);
    }
    for (auto _ : state) QarDocumentServices::Remove(QarDocumentServices::Open(fileName));
    std::remove(fileName);
    ShowTimeOfEach(state);
}
BENCHMARK(OpenReadersOfOne)->RangeMultiplier(10)->Range(1000, 10000);

void DeleteAndUndo(benchmark::State& state)
{
    Relations relations(true);
    for (std::int64_t i = 0; i < state.range(0); ++i) relations.Add(relations.root, relations.Length());
    relations.Activate();
    // Closes off the construction as a step of its own, so that the Undo in the loop takes back
    // only the deletions.
    relations.document->CloseUndoStep();
    for (auto _ : state) {
        for (const QarISpecObject_var relation : relations.all) relations.document->Root()->Remove(relation);
        relations.document->CloseUndoStep();
        // Brings the relations back, so that the next iteration finds all of them in the document
        // to delete again.
        relations.document->Undo();
    }
    ShowTimeOfEach(state);
}
BENCHMARK(DeleteAndUndo)->RangeMultiplier(10)->Range(100, 10000);
} // namespace
