/*
 * Evaluates operators on constants, variables without a value and nested calls, and compares the
 * results as the texts a user would see. The helpers build operands, and Shown evaluates a call
 * and turns its value into text. One test covers arithmetic and comparisons of numbers, the other
 * texts, including those joined with quantities.
 */
#include "BuiltinCall.h"
#include "QarDuvErrorManager.h"

using namespace Tree;

namespace
{
QarIZebTerm_var Text(const char* text)
{
    return Nodes().CreateConstant(Values().Bind(QarUnicodeString(text)), "", QarZeb::False);
}
QarIZebTerm_var Unset(const QarIZebType_var& type) { return Local("u", type); }
std::string Shown(const QarIZebTerm_var& call) { return Evaluate(call)->Content().CastToCharPtr(); }
} // namespace

TEST(Operator, ComputesNumbers)
{
    const auto real = [](double value) { return Constant(value); };
    const auto integer = [](int value) { return Constant(value); };
    constexpr int smallest = std::numeric_limits<int>::min();
    // Reals that differ by rounding noise count as equal: 0.3 - 0.1 - 0.2 is about -2.8e-17 in
    // doubles but shows as 0, and 1.000000001 isn't greater than 1. Integers wrap around at 32
    // bits, so 65536 * 65536 = 2^32 gives 0 and the smallest one is its own negative. Dividing two
    // integers gives a real, 0.25 for 1 / 4.
    const struct {
        QarIZebTerm_var call;
        const char* result;
    } cases[] = {
        {Binary("**", integer(2), integer(10)), "1024"},
        {Binary("**", real(-2), real(-2)), "0.25"},
        {Binary("**", real(0), real(0)), "1"},
        {Binary("-", Binary("-", real(0.3), real(0.1)), real(0.2)), "0"},
        {Binary("-", Binary("+", real(0.1), real(0.2)), real(0.3)), "0"},
        {Binary("+", real(1), integer(2)), "3"},
        {Binary("/", integer(1), integer(4)), "0.25"},
        {Binary("+", integer(2147483647), integer(1)), "-2147483648"},
        {Binary("*", integer(65536), integer(65536)), "0"},
        {Minus(integer(smallest)), "-2147483648"},
        {Minus(real(1.5)), "-1.5"},
        {Binary(">", real(1.000000001), real(1)), "false"},
        {Binary(">=", real(1), real(1.000000001)), "true"},
        {Binary("<", real(1), real(1.000000001)), "false"},
        {Binary("<", real(1), real(1.1)), "true"},
        {Binary("<=", integer(3), integer(2)), "false"},
        {Binary("==", real(1), real(1.000000001)), "true"},
        {Binary("<>", integer(1), real(2)), "true"},
    };
    for (const auto& [call, result] : cases) {
        // The second time on the short way.
        for (int i = 0; i < 2; ++i) EXPECT_EQ(Shown(call), result) << call->Show().CastToCharPtr();
    }
}

TEST(Operator, ComparesAndJoinsTexts)
{
    // Comparing accepts a text without a value: it differs from "abc" and equals another unset
    // one, with no error.
    const QarIZebTerm_var nothing = Unset(QarParmDictionary::StringType);
    EXPECT_EQ(Shown(Binary("+", Text("abc"), Text("def"))), "abcdef");
    EXPECT_EQ(Shown(Binary("==", Text("abc"), Text("abc"))), "true");
    EXPECT_EQ(Shown(Binary("<>", Text("abc"), nothing)), "true");
    EXPECT_EQ(Shown(Binary("==", nothing, nothing)), "true");
    // A joined quantity appears with its unit, 0.02 as 20mm, and a product with a plain number
    // keeps that unit.
    EXPECT_EQ(Shown(Binary("+", Text("L = "), Quantity("Length", 0.02))), "L = 20mm");
    EXPECT_EQ(Shown(Binary("+", Text("2L = "), Binary("*", Constant(2), Quantity("Length", 0.02)))), "2L = 40mm");
}
