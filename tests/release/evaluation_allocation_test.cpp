/*
 * Evaluates trees built by hand, rather than read from text, and expects repeated evaluation to
 * allocate nothing. Each test starts the engine, builds its terms, runs them twice as preparation,
 * and then counts over about a hundred runs with changing input. The terms live in an inner block,
 * so that their handles are gone before the engine ends.
 */
#include "Allocations.h"
#include "BuiltinCall.h"
#include "QarZebEngine.h"

#include <cmath>

using namespace Tree;

// A rule on numbers: conditions, connectives, a block, a loop and assignments.
TEST(EvaluationAllocation, OrdinaryRulesAllocateNothing)
{
    QarZebEngine::Init(NULL_var);
    {
        const QarZebTermFactory& forms = QarZebTermFactory::myFactory_;
        const QarIZebFvar_var load = Local("Load", QarParmDictionary::RealType),
                              width = Local("Width", QarParmDictionary::LengthType),
                              counter = Local("i", QarParmDictionary::IntegerType);
        const QarIZebTerm_var isBetween =
            With(forms.And(), {IsLess(Constant(1.0), load), IsLess(load, Constant(50.0))});
        // The counter takes the values 0, 1 and 2, so the body runs three times and adds 0.003 to
        // the width.
        const QarIZebTerm_var loop =
            forms.For(counter, IsLess(counter, Constant(3.0)), Assign(width, Sum(width, Constant(0.001))), 1);
        const QarIZebTerm_var block = With(forms.Bloc(), {Assign(width, load), Assign(counter, Constant(0)), loop});
        const QarIZebTerm_var rule = With(forms.IfThenElse(QarZebMethodDictionary::IfThen), {isBetween, block});

        const auto run = [&](double value) {
            // The input goes straight into the value that the local variable holds, so the same
            // tree serves each run.
            load->Result()->Valuate(value);
            const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
            rule->Eval(&context);
        };
        for (int i = 0; i < 2; ++i) run(2); // makes the values, then the list of steps
        const long before = Allocations();
        for (int i = 0; i < 100; ++i) run(i);
        EXPECT_EQ(Allocations(), before);
        // Runs with 2 to 49 pass the condition, and those from 50 on leave the width alone. The
        // last to write it is 49: 49 + 3 * 0.001 = 49.003.
        EXPECT_DOUBLE_EQ(Value(width), 49.003);
    }
    QarZebEngine::End();
}

TEST(EvaluationAllocation, OperatorsOnNumbersAllocateNothing)
{
    QarZebEngine::Init(NULL_var);
    {
        const QarIZebParm_var a = Values().CreateReal("a", 1), length = Values().CreateLength("L", 1);
        // Between them the formulas use arithmetic, a negation, a power and comparisons, on plain
        // numbers and on a length. L stays 1, so the divisor L**a is 1 for each value of a.
        const QarIZebTerm_var formulas[] = {
            Binary("-", Binary("*", Of(a), Of(length)), Binary("/", Minus(Of(a)), Binary("**", Of(length), Of(a)))),
            Binary("<=", Binary("+", Constant(1), Constant(2)), Of(a)),
            Binary("==", Of(length), Binary("*", Of(a), Constant(1))),
        };
        const auto run = [&](double value) {
            a->Valuate(value);
            const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
            for (const QarIZebTerm_var& formula : formulas) formula->Eval(&context);
        };
        for (int i = 0; i < 2; ++i) run(2); // makes the values, then the list of steps
        const long before = Allocations();
        for (int i = 1; i < 100; ++i) run(i);
        EXPECT_EQ(Allocations(), before);
    }
    QarZebEngine::End();
}

TEST(EvaluationAllocation, MathematicalFunctionsAllocateNothing)
{
    QarZebEngine::Init(NULL_var);
    {
        const QarIZebFvar_var x = Local("x", QarParmDictionary::RealType);
        const QarIZebTerm_var half = Constant(0.5);
        const auto function = [](const char* name, std::initializer_list<QarIZebTerm_var> operands) {
            return Builtin(QarIZebSignature::FunctionMode, name, operands);
        };
        // The check at the end picks the second entry by its index, so new calls belong behind it.
        // Some calls take the same operand twice, and one takes none.
        const QarIZebTerm_var calls[] = {function("sin", {x}),
                                         function("sqrt", {function("abs", {x})}),
                                         function("round", {x}),
                                         function("mod", {x, Constant(3)}),
                                         function("int", {x}),
                                         function("min", {x, half, x}),
                                         function("max", {x, half}),
                                         function("LinearInterpolation", {half, x, half}),
                                         function("SRand", {Constant(3)}),
                                         function("Rand", {}),
                                         function("CubicInterpolation", {half, x, half})};
        const auto run = [&](double value) {
            x->Result()->Valuate(value);
            const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
            for (const QarIZebTerm_var& call : calls) call->Eval(&context);
        };
        for (int i = 0; i < 2; ++i) run(2); // makes the values, then the list of steps
        const long before = Allocations();
        for (int i = 0; i < 100; ++i) run(i);
        EXPECT_EQ(Allocations(), before);
        // This is sqrt(abs(x)), and the last run has left x at 99.
        EXPECT_DOUBLE_EQ(Value(calls[1]), std::sqrt(99));
    }
    QarZebEngine::End();
}
