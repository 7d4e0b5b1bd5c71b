/*
 * Tests the operators for numbers and texts: their results, their errors and what happens to
 * operands without a value. Most tests build a term, evaluate it and compare the content of the
 * result as text, so the way a number is written is checked along with its value. The last test
 * goes past the terms and runs evaluators directly by their numbers.
 */
#include "BuiltinCall.h"
#include "QarDuvErrorManager.h"
#include "QarZebEvaluatorBase.h"
#include "QarZebEvaluatorMath.h"
#include "QarZebRaiseExc.h"

using namespace Tree;

namespace
{
QarIZebTerm_var Text(const char* text)
{
    return Nodes().CreateConstant(Values().Bind(QarUnicodeString(text)), "", QarZeb::False);
}
std::string Shown(const QarIZebTerm_var& call) { return Evaluate(call)->Content().CastToCharPtr(); }
} // namespace

TEST(Operator, ComputesNumbers)
{
    const auto real = [](double value) { return Constant(value); };
    const auto integer = [](int value) { return Constant(value); };
    // The smallest int has no positive counterpart in an int, so its negation has to come out as a
    // wider number.
    constexpr int smallest = std::numeric_limits<int>::min();
    // Whole numbers must not wrap around or be cut off: 65536 * 65536 gives 4294967296, and 1 / 4
    // gives 0.25. Differences that come only from rounding count as 0: 0.3 - 0.1 - 0.2 leaves
    // about -2.8e-17 in doubles. Comparisons have the same tolerance, so 1.000000001 equals 1,
    // while 1.1 is greater.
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
        {Binary("+", integer(2147483647), integer(1)), "2147483648"},
        {Binary("*", integer(65536), integer(65536)), "4294967296"},
        {Minus(integer(smallest)), "2147483648"},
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

// All of them together would be longer than any memory.
TEST(Operator, TheBeginningsOfALongTextAreNotKept)
{
    // Held in a variable so that its own result can be looked at after the longer text was built.
    const QarIZebTerm_var beginning = Binary("+", Text("a"), Text("b"));
    EXPECT_EQ(Shown(Binary("+", beginning, Text("c"))), "abc");
    // If each beginning stayed, a sum of 1,000 single letters would hold about 500,000 letters in
    // its partial results.
    EXPECT_FALSE(beginning->Result()->IsSet());
}

TEST(Operator, ErrorTellsWhyAndLeavesASafeResult)
{
    // A division by zero still gives a number with the sign of the left side, and 0 for 0 / 0;
    // 1e-100 already counts as zero. A power without a real result stays unset. For -1 and -0.5
    // the negative exponent decides the message, not the rule about whole powers.
    const struct {
        const char* name;
        double left, right;
        const char *error, *result;
    } cases[] = {
        {"**", 0, -1, "0 can't be raised to a negative power.", "<unset>"},
        {"**", -8, 0.5, "A negative number can only be raised to a whole power.", "<unset>"},
        {"**", -1, -0.5, "Only a number above 0 can be raised to a negative power that isn't whole.", "<unset>"},
        {"/", 5, 0, "Division by zero.", "1e+09"},
        {"/", -5, 1e-100, "Division by zero.", "-1e+09"},
        {"/", 0, 0, "Division by zero.", "0"},
    };
    for (const auto& [name, left, right, error, result] : cases) {
        const QarErrorScope scope(QarErrorScope::Forget);
        const QarIZebTerm_var call = Binary(name, Constant(left), Constant(right));
        // The term is built by hand and not read from a text, so the line that the error must name
        // is set here.
        call->SetLineno(3);
        EXPECT_EQ(Shown(call), result) << call->Show().CastToCharPtr();
        const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
        ASSERT_EQ(errors.size(), 1);
        const QarUnicodeString text = errors[0]->ToString();
        EXPECT_GE(text.SearchSubString(error), 0) << text.CastToCharPtr();
        EXPECT_GE(text.SearchSubString("Line 3: "), 0) << text.CastToCharPtr();
    }
}

TEST(Operator, UnsetOperandGivesNothing)
{
    const QarIZebParm_var x = Values().CreateReal("x", 1);
    const QarIZebTerm_var sum = Binary("+", Binary("+", Of(x), Constant(1.0)), Constant(1.0)),
                          text = Binary("+", Text("x = "), Of(x)), less = Binary("<", Of(x), Constant(2.0));
    // Gives every call a result while x still has a value, so the checks after Unset show that old
    // results don't survive.
    for (const QarIZebTerm_var& call : {sum, text, less}) Evaluate(call);
    EXPECT_EQ(Shown(sum), "3");
    x->Unset();
    EXPECT_EQ(Shown(sum), "<unset>");
    EXPECT_EQ(Shown(text), "<unset>");
    // A comparison answers false for a missing operand, whereas sums and texts become unset.
    EXPECT_EQ(Shown(less), "false");
}

// Other libraries make evaluators by these numbers.
TEST(Operator, IsFoundByItsNumber)
{
    const auto run = [](const QarIZebEvaluator_var& evaluator, const QarIZebParm_var& a, const QarIZebParm_var& b) {
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        // Do writes into this parameter, so the 0 is replaced by whatever the evaluator computes.
        const QarIZebParm_var result = Values().CreateReal("", 0);
        QarListValQarBaseUnknown_var arguments = {a, b};
        evaluator->Do(&arguments, result, &context);
        return result->Value()->AsReal();
    };
    // The numbers are written out instead of the names of the enum on purpose: if the enum were
    // renumbered, code using the names would still compile and pass, while these checks would
    // fail.
    const auto operation = [](int id) { return QarMake<QarZebEvaluatorBase>(QarZebEvaluatorBase::Id(id)); };
    const auto function = [](int id) { return QarMake<QarZebEvaluatorMath>(QarZebEvaluatorMath::Id(id)); };
    const QarIZebParm_var seven = Values().CreateReal("", 7), two = Values().CreateInteger("", 2),
                          text = Values().CreateString("", "abcabc"), part = Values().CreateString("", "c");
    EXPECT_EQ(run(operation(13), seven, two), 3.5);
    EXPECT_EQ(run(operation(24), text, part), 2);
    EXPECT_EQ(run(function(19), seven, two), 1);
    // A number that can't be run has to raise an exception instead of quietly returning the
    // prepared 0.
    EXPECT_THROW(run(operation(28), seven, two), QarZebAssertFailed::ThrowSmartPtr);
    EXPECT_THROW(run(function(17), seven, two), QarZebAssertFailed::ThrowSmartPtr);
}
