/*
 * Evaluates calls of the built-in math functions and compares either the value or the error
 * message they end with. Each row of a table becomes a term through Function, which the helpers
 * then evaluate: Number reads the result as a real, ErrorOf catches the error and returns its
 * text. The first test covers inputs that have a value, the second those that end in an error.
 */
#include "BuiltinCall.h"
#include "QarDuvEvaluationError.h"
#include "QarMathConstants.h"

#include <cmath>
#include <limits>
#include <vector>

using namespace Tree;

namespace
{
constexpr double infinity = std::numeric_limits<double>::infinity();

QarIZebTerm_var Function(const char* name, std::initializer_list<QarIZebTerm_var> operands)
{
    return Builtin(QarIZebSignature::FunctionMode, name, operands);
}

double Number(const QarIZebTerm_var& call) { return Evaluate(call)->Value()->AsReal(); }

// The message that the evaluation ends with.
std::string ErrorOf(const QarIZebTerm_var& call)
{
    try {
        Evaluate(call);
    } catch (const QarError::ThrowSmartPtr& error) {
        return error.operator->()->GetNLSMessage().CastToCharPtr();
    }
    // A call that does give a value ends here. No expected message is a part of "none", so such a
    // row fails in the test instead of passing unnoticed.
    return "none";
}
} // namespace

TEST(MathFunctions, GiveTheirValues)
{
    // Several rows fix how rounding noise is treated. In doubles the cosine of QarPI / 2 is about
    // 6e-17, yet exactly 0 is expected; 2.000000001 has the ceiling 2 and 2.999999999 the floor 3,
    // because they count as the whole number beside them. For asinh of -1e9 the textbook formula
    // log(x + sqrt(x * x + 1)) would add up to log(0), so the row demands a better one.
    const struct {
        const char* name;
        double x, expected;
    } cases[] = {
        {"cos", QarPI / 2, 0},
        {"cos", QarPI, -1},
        {"sin", QarPI, 0},
        {"sin", QarPI / 6, 0.5},
        {"tan", QarPI / 4, 1},
        {"sqrt", 2.25, 1.5},
        {"asin", 1, QarPI / 2},
        {"asin", 1e-8, 0},
        {"acos", -1, QarPI},
        {"atan", 1, QarPI / 4},
        {"sinh", 1, 1.1752011936438014},
        {"cosh", 1, 1.5430806348152437},
        {"tanh", 1, 0.7615941559557649},
        {"asinh", -1e9, -21.416413017506358},
        {"acosh", 2, 1.3169578969248166},
        {"atanh", 0.5, 0.5493061443340549},
        {"log", 1000, 3},
        {"log", 0, -infinity},
        {"ln", 1, 0},
        {"exp", 1, 2.718281828459045},
        {"abs", -3.5, 3.5},
        {"ceil", 2.1, 3},
        {"ceil", 2.000000001, 2},
        {"floor", 2.9, 2},
        {"floor", 2.999999999, 3},
        {"round", 2.5, 3},
        {"round", -2.5, -3},
        {"round", 2.49, 2},
        {"round", 2.4999999995, 3},
        {"int", 2.7, 2},
        {"int", -2.7, -2},
        {"int", 2.9999999999999, 3},
        {"int", 2147483647, 2147483647},
    };
    // The comparison allows four units in the last place, which is far too little to take 6e-17
    // for 0. Equal infinities pass, as log of 0 needs.
    for (const auto& row : cases)
        EXPECT_DOUBLE_EQ(Number(Function(row.name, {Constant(row.x)})), row.expected) << row.name << " " << row.x;
    EXPECT_TRUE(Evaluate(Function("not", {Constant(QarZeb::False)}))->Value()->AsBoolean());
    EXPECT_FALSE(Evaluate(Function("not", {Constant(QarZeb::True)}))->Value()->AsBoolean());
}

TEST(MathFunctions, TellWhyThereIsNoValue)
{
    // A variable of a type but without a value, to see what functions do with such an operand.
    const QarIZebFvar_var unset = Local("x", QarParmDictionary::RealType);
    // The limits lie next to values that the first test accepts: int takes 2147483647 but not
    // 2147483648, and log takes 0 but not -1. The tangent of QarPI / 2 must fail too, although the
    // standard library would return a huge finite number.
    const struct {
        QarIZebTerm_var call;
        const char* message;
    } cases[] = {
        {Function("sqrt", {Constant(-1.0)}), "outside the domain of the function sqrt"},
        {Function("asin", {Constant(1.0000001)}), "outside the domain of the function asin"},
        {Function("acos", {Constant(-2.0)}), "outside the domain of the function acos"},
        {Function("log", {Constant(-1.0)}), "outside the domain of the function log"},
        {Function("ln", {Constant(-1.0)}), "outside the domain of the function ln"},
        {Function("tan", {Constant(QarPI / 2)}), "Division by zero"},
        {Function("mod", {Constant(5.0), Constant(0)}), "Division by zero"},
        {Function("sin", {unset}), "isn't set"},
        {Function("int", {unset}), "int got a value that isn't set"},
        {Function("min", {Constant(1.0), unset}), "Min got a value that isn't set"},
        {Function("int", {Constant(2147483648.0)}), "too large for an integer"},
        {Function("int", {Constant(std::nan(""))}), "too large for an integer"},
    };
    for (const auto& row : cases) {
        const std::string error = ErrorOf(row.call);
        EXPECT_NE(error.find(row.message), std::string::npos) << error;
    }
}
