// Formulas as they are evaluated again and again while somebody drags a value, beside muParser.

#include "BuiltinCall.h"
#include "QarZebEngine.h"

#include <benchmark/benchmark.h>
#include <muParser.h>

using namespace Tree;

namespace
{
constexpr double B = 3, C = 1.5;

struct Formula {
    const char* name;
    QarIZebTerm_var (*tree)(const QarIZebTerm_var& a, const QarIZebTerm_var& b, const QarIZebTerm_var& c);
    const char* text; // for muParser
};

QarIZebTerm_var Linear(const QarIZebTerm_var& a, const QarIZebTerm_var& b, const QarIZebTerm_var&)
{
    return Binary("+", Binary("*", a, b), Constant(1));
}

QarIZebTerm_var Root(const QarIZebTerm_var& a, const QarIZebTerm_var& b, const QarIZebTerm_var&)
{
    const QarIZebTerm_var squares = Binary("+", Binary("*", a, a), Binary("*", b, b));
    return Builtin(QarIZebSignature::FunctionMode, "sqrt", {squares});
}

QarIZebTerm_var Powers(const QarIZebTerm_var& a, const QarIZebTerm_var& b, const QarIZebTerm_var& c)
{
    const auto term = [](double factor, const QarIZebTerm_var& base, int exponent) {
        return Binary("*", Constant(factor), Binary("**", base, Constant(exponent)));
    };
    return Binary("+", Binary("+", term(1.1, a, 2), term(2.2, b, 3)), term(3.3, c, 4));
}

constexpr Formula Formulas[] = {
    {"Linear", &Linear, "a*b+1"},
    {"Root", &Root, "sqrt(a*a+b*b)"},
    {"Powers", &Powers, "1.1*a^2 + 2.2*b^3 + 3.3*c^4"},
};

void StartEngine()
{
    static const bool started = (QarZebEngine::Init(NULL_var), true);
    benchmark::DoNotOptimize(started);
}

void WithMuParser(benchmark::State& state, const Formula& formula)
{
    double a = 0, b = B, c = C;
    mu::Parser parser;
    parser.DefineVar("a", &a);
    parser.DefineVar("b", &b);
    parser.DefineVar("c", &c);
    parser.SetExpr(formula.text);
    for (auto _ : state) {
        a += 1;
        benchmark::DoNotOptimize(parser.Eval());
    }
}

void Evaluate(benchmark::State& state, const Formula& formula)
{
    StartEngine();
    const QarIZebParm_var a = Values().CreateReal("a", 0);
    const QarIZebTerm_var tree = formula.tree(Of(a), Of(Values().CreateReal("b", B)), Of(Values().CreateReal("c", C)));
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    double value = 0;
    for (auto _ : state) {
        a->Valuate(value += 1);
        tree->Eval(&context);
        benchmark::DoNotOptimize(tree->Result()->Value()->AsReal());
    }
}

// As a function of its inputs, in a context of its own each time.
void EvaluateAsRelation(benchmark::State& state, const Formula& formula)
{
    StartEngine();
    const QarIZebType_var& real = QarParmDictionary::RealType;
    const QarIZebSignature_var signature = Signatures().CreateFunction("f", real);
    for (const char* name : {"a", "b", "c"}) signature->AddArgument(Signatures().CreateArg(name, real, QarIZebArg::In));
    const QarIZebTerm_var procedure = Nodes().CreateProcedure(signature, QarZebContext::ValuationType);
    const QarListValQarBaseUnknown_var& inputs = *procedure->FormalVars();
    procedure->AddSubExpr(formula.tree(inputs[1], inputs[2], inputs[3]));
    const QarIZebEvaluator_var evaluator = Nodes().CreateEvaluator(QarCast<QarZebTerm>(procedure));

    const QarIZebParm_var a = Values().CreateReal("a", 0), result = Values().CreateReal("result", 0);
    QarListValQarBaseUnknown_var arguments = {a, Values().CreateReal("b", B), Values().CreateReal("c", C)};
    double value = 0;
    for (auto _ : state) {
        a->Valuate(value += 1);
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        evaluator->Do(&arguments, result, &context);
        benchmark::DoNotOptimize(result->Value()->AsReal());
    }
}

const bool registered = [] {
    for (const Formula& formula : Formulas) {
        const std::string name = std::string("Formula/") + formula.name;
        benchmark::RegisterBenchmark((name + "/muParser").c_str(), &WithMuParser, formula);
        benchmark::RegisterBenchmark((name + "/evaluated").c_str(), &Evaluate, formula);
        benchmark::RegisterBenchmark((name + "/as relation").c_str(), &EvaluateAsRelation, formula);
    }
    return true;
}();
} // namespace
