/*
 * Times a script that fills a document with parameters and formulas through its collections. The
 * script code is set up once; each iteration then runs it on a new document, and only the run
 * itself is timed.
 */
#include "QarDocumentServices.h"
#include "QarJuxServices.h"
#include "QarScriptCode.h"
#include "StartEngine.h"
#include "TimeOfEach.h"
#include "any.h"

// Parameters that a script makes, with a formula for each, and looks at, by number and by name. Each costs the same
// however many there are.
namespace
{
void MakeParameters(benchmark::State& state)
{
    StartEngine();
    // In the round with i = 2 the script makes Width2 with 0.002, gives it the formula 2mm, and
    // then looks up one parameter by the number 2 and one by the name Width2.
    const QarScriptCode code("Sub Make(parameters, relations, count)\n"
                             "  For i = 1 To count\n"
                             "    Set made = parameters.CreateDimension(\"Width\" & i, \"Length\", 0.001*i)\n"
                             "    relations.CreateFormula \"\", \"\", made, \"2mm\"\n"
                             "    x = parameters.Item(i).Value + parameters.Item(\"Width\" & i).Value\n"
                             "  Next\n"
                             "End Sub\n");
    for (auto _ : state) {
        state.PauseTiming();
        // A new document each time, so that the names are unused again and every run starts from
        // the same size.
        QarDocument* document = QarDocumentServices::New("QarPart");
        const QarIParmPublisher_var root = document->GetLiteralsRoot();
        // In the order in which Make declares its parameters: the two collections, then the count.
        const any arguments[] = {QarJuxServices::GetParametersCollection(root, 1),
                                 QarJuxServices::GetRelationsCollection(root, 1), static_cast<int>(state.range(0))};
        state.ResumeTiming();
        code.Run(*code.Main(), arguments, {});
        // Removing the filled document isn't part of the script's work, so the clock stands
        // meanwhile.
        state.PauseTiming();
        QarDocumentServices::Remove(document);
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK(MakeParameters)->RangeMultiplier(10)->Range(1000, 10000);
} // namespace
