/*
 * Times a formula that copies one list parameter into another while the first is being filled.
 * Both lists are published under the document's root, and the formula between them has to follow
 * each number that is added. The size of the copy is compared after the timed loop, so a formula
 * that has stopped following can't pass for a fast one.
 */
#include "QarDocumentServices.h"
#include "QarIContainer.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "StartEngine.h"
#include "TimeOfEach.h"

// A host appends 1,000 or 10,000 numbers to a list, one by one, of which a formula keeps a copy. The time of each
// number stays the same.
static void CopyGrowingList(benchmark::State& state)
{
    StartEngine();
    QarDocument* document = QarDocumentServices::New("QarPart");
    document->EnableUndo(0);
    const QarIContainer_var container = document->Containers().front();
    const QarIZebParmFactory_var parameters = container;
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
    const QarIZebParm_var list = parameters->CreateList("L"), copy = parameters->CreateList("Copy");
    root->Append(list);
    root->Append(copy);
    QarListValQarBaseUnknown_var inputs = {list};
    root->Append(
        QarIZebRelationFactory_var(container)->CreateFormula("", "", "", copy, &inputs, "L", root, QarZeb::True));
    const QarIList_var original = QarZebExprServices::ObjectIn(list), copied = QarZebExprServices::ObjectIn(copy);
    const auto count = static_cast<int>(state.range(0));
    for (auto _ : state) {
        // Without this, the list would go on growing from one iteration to the next, and the size
        // check at the end would fail from the second one on.
        original->RemoveAll();
        for (int i = 1; i <= count; ++i) {
            const QarIZebParm_var number = QarParmDictionary::GetVolatileFactory()->CreateReal("", i);
            // Index 0 adds an item instead of replacing one, so the size ends up as count.
            original->SetItem(0, number);
        }
    }
    if (copied->GetSize() != count) state.SkipWithError("the formula hasn't followed");
    ShowTimeOfEach(state);
    QarDocumentServices::Remove(document);
}
BENCHMARK(CopyGrowingList)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
