/*
 * Evaluates built-in mathematical functions as terms and checks results, errors and random
 * numbers. Many tests evaluate the same term more than once, because a term keeps its result and
 * must neither give an old one after a failure nor differ from a newly built term.
 */
#include "BuiltinCall.h"
#include "QarErrorScope.h"
#include "QarMathConstants.h"
#include "QarRandom.h"

#include <array>

using namespace Tree;

namespace
{
QarIZebTerm_var Function(const char* name, std::initializer_list<QarIZebTerm_var> operands)
{
    return Builtin(QarIZebSignature::FunctionMode, name, operands);
}

// The message that the evaluation ends with.
std::string ErrorOf(const QarIZebTerm_var& call)
{
    try {
        Evaluate(call);
    } catch (const QarError::ThrowSmartPtr& error) {
        return error.operator->()->GetNLSMessage().CastToCharPtr();
    }
    return "none";
}
} // namespace

TEST(MathFunctions, GiveTheSameOnTheShortWay)
{
    const QarIZebFvar_var x = Local("x", QarParmDictionary::RealType);
    const char* const names[] = {"cos",   "tan",   "sin", "sqrt", "asin", "acos", "atan", "sinh",  "cosh", "tanh",
                                 "asinh", "atanh", "log", "ln",   "exp",  "abs",  "ceil", "floor", "round"};
    for (const char* name : names) {
        // Built once and evaluated for all the values, while the fresh term below is new each
        // time. The results are compared exactly, without tolerance.
        const QarIZebTerm_var repeated = Function(name, {x});
        // These lie between 0 and 1, where all the functions above are defined, including asin,
        // atanh and the logarithms.
        for (const double value : {0.9, 1e-9, 0.4999999999}) {
            x->Result()->Valuate(value);
            const QarIZebTerm_var fresh = Function(name, {x});
            EXPECT_EQ(Evaluate(repeated)->Value()->AsReal(), Evaluate(fresh)->Value()->AsReal()) << name << value;
        }
        x->Unset();
        EXPECT_NE(ErrorOf(repeated), "none") << name;
    }
}

TEST(MathFunctions, ForgetWhatTheyGaveBeforeAnError)
{
    const QarIZebParm_var x = Values().CreateReal("x", 1), n = Values().CreateInteger("n", 1);
    const QarIZebTerm_var one = Constant(1.0);
    const QarIZebTerm_var calls[] = {Function("sqrt", {Of(x)}), Function("int", {Of(x)}),
                                     Function("LinearInterpolation", {one, one, Of(x)}), Function("mod", {one, Of(n)})};
    for (const QarIZebTerm_var& call : calls) EXPECT_TRUE(Evaluate(call)->IsSet());
    // The functions of x lose their operand and mod gets a divisor of 0, so all the calls that
    // succeeded above now fail.
    x->Unset();
    n->Valuate(0);
    // Within this scope a failing call returns instead of throwing, so its result can be looked
    // at.
    const QarErrorScope scope(QarErrorScope::Forget);
    for (const QarIZebTerm_var& call : calls) EXPECT_FALSE(Evaluate(call)->IsSet()) << call->Show().CastToCharPtr();
}

TEST(MathFunctions, GiveAHugeNumberWhereATangentHasNone)
{
    const QarIZebTerm_var call = Function("tan", {Constant(-QarPI / 2)});
    EXPECT_NE(ErrorOf(call), "none");
    // The error is reported and there is a result all the same, with the sign of the side it lies
    // on.
    EXPECT_EQ(Value(call), -1e9);
}

// Only the run tells what an item of a list is.
TEST(MathFunctions, TakeNoTextForANumber)
{
    // With an undefined type the terms can be built, and the operand is checked when they are
    // evaluated.
    const QarIZebFvar_var item = Local("item", QarZebContext::UndefinedType);
    const QarIZebTerm_var calls[] = {Function("sin", {item}), Function("int", {item}), Function("not", {item}),
                                     Function("max", {Constant(1.0), Constant(2.0), item})};
    item->Valuate(Values().Bind(1.5));
    for (const QarIZebTerm_var& call : calls) EXPECT_EQ(ErrorOf(call), "none");
    // The text reads like the number accepted before, but it isn't converted.
    item->Valuate(Values().Bind(QarUnicodeString("1.5")));
    for (const QarIZebTerm_var& call : calls)
        EXPECT_NE(ErrorOf(call).find("A value of type String doesn't fit"), std::string::npos) << ErrorOf(call);
    EXPECT_EQ(Evaluate(Function("ToString", {item}))->Content(), "1.5");
}

TEST(RandomNumbers, EachEvaluationHasASeriesOfItsOwnUnlessItSetsTheSeed)
{
    const auto draw = [](std::initializer_list<QarIZebTerm_var> before) {
        // One context serves the whole series, so a seed set by the terms in front applies to the
        // four draws after it.
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        for (const QarIZebTerm_var& call : before) call->Eval(&context);
        std::array<double, 4> numbers;
        for (double& number : numbers) {
            const QarIZebTerm_var call = Function("Rand", {});
            call->Eval(&context);
            number = Value(call);
        }
        return numbers;
    };
    QarSRand(5);
    const auto one = draw({});
    QarSRand(5);
    // Seeding the generator from outside with the same number doesn't repeat the series, but SRand
    // within the evaluation does.
    EXPECT_NE(draw({}), one);
    EXPECT_NE(one[0] + one[1], one[2] + one[3]);
    const QarIZebTerm_var seed = Function("SRand", {Constant(5)});
    EXPECT_EQ(draw({seed}), draw({seed}));
}
