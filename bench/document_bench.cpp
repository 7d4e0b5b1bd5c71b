/*
 * Builds documents directly from features, without commands or text, and measures making, undoing,
 * deleting and updating them. Chain is the common setup: parameters linked by formulas, each one's
 * output being the next one's input. It owns its document and removes it when it goes out of
 * scope, so where a chain is declared decides whether building and closing it are timed.
 */
#include "QarDocumentServices.h"
#include "QarISpecAttribute.h"
#include "QarStartUps.h"
#include "TimeOfEach.h"

// What a document costs for each feature in it, from 1,000 to 100,000. The time of a feature stays the same.
namespace
{
// Looked up once when the program starts. The keys below come from the formula start-up, so this
// has to stand before them.
const QarVar<QarSpecObject> formula = QarStartUps::Find("RelationExpFct");
const QarVar<QarSpecObject> literal = QarStartUps::Find("Literal");
const QarISpecAttrKey_var inputs = formula->GetKey("relparamin"), outputs = formula->GetKey("relparamout");

// Each formula reads the parameter before its own. All lie under the root.
struct Chain {
    // Makes one parameter and then a parameter and a formula per turn: 1,000 features give 500
    // turns and 1,001 features. The document exists by then, as its initializer runs before this
    // body.
    explicit Chain(int features)
    {
        const QarISpecAttrAccess_var root = document->Root();
        // The root needs this list before the first child can be set through its key.
        const QarISpecAttrKey_var children = document->Root()->AddAttribute("_Children", TCList, TCComponent)->GetKey();
        const QarIContainer_var container = document->Containers().front();
        QarISpecObject_var last = literal->Instanciate("", container);
        root->SetSpecObject(children, last);
        for (int i = 0; i < features / 2; ++i) {
            const QarISpecObject_var next = literal->Instanciate("Length", container);
            const QarISpecObject_var relation = formula->Instanciate("", container);
            relation->SetAutoNameFather(document->Root());
            const QarISpecAttrAccess_var access = relation;
            access->SetSpecObject(inputs, last);
            access->SetSpecObject(outputs, next);
            root->SetSpecObject(children, next);
            root->SetSpecObject(children, relation);
            // The output becomes the input of the next formula, which makes one long chain instead
            // of separate pairs.
            last = next;
        }
    }
    // Two copies would both remove the document.
    Chain(const Chain&) = delete;
    ~Chain() { QarDocumentServices::Remove(document); }

    QarDocument* document = QarDocumentServices::New("QarPart");
};

void MakeAndClose(benchmark::State& state)
{
    // The chain lives for this statement only, so both making and closing it are measured.
    for (auto _ : state) Chain chain(static_cast<int>(state.range(0)));
    ShowTimeOfEach(state);
}
BENCHMARK(MakeAndClose)->RangeMultiplier(10)->Range(1000, 100000);

void MakeUndoAndRedo(benchmark::State& state)
{
    for (auto _ : state) {
        QarDocument* document = QarDocumentServices::New("QarPart");
        document->EnableUndo(1);
        const QarIContainer_var container = document->Containers().front();
        for (int i = 0; i < state.range(0); ++i) {
            literal->Instanciate("Length", container);
            // Gives each feature its own undo step, so 1,000 features mean 1,000 undos and as many
            // redos.
            document->CloseUndoStep();
        }
        // Undo does the work in the condition; the loop ends when nothing is left to take back.
        while (document->Undo()) {
        }
        while (document->Redo()) {
        }
        QarDocumentServices::Remove(document);
    }
    ShowTimeOfEach(state);
}
BENCHMARK(MakeUndoAndRedo)->RangeMultiplier(10)->Range(1000, 100000);

void DeleteOldestFirst(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        // Made with the timer paused, but destroyed at the end of the iteration with the timer
        // running.
        Chain chain(static_cast<int>(state.range(0)));
        QarListValQarBaseUnknown_var features;
        chain.document->Containers().front()->ListMembers("QarISpecObject", features);
        state.ResumeTiming();
        // An entry is skipped when its conversion gives null, and the root is spared because the
        // document still needs it.
        for (const QarISpecObject_var feature : features)
            if (feature && !(feature == chain.document->Root())) feature->Remove(feature);
    }
    ShowTimeOfEach(state);
}
BENCHMARK(DeleteOldestFirst)->RangeMultiplier(10)->Range(1000, 100000);

void UpdateAll(benchmark::State& state)
{
    Chain chain(static_cast<int>(state.range(0)));
    QarListValQarBaseUnknown_var features;
    chain.document->Containers().front()->ListMembers("QarISpecObject", features);
    // The list counts from 1 and holds the root too; the second entry is the parameter at the head
    // of the chain.
    const QarISpecObject_var first = features[2];
    for (auto _ : state) {
        // Without this mark the next update would find nothing to do. Set on the head of the
        // chain, it concerns all formulas behind it.
        first->SetUpToDate(0);
        chain.document->Update();
    }
    ShowTimeOfEach(state);
}
BENCHMARK(UpdateAll)->RangeMultiplier(10)->Range(1000, 100000);
} // namespace
