/*
 * Times formulas at three points of their life: when their texts are parsed or made into
 * relations, when a saved document that holds them is opened, and when the root of a chain
 * changes. Formulas owns a document for as long as a scope lasts and can fill it with a chain in
 * which the output of one formula is the input of the next. OpenFormulas and ChangeRootOfFormulas
 * work on such chains, while CreateFormulas borrows the document and its factory for formulas that
 * don't depend on one another.
 */
#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebTerm.h"
#include "QarSettingRepository.h"
#include "QarZebMajordomeParm.h"
#include "QarZebTermFactory.h"
#include "StartEngine.h"
#include "SumRelation.h"
#include "TimeOfEach.h"

#include <cstdio>
#include <vector>

// Formulas in a document, as users have them.
namespace
{
struct Formulas {
    Formulas()
    {
        StartEngine();
        document->EnableUndo(0);
    }
    Formulas(const Formulas&) = delete;
    ~Formulas() { QarDocumentServices::Remove(document); }

    void Add(const QarIZebParm_var& input, const QarIZebParm_var& output)
    {
        // The parameters have empty names, so the text refers to its single candidate as a1.
        // CreateFormulas, whose texts use real names, passes True where this call passes False.
        QarListValQarBaseUnknown_var candidates{input};
        document->GetLiteralsRoot()->Append(
            factory->CreateFormula("", "", "", output, &candidates, "a1 * 1.0 + 2mm", NULL_var, QarZeb::False));
    }
    void AddChain(std::int64_t count)
    {
        // A count of 3 makes root -> a -> b -> c, each 2mm longer than the one before, so c is 6mm
        // while root is 0. A count of 0 adds nothing; a negative one must not be passed, as the
        // loop stops at zero.
        QarIZebParm_var last = root;
        while (count--) {
            const QarIZebParm_var next = MakeLength(*document, "", 0);
            Add(last, next);
            last = next;
        }
    }

    // Members are initialised in this order, before the constructor's body runs. The factory and
    // the root are both taken from the document, so it must stay first.
    QarDocument* document = QarDocumentServices::New("QarPart");
    QarIZebRelationFactory_var factory = document->Containers().front();
    QarIZebParm_var root = MakeLength(*document, "", 0);
};

// From texts that name two parameters of a document with as many of them.
void CreateFormulas(benchmark::State& state, bool isKept)
{
    const auto count = static_cast<int>(state.range(0));
    for (auto _ : state) {
        state.PauseTiming();
        {
            // Declared first and so destroyed last: the handles below are released before its
            // destructor removes the document.
            Formulas formulas;
            QarListValQarBaseUnknown_var candidates;
            std::vector<QarUnicodeString> texts;
            for (int i = 0; i < count; ++i) {
                const QarUnicodeString number = QarNumberText(i);
                // Each formula is offered all the candidates but names one of them, so a lookup
                // that walks the list would show as a time per formula that grows with count.
                candidates.Append(MakeLength(*formulas.document, ("Width" + number).CastToCharPtr(), 0.001));
                texts.push_back("2 * Width" + number + " + 3mm");
            }
            std::vector<QarIZebParm_var> outputs(count);
            for (QarIZebParm_var& output : outputs) output = MakeLength(*formulas.document, "", 0);
            const QarIParmPublisher_var root = formulas.document->GetLiteralsRoot();
            state.ResumeTiming();
            for (int i = 0; i < count; ++i) {
                if (isKept) {
                    root->Append(formulas.factory->CreateFormula("", "", "", outputs[i], &candidates, texts[i], root,
                                                                 QarZeb::True));
                } else {
                    QarZebMajordomeParm names(&candidates, QarZeb::True, root);
                    QarIZebTerm_var term;
                    // The caller owns the object that ParseFormula returns and deletes it at once;
                    // the parsed term comes back separately, through the last argument.
                    delete QarZebTermFactory::myFactory_.ParseFormula(names, outputs[i]->Type(), texts[i], term);
                    benchmark::DoNotOptimize(term);
                }
            }
            // Stops the clock before the block ends, so that removing the document isn't timed.
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK_CAPTURE(CreateFormulas, parsed only, false)->RangeMultiplier(10)->Range(1000, 10000);
BENCHMARK_CAPTURE(CreateFormulas, in the document, true)->RangeMultiplier(10)->Range(1000, 10000);

// Saved formulas, up to the moment at which the user can work. With setting 1, the texts of others ask before they run
// scripts, so the formulas are searched for such texts.
void OpenFormulas(benchmark::State& state, int setting)
{
    constexpr const char* file = "/tmp/formula_bench.qar";
    // The value outlasts this function, so each run writes its own before it opens anything.
    QarSettingRepository::GetRepository("Knowledge")->WriteSetting("ScriptExecutionAtLoadSetting", &setting, 1);
    {
        // This block removes the document once it is saved, so that the loop below starts from the
        // file alone.
        Formulas formulas;
        formulas.AddChain(state.range(0));
        QarDocumentServices::SaveAs(formulas.document, file);
    }
    // The time covers removing the document as well as opening it.
    for (auto _ : state) QarDocumentServices::Remove(QarDocumentServices::Open(file));
    std::remove(file);
    ShowTimeOfEach(state);
}
BENCHMARK_CAPTURE(OpenFormulas, scripts run, 0)->RangeMultiplier(10)->Range(1000, 10000);
BENCHMARK_CAPTURE(OpenFormulas, scripts ask, 1)->RangeMultiplier(10)->Range(1000, 10000);

void ChangeRootOfFormulas(benchmark::State& state)
{
    Formulas formulas;
    formulas.AddChain(state.range(0));
    double value = 0;
    // The value grows with each step, so no step writes the number that is already there, which
    // would be no change to pass down the chain.
    for (auto _ : state) formulas.root->Valuate(++value);
    ShowTimeOfEach(state);
}
BENCHMARK(ChangeRootOfFormulas)->RangeMultiplier(10)->Range(100, 10000);
} // namespace
