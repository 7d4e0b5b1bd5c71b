/*
 * Measures how long formula texts take to become trees and values, for single formulas and for
 * whole documents of them. A majordome resolves the names in a text among candidate parameters; a
 * Formula keeps the resulting tree with the parameters it uses and evaluates it into a result
 * parameter. The muParser benchmarks do the same work on matching texts, so that the times can be
 * set side by side.
 */
#include "ComparedFormulas.h"
#include "QarIZebEvaluator.h"
#include "QarParmDictionary.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebMajordomeParm.h"
#include "QarZebSignature.h"
#include "QarZebTermFactory.h"
#include "QarZebUsrFactory.h"
#include "StartEngine.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <stdexcept>
#include <string>

// From the text of a new formula to its first value and its end, beside the library muParser, which parses when it
// evaluates first.

namespace
{
// Starts the engine before it asks for the factory. The benchmarks call this ahead of their own
// use of the factory and so don't start the engine themselves. Each parameter has the value 2.
QarListValQarBaseUnknown_var Parameters(const std::vector<std::string>& names)
{
    StartEngine();
    QarListValQarBaseUnknown_var parameters;
    for (const std::string& name : names) parameters.Append(QarZebUsrFactory::Current()->CreateReal(name.c_str(), 2));
    return parameters;
}

// A formula as a relation holds it.
struct Formula {
    QarIZebTerm_var tree;
    // Owns the list that DeduceParms returns. The unique pointer makes a Formula movable but not
    // copyable, which is enough for a vector of them.
    std::unique_ptr<QarListValQarBaseUnknown_var> parameters;

    Formula(QarZebMajordomeParm& majordome, const QarUnicodeString& text)
    {
        // The parser returns null on success and otherwise an error that the caller owns; the tree
        // comes back through the last argument. A failure is thrown, so that no benchmark goes on
        // with a formula that has no tree.
        const std::unique_ptr<QarZebParseError> error(
            QarZebTermFactory::myFactory_.ParseFormula(majordome, QarParmDictionary::RealType, text, tree));
        if (error) throw std::runtime_error(error->text.CastToCharPtr());
        // Asks for the parameters right after the parse, because the same majordome may go on to
        // read further formulas, as in ReadDocument.
        parameters.reset(majordome.DeduceParms());
    }

    // Reaches the evaluator through the signature of the tree, which has to be cast to its
    // implementation class for that. The evaluator takes the values from `parameters` and writes
    // the outcome into `result`.
    void Evaluate(const QarIZebParm_var& result) const
    {
        const QarIZebSignature_var signature = tree->Signature();
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        QarCast<QarZebSignature>(signature)->Evaluator()->Do(parameters.get(), result, &context);
    }
};

void ReadFormula(benchmark::State& state)
{
    const QarListValQarBaseUnknown_var candidates = Parameters({"a", "b", "c"});
    const QarIZebParm_var result = QarZebUsrFactory::Current()->CreateReal("result", 0);
    const QarUnicodeString text = formulas[state.range()].text;
    state.SetLabel(formulas[state.range()].text);
    for (auto _ : state) {
        QarZebMajordomeParm majordome(&candidates, QarZeb::True, NULL_var);
        // The formula is a temporary that ends with this statement, so its destruction is timed
        // along with parsing and evaluation. The majordome is new in each iteration as well and
        // brings nothing along from the one before.
        Formula(majordome, text).Evaluate(result);
        benchmark::DoNotOptimize(result->Value()->AsReal());
    }
}
// Runs with 0, 1 and 2 as index into `formulas`, which therefore needs at least three entries.
BENCHMARK(ReadFormula)->DenseRange(0, 2);

void ReadWithMuParser(benchmark::State& state)
{
    MuParser parser;
    const std::string text = formulas[state.range()].inMuParser;
    state.SetLabel(text);
    for (auto _ : state) {
        // Setting the text again makes Eval parse it anew. Without this, the iterations after the
        // first would only evaluate what is already parsed.
        parser.SetExpr(text);
        benchmark::DoNotOptimize(parser.Eval());
    }
}
BENCHMARK(ReadWithMuParser)->DenseRange(0, 2);

// A document that is loaded: as many formulas as parameters.
struct Document {
    std::vector<std::string> names, texts;

    explicit Document(int count)
    {
        for (int i = 0; i < count; ++i) names.push_back("Length" + std::to_string(i));
        // Each formula uses its own parameter and the next, and the last one wraps round to the
        // first. For a count of 3 the texts are Length0*2+Length1, Length1*2+Length2 and
        // Length2*2+Length0; with all values 2 each gives 6. The names must be complete before
        // this loop, as it reads ahead.
        for (int i = 0; i < count; ++i) texts.push_back(names[i] + "*2+" + names[(i + 1) % count]);
    }
};

// All formulas live until the end.
void ReadDocument(benchmark::State& state)
{
    const Document document(static_cast<int>(state.range()));
    const QarListValQarBaseUnknown_var candidates = Parameters(document.names);
    const QarIZebParm_var result = QarZebUsrFactory::Current()->CreateReal("result", 0);
    const std::vector<QarUnicodeString> texts(document.texts.begin(), document.texts.end());
    for (auto _ : state) {
        // Hides the table of the same name that ReadFormula uses. The vector ends with the
        // iteration, so destroying all the formulas is timed too. It is declared before the
        // majordome and thus outlives it.
        std::vector<Formula> formulas;
        formulas.reserve(texts.size());
        // One majordome serves all the texts, so whatever it prepares from the candidates can be
        // used for each of them.
        QarZebMajordomeParm majordome(&candidates, QarZeb::True, NULL_var);
        for (const QarUnicodeString& text : texts) {
            formulas.emplace_back(majordome, text).Evaluate(result);
            benchmark::DoNotOptimize(result->Value()->AsReal());
        }
    }
    state.SetItemsProcessed(state.iterations() * state.range());
}
BENCHMARK(ReadDocument)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

// The same as relations are made: a majordome for each, and a further parameter after it.
void ReadDocumentOneByOne(benchmark::State& state)
{
    const Document document(static_cast<int>(state.range()));
    const QarListValQarBaseUnknown_var parameters = Parameters(document.names);
    const QarIZebParm_var result = QarZebUsrFactory::Current()->CreateReal("result", 0);
    const std::vector<QarUnicodeString> texts(document.texts.begin(), document.texts.end());
    for (auto _ : state) {
        std::vector<Formula> formulas;
        formulas.reserve(texts.size());
        // Every iteration begins again with the parameters of the document and appends to this
        // list, not to `parameters`.
        QarListValQarBaseUnknown_var candidates = parameters;
        for (const QarUnicodeString& text : texts) {
            // Made anew for each text, so its preparation is paid for once per formula. With 1,000
            // formulas the first majordome gets 1,000 candidates and the last 1,999.
            QarZebMajordomeParm majordome(&candidates, QarZeb::True, NULL_var);
            formulas.emplace_back(majordome, text).Evaluate(result);
            benchmark::DoNotOptimize(result->Value()->AsReal());
            // No text uses this name. The parameter only changes the list of candidates before the
            // next majordome sees it.
            candidates.Append(QarZebUsrFactory::Current()->CreateReal("further", 2));
        }
    }
    state.SetItemsProcessed(state.iterations() * state.range());
}
BENCHMARK(ReadDocumentOneByOne)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

// One parser, which forgets each formula with the next: one for each would take many times longer.
void ReadDocumentWithMuParser(benchmark::State& state)
{
    Document document(static_cast<int>(state.range()));
    // The parser keeps the addresses of these numbers and reads them at each evaluation, so the
    // vector must neither be resized nor end before the last Eval.
    std::vector<double> values(document.names.size(), 2);
    mu::Parser parser;
    for (std::size_t i = 0; i < values.size(); ++i) parser.DefineVar(document.names[i], &values[i]);
    for (auto _ : state)
        for (const std::string& text : document.texts) {
            parser.SetExpr(text);
            benchmark::DoNotOptimize(parser.Eval());
        }
    state.SetItemsProcessed(state.iterations() * state.range());
}
BENCHMARK(ReadDocumentWithMuParser)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
} // namespace
