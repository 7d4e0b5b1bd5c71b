#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>
#include <string>

struct RandomLength {
    int series, steps; // of each
};

// One of the rows; how often depends on its weight.
template <class Row, std::size_t count>
const Row& ChooseByWeight(const Row (&rows)[count], std::mt19937& random)
{
    int all = 0;
    for (const Row& row : rows) all += row.weight;
    int choice = std::uniform_int_distribution(0, all - 1)(random);
    const Row* chosen = rows;
    while ((choice -= chosen->weight) >= 0) ++chosen;
    return *chosen;
}

// Runs series of random steps, each with a seed of its own, up to the first fault. QAR_LONG_TESTS makes them long.
// QAR_SEED runs one long series alone.
template <class Series>
void RunRandomSeries(RandomLength usual, RandomLength full)
{
    const char* seed = std::getenv("QAR_SEED");
    const auto [series, steps] = seed || std::getenv("QAR_LONG_TESTS") ? full : usual;
    const int first = seed ? std::atoi(seed) : 1, last = seed ? first : series;
    for (int i = first; i <= last; ++i) {
        Series changes(i);
        for (int step = 0; step < steps; ++step) {
            const std::string fault = changes.Step();
            ASSERT_TRUE(fault.empty()) << fault << "seed " << i << ", after\n" << changes.Steps();
        }
    }
}
