/*
 * Computes the arithmetic and comparison operators on integers and reals, and tells why a power is
 * undefined. A constant table holds one row per operator id; QarZebNumberOperator::Of finds the
 * row, and the caller picks one of its functions. One takes parameter values and reports an
 * undefined case by false, one takes plain doubles and answers NaN instead, and one serves
 * operands without a value. The first two are built from the same lambda, so a change to an
 * operator reaches both.
 */
#include "QarZebNumberOperators.h"

#include "QarZebInst.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace
{
using Id = QarZebEvaluatorBase::Id;

template <class Number>
Number Read(const QarIZebInst& value)
{
    if constexpr (std::same_as<Number, int>)
        return value.AsInteger();
    else
        return value.AsReal();
}
// Gives the plain doubles the same split, so that an integer operator computes in int there too
// and wraps like the other way.
template <class Number>
Number Read(double value)
{
    if constexpr (std::same_as<Number, int>)
        return QarZebInst::IntegerOf(value);
    else
        return value;
}

void Write(QarIZebParm& result, double value) { result.Valuate(value); }
void Write(QarIZebParm& result, int value) { result.Valuate(value); }
void Write(QarIZebParm& result, bool value) { result.Valuate(QarZeb::Boolean(value)); }

constexpr auto always = [](auto, auto) { return true; };

// Both functions are lambdas without captures, made where they are called.
template <class Compute, class IsDefined, class Result, class Number>
constexpr QarZebNumberOperator Row(Id id, Result (*)(Number, Number))
{
    // Compute and IsDefined come in as types and are built inside the lambdas, which therefore
    // capture nothing and convert to the plain function pointers of the row. The unnamed parameter
    // serves to deduce Result and Number.
    return {id,
            [](const QarIZebInst& first, const QarIZebInst& second, QarIZebParm& result) {
                const Number a = Read<Number>(first), b = Read<Number>(second);
                if (!IsDefined()(a, b)) return false;
                Write(result, Compute()(a, b));
                return true;
            },
            [](double first, double second) {
                const Number a = Read<Number>(first), b = Read<Number>(second);
                // A double leaves no room for a separate failure flag, so NaN marks the undefined
                // case: 1 / 0 fails isQuotient and gives NaN, not infinity.
                return IsDefined()(a, b) ? double(Compute()(a, b)) : std::numeric_limits<double>::quiet_NaN();
            },
            [](QarIZebParm& result) {
                // A comparison with an unset operand is false; the arithmetic operators leave the
                // result as it was.
                if constexpr (std::same_as<Result, bool>) Write(result, false);
            }};
}
template <class Compute, class IsDefined = decltype(always)>
constexpr QarZebNumberOperator On(Id id, Compute compute, IsDefined = always)
{
    // The unary plus turns the lambda into a function pointer, from which Row deduces its types: a
    // > b on two ints gives Result bool and Number int.
    return Row<Compute, IsDefined>(id, +compute);
}

// Integers wrap around.
int Wrapped(std::int64_t value) { return static_cast<int>(static_cast<std::uint32_t>(value)); }

// Reals within this tolerance count as equal, and their difference as 0.
bool AreClose(double a, double b) { return QarZebValueServices::RelativeCompare(a, b, 1e-8) != 0; }

constexpr auto isQuotient = [](double, double b) { return !QarZebValueServices::AbsoluteCompare(b, 0, 1e-99); };
constexpr auto isPower = [](double a, double b) { return !QarZebPowerError::Of(a, b); };

// Squares and cubes are what formulas are full of, and the library's function takes long.
constexpr auto power = [](double base, double exponent) {
    if (exponent == 2) return base * base;
    if (exponent == 3) return base * base * base;
    if (exponent == 4) return base * base * (base * base);
    return std::pow(base, exponent);
};

// The integer rows widen to 64 bits before they compute, so 2147483647 + 1 is first 2147483648 and
// then wraps to -2147483648. The real sum compares a with -b, since a + b vanishes when these two
// are close. Strict real comparisons leave close values out and the others let them in, so exactly
// one of "greater" and "not greater" holds for ordinary numbers.
constexpr QarZebNumberOperator Operators[] = {
    On(Id::Power, power, isPower),
    On(Id::AddIntegers, [](int a, int b) { return Wrapped(std::int64_t{a} + b); }),
    On(Id::AddReals, [](double a, double b) { return AreClose(a, -b) ? 0.0 : a + b; }),
    On(Id::SubtractIntegers, [](int a, int b) { return Wrapped(std::int64_t{a} - b); }),
    On(Id::SubtractReals, [](double a, double b) { return AreClose(a, b) ? 0.0 : a - b; }),
    On(Id::NegateInteger, [](int a, int) { return Wrapped(-std::int64_t{a}); }),
    On(Id::NegateReal, [](double a, double) { return -a; }),
    On(Id::MultiplyIntegers, [](int a, int b) { return Wrapped(std::int64_t{a} * b); }),
    On(Id::MultiplyReals, [](double a, double b) { return a * b; }),
    On(
        Id::Divide, [](double a, double b) { return a / b; }, isQuotient),
    On(Id::GreaterIntegers, [](int a, int b) { return a > b; }),
    On(Id::GreaterReals, [](double a, double b) { return a > b && !AreClose(a, b); }),
    On(Id::NotLessIntegers, [](int a, int b) { return a >= b; }),
    On(Id::NotLessReals, [](double a, double b) { return a > b || AreClose(a, b); }),
    On(Id::LessIntegers, [](int a, int b) { return a < b; }),
    On(Id::LessReals, [](double a, double b) { return a < b && !AreClose(a, b); }),
    On(Id::NotGreaterIntegers, [](int a, int b) { return a <= b; }),
    On(Id::NotGreaterReals, [](double a, double b) { return a < b || AreClose(a, b); }),
};
} // namespace

const QarZebNumberOperator* QarZebNumberOperator::Of(Id id)
{
    const auto* found = std::ranges::find(Operators, id, &QarZebNumberOperator::id);
    return found == std::end(Operators) ? nullptr : found;
}

const QarZebPowerError* QarZebPowerError::Of(double base, double exponent)
{
    static constexpr QarZebPowerError
        zeroToNegativeInteger = {"OperatorPowErrorCase1",
                                 "Error in ** operator (base taken to a specified power): the base has to be different "
                                 "from zero if the exponent is a negative integer."},
        negativeToReal = {"OperatorPowErrorCase2", "Error in ** operator (base taken to a specified power): the base "
                                                   "has to be positive if the exponent is a positive real."},
        notPositiveToNegativeReal = {"OperatorPowErrorCase3",
                                     "Error in ** operator (base taken to a specified power): the base has to be "
                                     "positive (excluding 0) if the exponent is a negative real."};
    if (base > 0) return nullptr;
    // Whole exponents are settled here, so the lines below see fractions: 0 ** -2 gets the first
    // error, while (-2) ** 3 and 0 ** 0 exist.
    if (exponent == std::floor(exponent)) return exponent < 0 && base == 0 ? &zeroToNegativeInteger : nullptr;
    // (-8) ** 0.5 is refused but 0 ** 0.5 exists; with a negative fraction such as -0.5, a zero
    // base is refused too.
    if (exponent > 0) return base < 0 ? &negativeToReal : nullptr;
    return &notPositiveToNegativeReal;
}
