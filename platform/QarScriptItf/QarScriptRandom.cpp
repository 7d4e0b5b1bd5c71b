/*
 * Links the random series of nested runs through one static pointer, so objects must be destroyed
 * in the reverse order of their construction.
 */
#include "QarScriptRandom.h"

#include <functional>
#include <utility>

static QarScriptRandom* current = nullptr;

QarScriptRandom::QarScriptRandom() : around_(std::exchange(current, this)) {}
QarScriptRandom::~QarScriptRandom() { current = around_; }
QarScriptRandom& QarScriptRandom::Current() { return *current; }

void QarScriptRandom::Begin(double seed) { series_.seed(std::hash<double>()(seed)); }

double QarScriptRandom::Next()
{
    // Of 64 bits 53 remain, so the largest result is 1 - 2^-53.
    constexpr int unused = 11; // a double has 53 bits
    return last_ = static_cast<double>(series_() >> unused) * 0x1p-53;
}
