/*
 * Measures saving, opening and closing of documents full of formulas, each as its own benchmark.
 * MakeFormulas builds the same kind of document for all three and hands it to the caller, who must
 * remove it. Saving and opening share one temporary file, which each of them deletes at the end.
 * Pausing the timer keeps the other phases out of the result, so that opening doesn't include
 * closing the document before it.
 */
#include "QarDocumentServices.h"
#include "QarISpecAttribute.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarStartUps.h"
#include "TimeOfEach.h"

#include <filesystem>
#include <unistd.h>

// What saving, opening and closing a document costs, from 1,000 to 100,000 features. The time of a feature stays the
// same.
namespace
{
// One path for the whole process; its number keeps parallel runs apart. Benchmarks in one process
// run in turn and can share it.
const std::string path = std::filesystem::temp_directory_path() / ("bench" + std::to_string(getpid()) + ".qar");

// Each fourth feature is a formula; the others are its text, its activity and the parameter that it computes from the
// one before.
QarDocument* MakeFormulas(int features)
{
    // The caller takes over this document and has to remove it.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const auto make = [&](const char* startUp) { return QarStartUps::Find(startUp)->Instanciate("", container); };
    // Looks the key up by name at each call, since the features it is used on have different
    // attributes.
    const auto set = [](const QarISpecObject_var& feature, const char* name, const QarISpecObject_var& value) {
        const QarISpecAttrAccess_var access = feature;
        access->SetSpecObject(access->GetKey(name), value);
    };
    const QarIZebParmFactory_var factory = container;
    const QarISpecObject_var root = document->Root();
    // Has to exist before the first child is set.
    root->AddAttribute("_Children", TCList, TCComponent);
    QarISpecObject_var last = factory->CreateLength("Length", 0);
    set(root, "_Children", last);
    // Four features per turn, so 1,000 features take 250 turns. The root and the first length come
    // on top.
    for (int i = 1; i <= features / 4; ++i) {
        const QarUnicodeString number = QarNumberText(i);
        // The value is what the formula will compute: the first length is 0 and each step adds
        // 1mm, so Length.3 is 0.003, which is 3mm in metres. The saved values and formulas thus
        // agree.
        const QarISpecObject_var next = factory->CreateLength("Length." + number, i * 0.001),
                                 activity = factory->CreateBoolean("Activity", true), formula = make("RelationExpFct"),
                                 text = make("Expression");
        formula->SetDisplayName("Formula." + number);
        const QarISpecAttrAccess_var access = text;
        // Refers to the previous parameter by its name, so the first body reads "Length + 1mm" and
        // the second "Length.1 + 1mm".
        access->SetString(access->GetKey("body"), last->GetName() + " + 1mm");
        set(formula, "relexpr", text);
        set(formula, "relcomp", activity);
        set(formula, "relactive", activity);
        set(formula, "relparamin", last);
        set(formula, "relparamout", next);
        set(root, "_Children", next);
        set(root, "_Children", formula);
        // Only now, after the text and the input have used the previous parameter.
        last = next;
    }
    return document;
}

void SaveDocument(benchmark::State& state)
{
    QarDocument* document = MakeFormulas(static_cast<int>(state.range(0)));
    // Each iteration writes the same unchanged document over the file of the one before.
    for (auto _ : state) QarDocumentServices::SaveAs(document, path.c_str());
    ShowTimeOfEach(state);
    // Must be read before the file is removed below; it is the size that the last save left.
    state.counters["bytes"] = static_cast<double>(std::filesystem::file_size(path));
    QarDocumentServices::Remove(document);
    std::filesystem::remove(path);
}
BENCHMARK(SaveDocument)->Unit(benchmark::kMillisecond)->Arg(1000)->Arg(10000)->Arg(40000)->Arg(100000);

void OpenDocument(benchmark::State& state)
{
    QarDocument* document = MakeFormulas(static_cast<int>(state.range(0)));
    QarDocumentServices::SaveAs(document, path.c_str());
    for (auto _ : state) {
        state.PauseTiming();
        // Closes what is open at that moment: in the first iteration the document that was built,
        // later the one opened an iteration before. One is therefore still open after the loop and
        // is removed there.
        QarDocumentServices::Remove(document);
        state.ResumeTiming();
        document = QarDocumentServices::Open(path.c_str());
    }
    ShowTimeOfEach(state);
    QarDocumentServices::Remove(document);
    std::filesystem::remove(path);
}
BENCHMARK(OpenDocument)->Unit(benchmark::kMillisecond)->Arg(1000)->Arg(10000)->Arg(40000)->Arg(100000);

void CloseDocument(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        // Built anew for each iteration, because a document can be closed just once.
        QarDocument* document = MakeFormulas(static_cast<int>(state.range(0)));
        state.ResumeTiming();
        QarDocumentServices::Remove(document);
    }
    ShowTimeOfEach(state);
}
BENCHMARK(CloseDocument)->Unit(benchmark::kMillisecond)->Arg(1000)->Arg(10000)->Arg(40000)->Arg(100000);
} // namespace
