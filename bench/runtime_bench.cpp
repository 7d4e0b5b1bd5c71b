/*
 * Times the basic operations that everything else rests on: asking an object for an interface,
 * copying handles, making objects, handling texts and dispatching callbacks. BenchObject is the
 * subject throughout; it answers two interfaces itself, and a third is supplied by BenchExtension
 * once the object has a fitting late type. Several benchmarks belong together and differ in one
 * condition, so their times are best read against each other.
 */
#include "QarCallbackManager.h"
#include "QarListVal.h"
#include "QarMetaClass.h"
#include "QarUnicodeString.h"

#include <benchmark/benchmark.h>

namespace
{
QAR_INTERFACE(QarIBenchCount);
QAR_INTERFACE(QarIBenchOther);
QAR_INTERFACE(QarIBenchExtension);

class QarIBenchCount : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBenchCount)
    virtual int Count() = 0;
};

class QarIBenchOther : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBenchOther)
    virtual int Other() = 0;
};

// Has no method of its own, as only the question whether an object answers it is of interest.
class QarIBenchExtension : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBenchExtension)
};

class BenchObject : public virtual QarIBenchCount, public virtual QarIBenchOther
{
    QAR_CLASS(BenchObject, QarBaseUnknown, QarIBenchOther, QarIBenchCount)
  public:
    int Count() override { return 1; }
    int Other() override { return 2; }
};

void QueryOwnInterface(benchmark::State& state)
{
    // Held by a handle of the base type, so that the assignment in the loop has to ask the object
    // for QarIBenchCount.
    const QarBaseUnknown_var object = QarMake<BenchObject>();
    for (auto _ : state) {
        const QarIBenchCount_var count = object;
        benchmark::DoNotOptimize(static_cast<QarIBenchCount*>(count));
    }
}
BENCHMARK(QueryOwnInterface);

void CopyHandle(benchmark::State& state)
{
    // Source and copy have the same handle type, so this is a plain copy and not a query as in
    // QueryOwnInterface.
    const QarIBenchCount_var object = QarMake<BenchObject>();
    for (auto _ : state) {
        const QarIBenchCount_var copy = object;
        benchmark::DoNotOptimize(static_cast<QarIBenchCount*>(copy));
    }
}
BENCHMARK(CopyHandle);

void MakeObject(benchmark::State& state)
{
    // The object is a temporary, so its destruction belongs to the measured time as well.
    for (auto _ : state) benchmark::DoNotOptimize(QarMake<BenchObject>());
}
BENCHMARK(MakeObject);

class BenchExtension : public virtual QarIBenchExtension
{
    QAR_CLASS(BenchExtension, QarBaseUnknown, QarIBenchExtension)
};
// Registered for BenchRoot, not for the type that MakeWithLateType gives the object. It is reached
// through the base of that type.
QAR_EXTENSION(BenchExtension, "BenchRoot");

// Declares BenchRoot without a base and BenchType derived from it, then gives the object the type
// BenchType. Two benchmarks call this, and the library may run each several times, so the same
// names are declared repeatedly.
QarBaseUnknown_var MakeWithLateType()
{
    QarMetaClass::Declare("BenchRoot", nullptr);
    const QarBaseUnknown_var object = QarMake<BenchObject>();
    object->SetLateType(QarMetaClass::Declare("BenchType", "BenchRoot"));
    return object;
}

// The same query as in QueryOwnInterface. The difference in time is what a late type adds,
// although the object answers the interface itself.
void QueryOwnInterfaceWithLateType(benchmark::State& state)
{
    const QarBaseUnknown_var object = MakeWithLateType();
    for (auto _ : state) {
        const QarIBenchCount_var count = object;
        benchmark::DoNotOptimize(static_cast<QarIBenchCount*>(count));
    }
}
BENCHMARK(QueryOwnInterfaceWithLateType);

void QueryExtension(benchmark::State& state)
{
    const QarBaseUnknown_var object = MakeWithLateType();
    for (auto _ : state) {
        // BenchObject doesn't implement this interface; the answer comes from BenchExtension by
        // way of the late type.
        const QarIBenchExtension_var extension = object;
        benchmark::DoNotOptimize(static_cast<QarIBenchExtension*>(extension));
    }
}
BENCHMARK(QueryExtension);

// Asks for the same interface as QueryExtension, but of an object without a late type. The handle
// stays null, so this is the cost of a query that fails.
void QueryUnanswered(benchmark::State& state)
{
    const QarBaseUnknown_var object = QarMake<BenchObject>();
    for (auto _ : state) {
        const QarIBenchExtension_var extension = object;
        benchmark::DoNotOptimize(static_cast<QarIBenchExtension*>(extension));
    }
}
BENCHMARK(QueryUnanswered);

void CopyText(benchmark::State& state)
{
    const QarUnicodeString text = "CommandedLength";
    for (auto _ : state) {
        const QarUnicodeString copy = text;
        // Uses the copy, so that the compiler can't leave it out.
        benchmark::DoNotOptimize(copy.GetLengthInChar());
    }
}
BENCHMARK(CopyText);

void CompareText(benchmark::State& state)
{
    // Two texts with equal content that are made separately, not one copied from the other.
    const QarUnicodeString text = "CommandedLength", same = "CommandedLength";
    for (auto _ : state) benchmark::DoNotOptimize(text == same);
}
BENCHMARK(CompareText);

void CompareTextWithLiteral(benchmark::State& state)
{
    const QarUnicodeString text = "CommandedLength";
    for (auto _ : state) benchmark::DoNotOptimize(text == "CommandedLength");
}
BENCHMARK(CompareTextWithLiteral);

void MakeTextFromLiteral(benchmark::State& state)
{
    for (auto _ : state) benchmark::DoNotOptimize(QarUnicodeString("CommandedLength"));
}
BENCHMARK(MakeTextFromLiteral);

void JoinTexts(benchmark::State& state)
{
    const QarUnicodeString a = "Part1\\CommandedLength", b = " + 3mm";
    for (auto _ : state) benchmark::DoNotOptimize(a + b);
}
BENCHMARK(JoinTexts);

void LowerText(benchmark::State& state)
{
    const QarUnicodeString text = "CommandedLength";
    for (auto _ : state) {
        // ToLower works in place, so each iteration needs a fresh copy; otherwise all but the
        // first would meet a text that is lower case already. The time of CopyText is therefore
        // contained in this one.
        QarUnicodeString lower = text;
        lower.ToLower();
        benchmark::DoNotOptimize(lower);
    }
}
BENCHMARK(LowerText);

// Counts through the pointer given at the subscription and doesn't test it for null.
// SubscribeAndUnsubscribe gives none, which works because it dispatches nothing.
void CountEvent(const char*, void*, QarNotification*, void* count, int) { ++*static_cast<int*>(count); }

void DispatchWithoutListener(benchmark::State& state)
{
    const QarBaseUnknown_var object = QarMake<BenchObject>();
    QarCallbackManager* manager = object->GetCallbackManager();
    for (auto _ : state) {
        // Keeps the compiler from assuming anything about the manager from one iteration to the
        // next.
        benchmark::DoNotOptimize(manager);
        manager->DispatchCallbacks("ParameterValueChanged");
    }
}
BENCHMARK(DispatchWithoutListener);

// One listener each on that many publishers.
void DispatchToListener(benchmark::State& state)
{
    const QarBaseUnknown_var subscriber = QarMake<BenchObject>();
    QarListValQarBaseUnknown_var publishers;
    int count = 0;
    for (int i = 0; i < state.range(0); ++i) {
        publishers.Append(QarMake<BenchObject>());
        // The list counts from 1, so i + 1 is the publisher just appended.
        AddCallback(subscriber, publishers[i + 1], "ParameterValueChanged", CountEvent, &count);
    }
    int next = 0;
    for (auto _ : state) {
        // Goes round from 1 to the size of the list: of 30,000 publishers, 30,000 % 30,000 + 1
        // leads back to 1. Each dispatch thus meets another publisher, unless there is only one.
        next = next % publishers.Size() + 1;
        publishers[next]->GetCallbackManager()->DispatchCallbacks("ParameterValueChanged");
    }
    // Without this, a dispatch that reaches no listener would pass for a very fast one.
    if (!count) state.SkipWithError("nobody was called");
}
BENCHMARK(DispatchToListener)->Arg(1)->Arg(30000);

void SubscribeAndUnsubscribe(benchmark::State& state)
{
    const QarBaseUnknown_var publisher = QarMake<BenchObject>(), subscriber = QarMake<BenchObject>();
    // These subscriptions stay throughout, so the loop shows what adding and removing one costs
    // among 10,000 of the same kind.
    for (int i = 0; i < 10000; ++i) AddCallback(subscriber, publisher, "ParameterValueChanged", CountEvent);
    for (auto _ : state) {
        const int id = AddCallback(subscriber, publisher, "ParameterValueChanged", CountEvent);
        // Removes exactly the subscription just made, so that the number is 10,000 again when the
        // next iteration begins.
        RemoveCallback(subscriber, publisher, id);
    }
}
BENCHMARK(SubscribeAndUnsubscribe);
} // namespace
