#include "ComparedFormulas.h"
#include "QarParmDictionary.h"
#include "QarZebEngine.h"
#include "QarZebMajordomeParm.h"
#include "QarZebTermFactory.h"
#include "QarZebUsrFactory.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <string>

// From the text of a formula to what can be evaluated, beside the library muParser.

namespace
{
QarListValQarBaseUnknown_var Parameters(const std::vector<std::string>& names)
{
    static const bool started = (QarZebEngine::Init(NULL_var), true);
    benchmark::DoNotOptimize(started);
    QarListValQarBaseUnknown_var parameters;
    for (const std::string& name : names) parameters.Append(QarZebUsrFactory::Current()->CreateReal(name.c_str(), 2));
    return parameters;
}

void Parse(benchmark::State& state, QarZebMajordomeParm& majordome, const QarUnicodeString& text)
{
    QarIZebTerm_var formula;
    const std::unique_ptr<QarZebParseError> error(
        QarZebTermFactory::myFactory_.ParseFormula(majordome, QarParmDictionary::RealType, text, formula));
    if (error) state.SkipWithError(error->text.CastToCharPtr());
}

void ParseFormula(benchmark::State& state)
{
    const QarListValQarBaseUnknown_var parameters = Parameters({"a", "b", "c"});
    QarZebMajordomeParm majordome(&parameters, QarZeb::True, NULL_var);
    const QarUnicodeString text = formulas[state.range()].text;
    state.SetLabel(formulas[state.range()].text);
    for (auto _ : state) Parse(state, majordome, text);
}
BENCHMARK(ParseFormula)->DenseRange(0, 2);

// It parses when it evaluates first.
void ParseWithMuParser(benchmark::State& state)
{
    MuParser parser;
    const std::string text = formulas[state.range()].inMuParser;
    state.SetLabel(text);
    for (auto _ : state) {
        parser.SetExpr(text);
        benchmark::DoNotOptimize(parser.Eval());
    }
}
BENCHMARK(ParseWithMuParser)->DenseRange(0, 2);

// As many formulas as parameters, as in a document that is loaded.
void ParseDocument(benchmark::State& state)
{
    const int count = static_cast<int>(state.range());
    std::vector<std::string> names;
    for (int i = 0; i < count; ++i) names.push_back("Length." + std::to_string(i));
    std::vector<QarUnicodeString> texts;
    for (int i = 0; i < count; ++i) texts.push_back((names[i] + "*2+" + names[(i + 1) % count]).c_str());
    const QarListValQarBaseUnknown_var parameters = Parameters(names);
    for (auto _ : state) {
        QarZebMajordomeParm majordome(&parameters, QarZeb::True, NULL_var);
        for (const QarUnicodeString& text : texts) Parse(state, majordome, text);
    }
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(ParseDocument)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
} // namespace
