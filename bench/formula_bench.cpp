#include "ComparedFormulas.h"
#include "QarDocumentServices.h"
#include "QarIZebEvaluator.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebParm.h"
#include "QarIZebTerm.h"
#include "QarParmDictionary.h"
#include "QarZebEngine.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebUsrFactory.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

// A formula that is evaluated again and again, each time with another value of a, beside the library muParser.

namespace
{
struct Formula {
    QarIZebEvaluator_var evaluator;
    QarIZebTerm_var tree;
    QarIZebParm_var a;
    QarListValQarBaseUnknown_var arguments;

    explicit Formula(benchmark::State& state, const QarIZebParmFactory_var& parameters = QarZebUsrFactory::Current())
    {
        static const bool started = (QarZebEngine::Init(NULL_var), true);
        benchmark::DoNotOptimize(started);
        const char* text = formulas[state.range()].text;
        state.SetLabel(text);
        QarZebUsrFactory* values = QarZebUsrFactory::Current();
        const QarIZebExpressionFactory_var factory = values;
        const QarIZebExpression_var expression =
            factory->CreateFunctionalExpression("f", "", "(a : #In #Real, b : #In #Real, c : #In #Real) : #Real", text);
        evaluator = expression;
        tree = QarIZebExpressionTree_var(expression)->AccessTreeRoot();
        a = parameters->CreateReal("a", 2);
        arguments = {a, parameters->CreateReal("b", 2), parameters->CreateReal("c", 2)};
        evaluator->SetParameters(&arguments);
    }
};

struct Document {
    Document() = default;
    Document(const Document&) = delete;
    ~Document() { QarDocumentServices::Remove(document); }

    QarDocument* document = QarDocumentServices::New("QarPart");
    QarIZebParmFactory_var parameters = document->Containers().front();
};

void EvaluateFormula(benchmark::State& state)
{
    const Formula formula(state);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    const QarIZebTerm_var body = formula.tree->GetSubExpr(0);
    double value = 0;
    for (auto _ : state) {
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
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        formula.evaluator->Do(&formula.arguments, result, &context);
        benchmark::DoNotOptimize(result->Value()->AsReal());
    }
}

void EvaluateVolatileRelation(benchmark::State& state)
{
    Formula formula(state);
    EvaluateRelation(state, formula, QarZebUsrFactory::Current()->CreateReal("result", 0));
}
BENCHMARK(EvaluateVolatileRelation)->Name("EvaluateRelation")->DenseRange(0, 2);

// The same over parameters of a document, which keeps what is written: a and the result.
void EvaluateStoredRelation(benchmark::State& state)
{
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
    const QarIZebParm_var result = values->CreateReal("result", 0);
    for (auto _ : state) {
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        formula.evaluator->Do(&formula.arguments, result, &context);
        benchmark::DoNotOptimize(result->Value()->AsReal());
    }
}
BENCHMARK(EvaluateWithoutWriting)->ArgsProduct({{0, 1, 2}, {0, 1}});

// Each formula of a document in turn: range 1 tells how many others are parsed in each round.
void EvaluateDocument(benchmark::State& state)
{
    std::vector<std::unique_ptr<Formula>> document;
    for (int i = 0; i < 10'000; ++i) document.push_back(std::make_unique<Formula>(state));
    const QarIZebParm_var result = QarZebUsrFactory::Current()->CreateReal("result", 0);
    double value = 0;
    for (auto _ : state) {
        for (int i = 0; i < state.range(1); ++i) benchmark::DoNotOptimize(Formula(state));
        for (const auto& formula : document) {
            formula->a->Valuate(value += 1);
            const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
            formula->evaluator->Do(&formula->arguments, result, &context);
        }
    }
    state.SetItemsProcessed(state.iterations() * document.size());
}
BENCHMARK(EvaluateDocument)->Args({0, 0})->Args({0, 1})->Unit(benchmark::kMicrosecond);

void EvaluateWithMuParser(benchmark::State& state)
{
    MuParser parser;
    parser.SetExpr(formulas[state.range()].inMuParser);
    state.SetLabel(formulas[state.range()].inMuParser);
    for (auto _ : state) {
        parser.a += 1;
        benchmark::DoNotOptimize(parser.Eval());
    }
}
BENCHMARK(EvaluateWithMuParser)->DenseRange(0, 2);
} // namespace
