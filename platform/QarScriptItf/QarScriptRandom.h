#pragma once

#include <cstdint>
#include <random>

// The random numbers of a run. They are the same in each run, unless the script asks for others, and scripts that run
// meanwhile don't change them.
class QarScriptRandom
{
  public:
    QarScriptRandom();
    ~QarScriptRandom();
    QarScriptRandom(const QarScriptRandom&) = delete;
    QarScriptRandom& operator=(const QarScriptRandom&) = delete;

    // Of the script that runs now.
    static QarScriptRandom& Current();

    // The same seed begins the same series.
    void Begin(double seed);
    // From 0 to less than 1.
    double Next();
    double Last() const { return last_; }

  private:
    std::linear_congruential_engine<std::uint64_t, 6364136223846793005u, 1442695040888963407u, 0> series_;
    double last_ = 0;
    QarScriptRandom* const around_;
};
