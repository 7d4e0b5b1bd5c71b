#pragma once

#include <benchmark/benchmark.h>

// Shows the time for each of so many objects, so that rows of different sizes can be compared.
inline void ShowTimeOfEach(benchmark::State& state, double count)
{
    state.counters["each"] = benchmark::Counter(count, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

// The same where the first range tells the number of objects in each turn.
inline void ShowTimeOfEach(benchmark::State& state)
{
    ShowTimeOfEach(state, static_cast<double>(state.range(0) * state.iterations()));
}
