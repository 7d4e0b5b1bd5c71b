/*
 * Times the same formula, 2 * Width + 3mm, made for many output lengths in two ways: by a script
 * that calls the relations collection, and by direct calls to the factory. MakeFormulas builds a
 * fresh Lengths for each iteration while the clock stands, then lets it run for the chosen method
 * alone. So neither way meets formulas left from an earlier iteration, and the two times can be
 * compared.
 */
#include "QarDocumentServices.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarScriptCode.h"
#include "QarZebPlaceRelation.h"
#include "StartEngine.h"
#include "SumRelation.h"
#include "TimeOfEach.h"
#include "any.h"

#include <vector>

// Formulas that a script makes and looks at, beside the same ones made through the factory. Each costs the same however
// many there are.
namespace
{
class Lengths
{
  public:
    explicit Lengths(int count)
    {
        StartEngine();
        document->EnableUndo(0);
        input = MakeLength(*document, "Width", 0.001);
        while (count--) outputs.push_back(MakeLength(*document, "", 0));
    }
    Lengths(const Lengths&) = delete;
    ~Lengths() { QarDocumentServices::Remove(document); }

    void MakeByScript() const
    {
        // Static, so that the code is made in the first call and later iterations run it again.
        // Its arguments go by place: relations first, then output.
        static const QarScriptCode code(
            "Sub Add(relations, output)\n"
            "  Set made = relations.CreateFormula(\"\", \"\", output, \"2 * Width + 3mm\")\n"
            "  Set last = relations.Item(relations.Count)\n"
            "End Sub\n");
        const any relations = QarJuxServices::GetRelationsCollection(root, 1);
        for (const QarIZebParm_var& output : outputs) {
            const any arguments[] = {relations, QarosParameter_var(output)};
            code.Run(*code.Main(), arguments, {});
        }
    }
    void MakeByFactory() const
    {
        const QarIZebRelationFactory_var factory = document->Containers().front();
        QarListValQarBaseUnknown_var named{input};
        for (const QarIZebParm_var& output : outputs) {
            const QarISpecObject_var formula =
                factory->CreateFormula("", "", "", output, &named, "2 * Width + 3mm", root, QarZeb::True);
            QarZebNameRelation(formula, root);
            QarZebPlaceRelation(formula, root);
        }
    }

  private:
    // Has to stay above root, whose initializer already uses it: members are initialized in the
    // order of their declaration.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
    QarIZebParm_var input;
    std::vector<QarIZebParm_var> outputs;
};

void MakeFormulas(benchmark::State& state, void (Lengths::*make)() const)
{
    for (auto _ : state) {
        state.PauseTiming();
        {
            const Lengths lengths(static_cast<int>(state.range(0)));
            state.ResumeTiming();
            (lengths.*make)();
            // Stopped before the brace closes, so that the destructor, which removes the document,
            // isn't timed.
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK_CAPTURE(MakeFormulas, by script, &Lengths::MakeByScript)->RangeMultiplier(10)->Range(1000, 10000);
BENCHMARK_CAPTURE(MakeFormulas, by factory, &Lengths::MakeByFactory)->RangeMultiplier(10)->Range(1000, 10000);
} // namespace
