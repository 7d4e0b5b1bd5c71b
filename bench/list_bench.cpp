/*
 * Times rules that fill a list and then sum, index, deduplicate or sort it. WorkOnList passes the
 * rule to Evaluate with its parameters as command line arguments, while WorkOnStoredList keeps it
 * as a program in a document and sets it off by changing Count. Both join the same fill text with
 * one of uses, picked by the second benchmark argument. SortVector does the work of the sorting
 * rule on a plain vector, for comparison.
 */
#include "Evaluation.h"
#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarIZebRelationFactory.h"
#include "StartEngine.h"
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
// The trailing space separates this from the text that follows, and i stays declared for it: the
// second of uses sets it back to 1 without another let.
constexpr const char* fill = "let i = 1 for i while i <= Count { L.Append(1.5*i) } ";

// The numbers are distinct, so removing duplicates drops none, and all four should end with the
// same sum: 1.5 * 500500 = 750750 for a Count of 1000. They are added in rising order, so sorting
// by ">" has to reverse them.
constexpr const char* uses[] = {"Sum = L.Sum()", "i = 1 for i while i <= Count { Sum = Sum + L[i] }",
                                "L.RemoveDuplicates() Sum = L.Sum()",
                                "L = L.Sort(\">\", \"Real\", \"\", \"\") Sum = L.Sum()"};

void WorkOnList(benchmark::State& state)
{
    StartEngine();
    const char* use = uses[state.range(1)];
    state.SetLabel(use);
    const CommandLine rule = CommandLine::Read(
        {"--rule", std::string("let L (List) ") + fill + use, "Count=" + std::to_string(state.range(0)), "Sum:Real=0"});
    for (auto _ : state) Evaluate(rule);
    ShowTimeOfEach(state);
}
BENCHMARK(WorkOnList)->ArgsProduct({{1000, 10000}, {0, 1, 2, 3}})->Unit(benchmark::kMicrosecond);

// The list is a parameter of a document, in which the rule runs again whenever the count changes.
void WorkOnStoredList(benchmark::State& state)
{
    StartEngine();
    const char* use = uses[state.range(1)];
    state.SetLabel(use);
    QarDocument* document = QarDocumentServices::New("QarPart");
    document->EnableUndo(0);
    const QarIContainer_var container = document->Containers().front();
    const QarIZebParmFactory_var parameters = container;
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
    const QarIZebParm_var count = parameters->CreateInteger("Count", 0), sum = parameters->CreateReal("Sum", 0);
    QarListValQarBaseUnknown_var candidates = {count, sum, parameters->CreateList("L")};
    for (const QarBaseUnknown_var& parameter : candidates) root->Append(parameter);
    // Sum and L are parameters here and keep their values between runs. Without the reset, the
    // list would grow with each run and the second of uses would add to the old sum.
    const std::string text = std::string("if Count > 0 { Sum = 0 L.RemoveAll() ") + fill + use + " }";
    root->Append(QarIZebRelationFactory_var(container)->CreateProgram("", "", "", &candidates, text.c_str(), root,
                                                                      QarZeb::True));
    for (auto _ : state) {
        // Going through 0 makes the next line a real change in every iteration. At 0 the condition
        // of the rule is false, so it leaves the list alone.
        count->Valuate(0);
        count->Valuate(static_cast<int>(state.range(0)));
    }
    // The numbers are all positive, so a sum of 0 means that the rule hasn't done its work. IsSet
    // comes first, so that an unset value isn't read.
    if (!sum->IsSet() || sum->Value()->AsReal() <= 0) state.SkipWithError("the rule has failed");
    ShowTimeOfEach(state);
    QarDocumentServices::Remove(document);
}
BENCHMARK(WorkOnStoredList)->ArgsProduct({{1000, 10000}, {0, 1, 2, 3}})->Unit(benchmark::kMicrosecond);

void SortVector(benchmark::State& state)
{
    for (auto _ : state) {
        // Filled anew in each iteration, as the rules fill their list in each run.
        std::vector<double> numbers;
        for (int i = 1; i <= state.range(0); ++i) numbers.push_back(1.5 * i);
        std::ranges::sort(numbers, std::greater());
        benchmark::DoNotOptimize(std::accumulate(numbers.begin(), numbers.end(), 0.0));
    }
    ShowTimeOfEach(state);
}
BENCHMARK(SortVector)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);
} // namespace
