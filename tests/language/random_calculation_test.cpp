/*
 * Builds random arithmetic texts together with their values in double, and compares these with
 * what Evaluate gives for the text. Sum, Product and Power each ask the next level for their
 * parts, and Value may go back to Sum within brackets, one depth lower, which ends the recursion.
 * Step draws anew until Check has found no doubtful value on the way. The draws all come from
 * random_, so a seed fixes the series.
 */
#include "Evaluation.h"
#include "QarErrorScope.h"
#include "QarIZebInst.h"
#include "QarZebEngine.h"
#include "RandomSeries.h"

#include <cmath>

namespace
{
// A text, and what it gives. Both grow from the same parts, so that nothing here reads a text.
struct Calculation {
    std::string text;
    double value;
};

class RandomCalculations
{
  public:
    explicit RandomCalculations(unsigned seed) : random_(seed) {}

    // Empty when the language agrees.
    std::string Step();
    const std::string& Steps() const { return last_.text; }

  private:
    // Both 0 and most can come up.
    int UpTo(int most) { return std::uniform_int_distribution(0, most)(random_); }

    // From loose to tight. Each level joins what the next one gives, from left to right.
    Calculation Sum(int depth);
    Calculation Product(int depth);
    Calculation Power(int depth);
    Calculation Value(int depth);

    // A minus or two before it, sometimes.
    Calculation Signed(Calculation part);
    // Where rounding would decide, nothing can be compared.
    void Check(double value, double largestPart = 0);

    std::mt19937 random_;
    Calculation last_;
    // Step sets it before a draw. Check can only clear it, so one doubtful part spoils the whole
    // text.
    bool isClear_ = true;
};

void RandomCalculations::Check(double value, double largestPart)
{
    constexpr double most = 1e7, least = 1e-7;
    const double size = std::abs(value);
    // An exact 0 passes. The comparisons are negated as a whole so that NaN, as from 0/0, is
    // refused like the infinity from 3/0. The last one refuses sums that nearly cancel: 4000000.25
    // - 4000000 leaves 0.25, less than 1e-7 of the part, 0.4.
    if (value != 0 && !(size < most && size > least && size > least * std::abs(largestPart))) isClear_ = false;
}

Calculation RandomCalculations::Signed(Calculation part)
{
    // Draws of 0 to 3 give no sign, 4 gives one and 5 gives two.
    for (int signs = std::max(0, UpTo(5) - 3); signs > 0; --signs) part = {"-" + part.text, -part.value};
    return part;
}

Calculation RandomCalculations::Sum(int depth)
{
    // The sign applies to the whole product, so "-2**2" is expected to be -4, not 4.
    Calculation sum = Signed(Product(depth));
    for (int more = UpTo(2); more > 0; --more) {
        const bool isAdded = UpTo(1);
        const Calculation next = Signed(Product(depth));
        const double value = isAdded ? sum.value + next.value : sum.value - next.value;
        Check(value, next.value);
        sum = {sum.text + (isAdded ? " + " : " - ") + next.text, value};
    }
    return sum;
}

Calculation RandomCalculations::Product(int depth)
{
    Calculation product = Power(depth);
    for (int more = UpTo(3); more > 0; --more) {
        const bool isTimes = UpTo(1);
        const Calculation next = Signed(Power(depth));
        const double value = isTimes ? product.value * next.value : product.value / next.value;
        Check(value);
        product = {product.text + (isTimes ? "*" : "/") + next.text, value};
    }
    return product;
}

Calculation RandomCalculations::Power(int depth)
{
    Calculation power = Value(depth);
    // Powers are joined from the left, too: "2**3**2" counts as 8**2 = 64, not 2**9.
    for (int more = std::max(0, UpTo(5) - 3); more > 0; --more) {
        // Exponents are whole because a negative base in brackets has no real value for most
        // broken ones.
        const int whole = UpTo(3);
        const Calculation exponent = Signed({std::to_string(whole), double(whole)});
        const double value = std::pow(power.value, exponent.value);
        Check(value);
        power = {power.text + "**" + exponent.text, value};
    }
    return power;
}

Calculation RandomCalculations::Value(int depth)
{
    // The depth is tested first: at 0 only plain numbers are left, and nothing is drawn for
    // brackets.
    if (depth > 0 && UpTo(3) == 0) {
        const Calculation inside = Sum(depth - 1);
        return {"(" + inside.text + ")", inside.value};
    }
    const int whole = UpTo(12);
    if (UpTo(2)) return {std::to_string(whole), double(whole)};
    // A quarter is exact in binary, so the text and the double start out equal.
    return {std::to_string(whole) + ".25", whole + 0.25};
}

std::string RandomCalculations::Step()
{
    do {
        isClear_ = true;
        last_ = Sum(2);
    } while (!isClear_);
    CommandLine line;
    line.text = last_.text.c_str();
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarIZebParm_var result = Evaluate(line);
    const bool isSet = result && result->IsSet();
    // NaN fails the comparison below, so a missing or unset result is reported as a difference.
    const double value = isSet ? result->Value()->AsReal() : std::nan("");
    // The tolerance is relative, so an expected 0 has to be met exactly.
    if (std::abs(value - last_.value) <= 1e-6 * std::abs(last_.value)) return {};
    return std::to_string(value) + " instead of " + std::to_string(last_.value) + "\n";
}
} // namespace

TEST(Calculation, GivesWhatItsPartsGive)
{
    QarZebEngine::Init(NULL_var);
    RunRandomSeries<RandomCalculations>({3, 100}, {50, 500});
    QarZebEngine::End();
}
