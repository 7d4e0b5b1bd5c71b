#include "Allocations.h"
#include "BuiltinCall.h"
#include "QarZebEngine.h"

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
        const QarIZebTerm_var loop =
            forms.For(counter, IsLess(counter, Constant(3.0)), Assign(width, Sum(width, Constant(0.001))), 1);
        const QarIZebTerm_var block = With(forms.Bloc(), {Assign(width, load), Assign(counter, Constant(0)), loop});
        const QarIZebTerm_var rule = With(forms.IfThenElse(QarZebMethodDictionary::IfThen), {isBetween, block});

        const auto run = [&](double value) {
            load->Result()->Valuate(value);
            const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
            rule->Eval(&context);
        };
        run(2);
        const long before = Allocations();
        for (int i = 0; i < 100; ++i) run(i);
        EXPECT_EQ(Allocations(), before);
        EXPECT_DOUBLE_EQ(Value(width), 49.003);
    }
    QarZebEngine::End();
}

TEST(EvaluationAllocation, OperatorsOnNumbersAllocateNothing)
{
    QarZebEngine::Init(NULL_var);
    {
        const QarIZebParm_var a = Values().CreateReal("a", 1), length = Values().CreateLength("L", 1);
        const QarIZebTerm_var formulas[] = {
            Binary("-", Binary("*", Of(a), Of(length)), Binary("/", Minus(Of(a)), Binary("**", Of(length), Of(a)))),
            Binary("<=", Binary("+", Constant(1), Constant(2)), Of(a)),
            Binary("==", Of(length), Binary("*", Of(a), Constant(1))),
            Builtin(QarIZebSignature::FunctionMode, "sqrt", {Of(a)}),
        };
        const auto run = [&](double value) {
            a->Valuate(value);
            const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
            for (const QarIZebTerm_var& formula : formulas) formula->Eval(&context);
        };
        run(2);
        const long before = Allocations();
        for (int i = 1; i < 100; ++i) run(i);
        EXPECT_EQ(Allocations(), before);
    }
    QarZebEngine::End();
}
