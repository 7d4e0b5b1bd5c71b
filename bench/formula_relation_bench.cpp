#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelationFactory.h"
#include "QarZebEngine.h"
#include "QarZebRelationFeatureFactory.h"
#include "SumRelation.h"
#include "TimeOfEach.h"

#include <string>
#include <vector>

// Formulas in a document, as users have them.
namespace
{
struct Formulas {
    Formulas()
    {
        if (!QarZebRelationFeatureFactory::nbinit_) QarZebEngine::Init(NULL_var);
        document->EnableUndo(0);
    }
    Formulas(const Formulas&) = delete;
    ~Formulas() { QarDocumentServices::Remove(document); }

    void Add(const QarIZebParm_var& input, const QarIZebParm_var& output)
    {
        QarListValQarBaseUnknown_var candidates{input};
        document->GetLiteralsRoot()->Append(
            factory->CreateFormula("", "", "", output, &candidates, "a1 * 1.0 + 2mm", NULL_var, QarZeb::False));
    }
    void AddChain(std::int64_t count)
    {
        QarIZebParm_var last = root;
        while (count--) {
            const QarIZebParm_var next = MakeLength(*document, "", 0);
            Add(last, next);
            last = next;
        }
    }

    QarDocument* document = QarDocumentServices::New("QarPart");
    QarIZebRelationFactory_var factory = document->Containers().front();
    QarIZebParm_var root = MakeLength(*document, "", 0);
};

void ChangeRootOfFormulas(benchmark::State& state)
{
    Formulas formulas;
    formulas.AddChain(state.range(0));
    double value = 0;
    for (auto _ : state) formulas.root->Valuate(++value);
    ShowTimeOfEach(state);
}
BENCHMARK(ChangeRootOfFormulas)->RangeMultiplier(10)->Range(100, 10000);

// By name over all parameters of the document, in a list to which each new one is added.
void CreateFormulas(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        {
            Formulas formulas;
            const QarIParmPublisher_var root = formulas.document->GetLiteralsRoot();
            QarListValQarBaseUnknown_var candidates;
            std::vector<QarUnicodeString> texts;
            std::vector<QarIZebParm_var> outputs;
            for (std::int64_t i = 0; i < state.range(0); ++i) {
                const std::string name = "Length" + std::to_string(i);
                candidates.Append(MakeLength(*formulas.document, name.c_str(), 1));
                texts.emplace_back(name + " * 1.0 + 2mm");
                outputs.push_back(MakeLength(*formulas.document, "", 0));
            }
            state.ResumeTiming();
            for (std::size_t i = 0; i < texts.size(); ++i) {
                root->Append(formulas.factory->CreateFormula("", "", "", outputs[i], &candidates, texts[i], root,
                                                             QarZeb::True));
                candidates.Append(outputs[i]);
            }
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK(CreateFormulas)->RangeMultiplier(10)->Range(100, 10000);
} // namespace
