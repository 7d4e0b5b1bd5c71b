/*
 * Times single operations on parameters and their values: creating, writing, reading, comparing,
 * converting from text and telling a listener of a change. What an operation needs is set up ahead
 * of the loop over `state`, since only the loop is timed. The parameters come from the current
 * user factory or, where the surroundings matter, from a document that the benchmark creates and
 * removes itself.
 */
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarIParmPublisher.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebParm.h"
#include "QarZebUsrFactory.h"

#include <benchmark/benchmark.h>

namespace
{
QarZebUsrFactory& Factory() { return *QarZebUsrFactory::Current(); }

void WriteReal(benchmark::State& state)
{
    const QarIZebParm_var parameter = Factory().CreateReal("x", 0);
    double value = 0;
    // Writes 1, 2, 3 and so on, so that no iteration writes the value the parameter already holds.
    for (auto _ : state) parameter->Valuate(value += 1);
}
BENCHMARK(WriteReal);

// In a document with that many parameters; as many features depend on the one that is written as the second range says.
void WriteStoredReal(benchmark::State& state)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const QarIZebParmFactory_var factory = container;
    std::vector<QarIZebParm_var> parameters;
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
    for (int i = 0; i < state.range(0); ++i) {
        parameters.push_back(factory->CreateReal("", i));
        root->Append(parameters.back());
    }
    // Takes the one in the middle: index 50,000 of 100,000, and index 0 when there is just one.
    // The reference points into the vector, so nothing may be appended to it from here on.
    const QarIZebParm_var& parameter = parameters[parameters.size() / 2];
    std::vector<QarISpecObject_var> dependents;
    for (int i = 0; i < state.range(1); ++i) {
        const QarISpecAttrAccess_var relation = QarStartUps::Find("RelationExpFct")->Instanciate("", container);
        // The written parameter becomes the `relparamin` of the relation, which is what makes the
        // relation depend on it.
        relation->SetSpecObject(relation->GetKey("relparamin"), parameter);
        dependents.push_back(relation);
    }
    double value = 0;
    for (auto _ : state) {
        // Marks the dependents as up to date again, so that each write finds them in the same
        // state. This happens inside the loop and is part of the measured time.
        for (const QarISpecObject_var& dependent : dependents) dependent->SetUpToDate(1);
        parameter->Valuate(value += 1);
    }
    // The handles to features and parameters are let go before their document is removed.
    // `parameter` refers to an element of the cleared vector and can't be used after this.
    dependents.clear();
    parameters.clear();
    QarDocumentServices::Remove(document);
}
// The first two pairs differ only in the size of the document, the last three only in the number
// of dependents, so each influence can be read by itself.
BENCHMARK(WriteStoredReal)->Args({1, 0})->Args({100'000, 0})->Args({100'000, 1})->Args({100'000, 1000});

void MakeStoredLength(benchmark::State& state)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIZebParmFactory_var factory = document->Containers().front();
    const QarUnicodeString name = "Width";
    for (auto _ : state) benchmark::DoNotOptimize(factory->CreateLength(name, 1));
    QarDocumentServices::Remove(document);
}
// With a fixed count each run makes 100,000 parameters in its document. Otherwise the library
// would choose the count by the speed, and with it the number of parameters made.
BENCHMARK(MakeStoredLength)->Iterations(100'000);

void ReadNumber(benchmark::State& state)
{
    const QarIZebParm_var parameter = Factory().CreateReal("x", 1);
    for (auto _ : state) benchmark::DoNotOptimize(parameter->PlainValue()->Number());
}
BENCHMARK(ReadNumber);

// Reads the same real as ReadNumber, but through Value() and AsReal() instead of PlainValue() and
// Number(), so that the two ways can be compared.
void ReadValue(benchmark::State& state)
{
    const QarIZebParm_var parameter = Factory().CreateReal("x", 1);
    for (auto _ : state) benchmark::DoNotOptimize(parameter->Value()->AsReal());
}
BENCHMARK(ReadValue);

void AssignParameter(benchmark::State& state)
{
    const QarIZebParm_var from = Factory().CreateReal("x", 1), to = Factory().CreateReal("y", 2);
    // Hands over the value object of the other parameter, not a number. Only the first iteration
    // changes `to`, from 2 to 1; the later ones assign an equal value.
    for (auto _ : state) to->Valuate(from->Value());
}
BENCHMARK(AssignParameter);

void CompareValues(benchmark::State& state)
{
    const QarIZebInst_var a = Factory().Bind(1.0), b = Factory().Bind(2.0);
    for (auto _ : state) benchmark::DoNotOptimize(a->Compare(b));
}
BENCHMARK(CompareValues);

void WriteWithinRange(benchmark::State& state)
{
    const QarIZebParm_var parameter = Factory().CreateLength("x", 0);
    parameter->CreateManipulator()->SetRange(0, 1, 0, 0);
    double value = 0;
    for (auto _ : state) parameter->Valuate(value += 1);
}
BENCHMARK(WriteWithinRange);

void WriteText(benchmark::State& state)
{
    const QarIZebParm_var parameter = Factory().CreateString("x", "");
    const QarUnicodeString texts[] = {"one", "two"};
    int i = 0;
    // The lowest bit of the counter switches between the two texts, beginning with "two", so that
    // every write changes the text.
    for (auto _ : state) parameter->Valuate(texts[++i & 1]);
}
BENCHMARK(WriteText);

void ReadLengthFromText(benchmark::State& state)
{
    const QarIZebParm_var parameter = Factory().CreateLength("x", 0);
    const QarUnicodeString text = "12.5mm";
    // The same text is converted each time, so from the second iteration on the parameter already
    // holds the resulting length.
    for (auto _ : state) parameter->Valuate(text);
}
BENCHMARK(ReadLengthFromText);

void TellOneListener(benchmark::State& state)
{
    const QarIZebParm_var parameter = Factory().CreateReal("x", 0);
    // The plus turns the lambda, which captures nothing, into a plain function pointer. Its body
    // is empty, so that the time is that of telling, not of listening.
    const auto ignore = +[](const char*, void*, QarNotification*, void*, int) {};
    const QarIParmEvents_var events = parameter;
    AddCallback(nullptr, parameter, events->GetChangeValueNotification(), ignore);
    double value = 0;
    for (auto _ : state) parameter->Valuate(value += 1);
}
BENCHMARK(TellOneListener);

void MakeBoolean(benchmark::State& state)
{
    const QarUnicodeString name = "buffer";
    // Factory() is called in the loop, so looking up the current factory is timed together with
    // the creation.
    for (auto _ : state) benchmark::DoNotOptimize(Factory().CreateBoolean(name, QarZeb::False));
}
BENCHMARK(MakeBoolean);

// Constructs the parameter class directly instead of asking the factory as MakeBoolean does.
void MakeUnset(benchmark::State& state)
{
    const QarUnicodeString name;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            QarMake<QarZebParm>(QarParmDictionary::LengthType, name, QarZeb::False, NULL_var, QarZeb::False));
}
BENCHMARK(MakeUnset);
} // namespace
