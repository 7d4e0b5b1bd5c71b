#include "QarDocumentServices.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarStartUps.h"
#include "QarZebEngine.h"
#include "QarZebRelation.h"
#include "TimeOfEach.h"

// A chain of relations follows the value at its beginning.
namespace
{
class Copy : public QarZebRelation
{
    QAR_CLASS(Copy, QarZebRelation, QarIZebRelation, QarIRelationEvents, QarIJuxActivable, QarIParmRestore,
              QarIZebManageUndo, QarIDescendants, QarIParmPublisher, QarIParmValuator)
  public:
    QarZeb::Boolean Evaluate() override
    {
        const QarIZebParm_var input = (*InParameters())[1], output = (*OutParameters())[1];
        output->Valuate(input->Value()->AsReal());
        return QarZebRelation::Evaluate();
    }
};
QAR_EXTENSION(Copy, "BenchFormula", "BenchRelation");

void FollowAValue(benchmark::State& state, const char* lateType, const char* base)
{
    static const bool started = (QarZebEngine::Init(NULL_var), true);
    benchmark::DoNotOptimize(started);
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const QarIZebParmFactory_var factory = container;
    const QarIZebParm_var first = factory->CreateReal("", 0);
    document->GetLiteralsRoot()->Append(first);
    QarIZebParm_var last = first;
    for (int i = 0; i < state.range(0); ++i) {
        const QarISpecObject_var feature = QarStartUps::Declare(lateType, base)->Instanciate("", container);
        const QarIZebParm_var next = factory->CreateReal("", 0);
        document->GetLiteralsRoot()->Append(next);
        document->GetLiteralsRoot()->Append(feature);
        const QarIZebRelation_var relation = feature;
        relation->Add(last, QarIZebArg::In);
        relation->Add(next, QarIZebArg::Out);
        QarIParmRestore_var(relation)->Restore();
        relation->Activate();
        last = next;
    }
    double value = 0;
    for (auto _ : state) first->Valuate(value += 1);
    if (last->Value()->AsReal() != value) state.SkipWithError("The last parameter didn't follow.");
    ShowTimeOfEach(state);
    QarDocumentServices::Remove(document);
}
// Formulas have their own feature updated, too.
BENCHMARK_CAPTURE(FollowAValue, Formula, "BenchFormula", "RelationExpFct")->RangeMultiplier(100)->Range(1, 10000);
BENCHMARK_CAPTURE(FollowAValue, Relation, "BenchRelation", "Relation")->RangeMultiplier(100)->Range(1, 10000);
} // namespace
