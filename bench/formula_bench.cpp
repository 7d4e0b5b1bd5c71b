/*
 * Compares the engine's evaluation of formulas and short programs with muParser's on equivalent
 * texts. Formula parses one text from the shared table and keeps its evaluator, tree and
 * parameters together, so that the benchmarks can change a and evaluate again without parsing.
 * They differ in what surrounds the evaluation: the bare tree, a full call with its own context,
 * parameters stored in a document, or 10,000 formulas in turn. The first range of a benchmark
 * selects the text, so the same index names the same formula or program on both sides.
 */
#include "ComparedFormulas.h"
#include "QarDocumentServices.h"
#include "QarIZebEvaluator.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebParm.h"
#include "QarIZebTerm.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebUsrFactory.h"
#include "StartEngine.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <string>
#include <vector>

// Formulas and statements that are evaluated again and again, each time with another value of a, beside the library
// muParser.

namespace
{
struct Formula {
    QarIZebEvaluator_var evaluator;
    QarIZebTerm_var tree;
    QarIZebParm_var a;
    QarListValQarBaseUnknown_var arguments;

    // The given factory makes only a, b and c; the expression itself comes from the current user
    // factory. That lets a caller evaluate the same formula over parameters of a document.
    explicit Formula(benchmark::State& state, const QarIZebParmFactory_var& parameters = QarZebUsrFactory::Current())
    {
        StartEngine();
        const char* text = formulas[state.range()].text;
        state.SetLabel(text);
        QarZebUsrFactory* values = QarZebUsrFactory::Current();
        const QarIZebExpressionFactory_var factory = values;
        const QarIZebExpression_var expression =
            factory->CreateFunctionalExpression("f", "", "(a : #In #Real, b : #In #Real, c : #In #Real) : #Real", text);
        evaluator = expression;
        tree = QarIZebExpressionTree_var(expression)->AccessTreeRoot();
        a = parameters->CreateReal("a", 2);
        // Holds the same a as the member, so a value set through a is what the next evaluation
        // reads.
        arguments = {a, parameters->CreateReal("b", 2), parameters->CreateReal("c", 2)};
        // Binds the parameters to the evaluator for those who evaluate the tree directly and pass
        // no arguments.
        evaluator->SetParameters(&arguments);
    }
};

// The body of a rule.
struct Statements {
    const char* name;
    std::string text, inMuParser; // the latter empty for what muParser can't do
};

// Puts the separator between the copies only: ten statements, nine separators. The two languages
// need different ones, a space and a comma.
std::string TenTimes(const std::string& statement, const char* between)
{
    std::string all = statement;
    for (int i = 1; i < 10; ++i) all += between + statement;
    return all;
}

// With b = 2 and a counting up from 1, the condition takes its else branch twice (a = 1 gives c =
// 3) and the first branch from a = 3 on (c = 6). The loop adds a*b ten times, so a = 1 gives c =
// 20.
const Statements statements[] = {
    {"assignment", "c = sqrt(a*a+b*b)", "c = sqrt(a*a+b*b)"},
    {"ten assignments", TenTimes("c = sqrt(a*a+b*b)", " "), TenTimes("c = sqrt(a*a+b*b)", ",")},
    {"condition", "if a > b { c = a*b } else { c = a+b }", "c = a > b ? a*b : a+b"},
    {"loop of ten", "let i = 0 c = 0 for i while i < 10 { c = c + a*b }", ""},
};

struct Document {
    Document() = default;
    Document(const Document&) = delete;
    ~Document() { QarDocumentServices::Remove(document); }

    QarDocument* document = QarDocumentServices::New("QarPart");
    // Declared after document, because its initializer already asks the document for its
    // container.
    QarIZebParmFactory_var parameters = document->Containers().front();
};

void EvaluateFormula(benchmark::State& state)
{
    const Formula formula(state);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    // Evaluates the body below the root of the tree, without the call through Do that
    // EvaluateRelation measures.
    const QarIZebTerm_var body = formula.tree->GetSubExpr(0);
    double value = 0;
    for (auto _ : state) {
        // A new value each time, so that the result of the previous evaluation can't serve again.
        formula.a->Valuate(value += 1);
        body->Eval(&context);
        benchmark::DoNotOptimize(body->Result()->Value()->AsReal());
    }
}
BENCHMARK(EvaluateFormula)->DenseRange(0, 2);

// As a relation runs it: a context for each evaluation, and a parameter that takes the result.
void EvaluateRelation(benchmark::State& state, Formula& formula, const QarIZebParm_var& result)
{
    double value = 0;
    for (auto _ : state) {
        formula.a->Valuate(value += 1);
        // Made within the loop on purpose: its construction belongs to the cost of running a
        // relation.
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        formula.evaluator->Do(&formula.arguments, result, &context);
        benchmark::DoNotOptimize(result->Value()->AsReal());
    }
}

void EvaluateVolatileRelation(benchmark::State& state)
{
    Formula formula(state);
    // Parameters and result are volatile here; EvaluateStoredRelation runs the same loop with both
    // in a document.
    EvaluateRelation(state, formula, QarZebUsrFactory::Current()->CreateReal("result", 0));
}
BENCHMARK(EvaluateVolatileRelation)->Name("EvaluateRelation")->DenseRange(0, 2);

void EvaluateStatements(benchmark::State& state)
{
    const Statements& measured = statements[state.range()];
    state.SetLabel(measured.name);
    StartEngine();
    QarZebUsrFactory* values = QarZebUsrFactory::Current();
    const QarIZebExpressionFactory_var factory = values;
    const QarIZebEvaluator_var evaluator = factory->CreateProgram(
        "f", "", "(a : #In #Real, b : #In #Real, c : #Out #Real) : VoidType", QarUnicodeString(measured.text.c_str()));
    // The result comes back through c, the #Out argument, so it is kept here to be read after each
    // run.
    const QarIZebParm_var a = values->CreateReal("a", 2), c = values->CreateReal("c", 0);
    QarListValQarBaseUnknown_var arguments = {a, values->CreateReal("b", 2), c};
    double value = 0;
    for (auto _ : state) {
        a->Valuate(value += 1);
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        // A program of type VoidType has no value of its own, hence no result parameter.
        evaluator->Do(&arguments, NULL_var, &context);
        benchmark::DoNotOptimize(c->Value()->AsReal());
    }
}
BENCHMARK(EvaluateStatements)->DenseRange(0, 3);

// The same over parameters of a document, which keeps what is written: a and the result.
void EvaluateStoredRelation(benchmark::State& state)
{
    // Declared before the formula, so the formula lets go of its parameters before the document is
    // removed.
    const Document document;
    Formula formula(state, document.parameters);
    EvaluateRelation(state, formula, document.parameters->CreateReal("result", 0));
}
BENCHMARK(EvaluateStoredRelation)->DenseRange(0, 2);

// The evaluation alone, over volatile parameters (0) and those of a document (1).
void EvaluateWithoutWriting(benchmark::State& state)
{
    const Document document;
    const QarIZebParmFactory_var values = QarZebUsrFactory::Current();
    Formula formula(state, state.range(1) ? document.parameters : values);
    // Volatile in both cases and a is left alone, so the two runs differ only in where the inputs
    // are read from.
    const QarIZebParm_var result = values->CreateReal("result", 0);
    for (auto _ : state) {
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        formula.evaluator->Do(&formula.arguments, result, &context);
        benchmark::DoNotOptimize(result->Value()->AsReal());
    }
}
// Three formulas, each with both kinds of parameters, make six runs.
BENCHMARK(EvaluateWithoutWriting)->ArgsProduct({{0, 1, 2}, {0, 1}});

// Each formula of a document in turn: range 1 tells how many others are parsed in each round.
void EvaluateDocument(benchmark::State& state)
{
    std::vector<std::unique_ptr<Formula>> document;
    // Separate objects with their own parameters and trees, though all have the same text. The
    // pointers keep each one in place while the vector grows.
    for (int i = 0; i < 10'000; ++i) document.push_back(std::make_unique<Formula>(state));
    const QarIZebParm_var result = QarZebUsrFactory::Current()->CreateReal("result", 0);
    double value = 0;
    for (auto _ : state) {
        // Parses another formula and throws it away within the measured time; with range 1 at 0
        // nothing is parsed between the rounds.
        for (int i = 0; i < state.range(1); ++i) benchmark::DoNotOptimize(Formula(state));
        for (const auto& formula : document) {
            // The value goes on rising from formula to formula, so no two evaluations get the same
            // a.
            formula->a->Valuate(value += 1);
            const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
            formula->evaluator->Do(&formula->arguments, result, &context);
        }
    }
    // Counts evaluations, 10,000 per round. The formulas parsed in between aren't items, so their
    // cost shows up in the time per item.
    state.SetItemsProcessed(state.iterations() * document.size());
}
BENCHMARK(EvaluateDocument)->Args({0, 0})->Args({0, 1})->Unit(benchmark::kMicrosecond);

void EvaluateInMuParser(benchmark::State& state, const std::string& text)
{
    MuParser parser;
    // Set once before the loop, as the engine's formulas are parsed once; after that only the
    // variable a changes.
    parser.SetExpr(text);
    for (auto _ : state) {
        parser.a += 1;
        benchmark::DoNotOptimize(parser.Eval());
    }
}

void EvaluateWithMuParser(benchmark::State& state)
{
    state.SetLabel(formulas[state.range()].inMuParser);
    EvaluateInMuParser(state, formulas[state.range()].inMuParser);
}
BENCHMARK(EvaluateWithMuParser)->DenseRange(0, 2);

void EvaluateStatementsWithMuParser(benchmark::State& state)
{
    state.SetLabel(statements[state.range()].name);
    EvaluateInMuParser(state, statements[state.range()].inMuParser);
}
// Ends at 2, as the fourth entry, the loop, has no text for muParser.
BENCHMARK(EvaluateStatementsWithMuParser)->DenseRange(0, 2);
} // namespace
