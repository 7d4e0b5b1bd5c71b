#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <exception>
#include <iterator>
#include <numeric>
#include <random>
#include <string>
#include <vector>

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

// What a series leaves to chance: the same for the same seed.
class RandomChoices
{
  protected:
    explicit RandomChoices(unsigned seed) : random_(seed) {}

    int Below(int end) { return std::uniform_int_distribution(0, end - 1)(random_); }
    template <class List>
    auto Any(const List& list)
    {
        return *std::next(std::begin(list), Below(static_cast<int>(std::distance(std::begin(list), std::end(list)))));
    }

    std::mt19937 random_;
};

// A series whose steps each choose from a seed of their own, and so do much the same when others are left out.
template <class Series>
class ShrinkingSeries
{
  public:
    ShrinkingSeries(unsigned seed, int steps) : seed_(seed), steps_(steps)
    {
        std::iota(steps_.begin(), steps_.end(), 0);
    }

    // Empty when nothing failed, else the fault and the steps that it takes.
    std::string Run()
    {
        if (!Fails(steps_)) return {};
        for (std::size_t count = steps_.size() / 2; count; count /= 2)
            for (std::size_t first = 0; first < steps_.size();) {
                std::vector<unsigned> fewer(steps_.begin(), steps_.begin() + first);
                fewer.insert(fewer.end(), steps_.begin() + std::min(first + count, steps_.size()), steps_.end());
                if (Fails(fewer))
                    steps_ = fewer;
                else
                    first += count;
            }
        return told_;
    }

  private:
    static std::string FaultOf(Series& changes)
    {
        try {
            return changes.Step();
        } catch (const std::exception& exception) {
            return std::string("an exception: ") + exception.what() + "\n";
        } catch (...) {
            return "an exception\n";
        }
    }
    // Those behind the fault are taken out.
    bool Fails(std::vector<unsigned>& steps)
    {
        Series changes(seed_);
        for (std::size_t i = 0; i < steps.size(); ++i) {
            changes.ChooseFrom(seed_ * 10000 + steps[i]);
            const std::string fault = FaultOf(changes);
            if (fault.empty()) continue;
            steps.resize(i + 1);
            told_ = fault + "after\n" + changes.Steps();
            return true;
        }
        return false;
    }

    const unsigned seed_;
    std::vector<unsigned> steps_;
    std::string told_;
};

// Whether QAR_LONG_TESTS asks for tests that take minutes.
inline bool AreTestsLong() { return std::getenv("QAR_LONG_TESTS") != nullptr; }

// Calls run(seed, steps) for each seed, up to the first fault. QAR_SEED runs one long series alone.
template <class Run>
void ForEachSeed(RandomLength usual, RandomLength full, Run run)
{
    const char* seed = std::getenv("QAR_SEED");
    const auto [series, steps] = seed || AreTestsLong() ? full : usual;
    const int first = seed ? std::atoi(seed) : 1, last = seed ? first : series;
    for (int i = first; i <= last && !testing::Test::HasFailure(); ++i) {
        SCOPED_TRACE("seed " + std::to_string(i));
        run(i, steps);
    }
}

// Runs series of random steps.
template <class Series>
void RunRandomSeries(RandomLength usual, RandomLength full)
{
    ForEachSeed(usual, full, [](unsigned seed, int steps) {
        if constexpr (requires { &Series::ChooseFrom; }) {
            const std::string fault = ShrinkingSeries<Series>(seed, steps).Run();
            EXPECT_TRUE(fault.empty()) << fault;
        } else {
            Series changes(seed);
            for (int step = 0; step < steps; ++step) {
                const std::string fault = changes.Step();
                ASSERT_TRUE(fault.empty()) << fault << "after\n" << changes.Steps();
            }
        }
    });
}
