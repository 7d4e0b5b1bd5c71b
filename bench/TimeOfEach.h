#pragma once

#include <benchmark/benchmark.h>

// Shows what each of them took, so that rows of different sizes can be compared.
inline void ShowTimeOfEach(benchmark::State& state, double count)
{
    state.counters["each"] = benchmark::Counter(count, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

// The first range tells how many there are in each turn.
inline void ShowTimeOfEach(benchmark::State& state)
{
    ShowTimeOfEach(state, static_cast<double>(state.range(0) * state.iterations()));
}
