/*
 * Measures how a change of one parameter travels through reactions. A reaction follows the value
 * changes of its sources and runs an Increase, which writes other parameters, and these can be the
 * sources of further reactions. Reactions sets up such a net in a document of its own; Fire then
 * changes a parameter at its start and checks one at its end. The benchmarks differ in the shape
 * of the net: separate pairs, a chain, or layers.
 */
#include "QarDocumentServices.h"
#include "QarIJuxReaction.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIZebFunction.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSignature.h"
#include "QarStartUps.h"
#include "StartEngine.h"
#include "TimeOfEach.h"

#include <functional>
#include <string>
#include <vector>

namespace
{
// Adds one to all that it writes.
class Increase : public virtual QarIZebFunction
{
    QAR_CLASS(Increase, QarBaseUnknown, QarIZebFunction)
  public:
    QarIZebSignature_var GetDescription() override { return NULL_var; }
    QarZeb::Boolean IsRunnable() override { return QarZeb::True; }
    // Uses none of its arguments: what to write is in `written`, which Reactions::Add has filled
    // beforehand.
    void Run(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) const override
    {
        for (const QarIZebParm_var& parameter : written) parameter->Valuate(parameter->Value()->AsReal() + 1);
    }

    // Filled from outside after the object is made, since it is instantiated by its type name and
    // gets no targets then. While it is empty, Run does nothing.
    std::vector<QarIZebParm_var> written;
};
QAR_EXTENSION(Increase, "Increase");

// Owns the document in which the parameters and reactions live. Its destructor removes it, so a
// copy would remove the same document twice; hence there is none.
class Reactions
{
  public:
    Reactions()
    {
        StartEngine();
        document_ = QarDocumentServices::New("QarPart");
    }
    Reactions(const Reactions&) = delete;
    ~Reactions() { QarDocumentServices::Remove(document_); }

    // The numbers in the names go on from call to call: two calls for 10 parameters give p0 to p9
    // and then p10 to p19, so no name occurs twice in the document.
    std::vector<QarIZebParm_var> AddParameters(int count)
    {
        std::vector<QarIZebParm_var> parameters;
        for (int i = 0; i < count; ++i) {
            parameters.push_back(
                QarIZebParmFactory_var(Container())->CreateReal(("p" + std::to_string(made_++)).c_str(), 0));
            document_->GetLiteralsRoot()->Append(parameters.back());
        }
        return parameters;
    }
    // Makes one reaction that follows all the sources and, when one of them changes, adds one to
    // each parameter in `written`.
    void Add(const std::vector<QarIZebParm_var>& sources, const std::vector<QarIZebParm_var>& written)
    {
        QarListValQarBaseUnknown_var objects;
        for (const QarIZebParm_var& source : sources) objects.Append(source);
        const QarISpecObject_var feature = QarIZebRelationFactory_var(Container())->CreateReaction(),
                                 action = QarStartUps::Declare("Increase", nullptr)->Instanciate("", Container());
        // The handle knows the action only as a function. GetImpl leads to the object behind it,
        // whose `written` can then be set.
        QarCast<Increase>(QarIZebFunction_var(action)->GetImpl())->written = written;
        document_->GetLiteralsRoot()->Append(feature);
        const QarIJuxReaction_var reaction = feature;
        reaction->SetSourceList(objects);
        reaction->SetEventToReact("ValueChange");
        reaction->SetAction(action);
        // Comes last, when sources, event and action are all in place.
        QarIParmRestore_var(feature)->Restore();
    }

  private:
    QarIContainer_var Container() const { return document_->Containers().front(); }

    QarDocument* document_;
    int made_ = 0;
};

// Changes the first and looks whether the change arrives at the last.
void Fire(benchmark::State& state, const QarIZebParm_var& first, const QarIZebParm_var& last)
{
    for (auto _ : state) {
        // Only a difference is looked for, not an increase by exactly one, because in a net with
        // several paths the last parameter may be written more than once. Both readings are part
        // of the measured time.
        const double former = last->Value()->AsReal();
        first->Valuate(first->Value()->AsReal() + 1);
        if (last->Value()->AsReal() == former) state.SkipWithError("the last reaction hasn't run");
    }
}

// The pairs are independent of each other, so a change concerns one reaction however many there
// are. Comparing 10 with 10,000 shows what the others cost it.
void OneAmongMany(benchmark::State& state)
{
    Reactions reactions;
    const auto count = static_cast<int>(state.range(0));
    const auto sources = reactions.AddParameters(count), written = reactions.AddParameters(count);
    for (int i = 0; i < count; ++i) reactions.Add({sources[i]}, {written[i]});
    Fire(state, sources[count / 2], written[count / 2]);
}
BENCHMARK(OneAmongMany)->Arg(10)->Arg(10000);

// Each writes what the next one follows.
void ChainOfReactions(benchmark::State& state)
{
    Reactions reactions;
    const auto count = static_cast<int>(state.range(0));
    // A chain of n reactions links n + 1 parameters. With 1,000 of them, a change of the first
    // parameter has to pass through 1,000 actions before the last one moves.
    const auto chain = reactions.AddParameters(count + 1);
    for (int i = 0; i < count; ++i) reactions.Add({chain[i]}, {chain[i + 1]});
    Fire(state, chain.front(), chain.back());
    ShowTimeOfEach(state);
}
BENCHMARK(ChainOfReactions)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

// Two in each layer, which both follow what both before them write.
void LayersOfReactions(benchmark::State& state)
{
    Reactions reactions;
    const auto count = static_cast<int>(state.range(0));
    const auto left = reactions.AddParameters(count + 1), right = reactions.AddParameters(count + 1);
    // Reactions come in pairs: both follow left[i] and right[i], one writes left[i + 1] and the
    // other right[i + 1]. If each ran once for every source that changes, the number of runs would
    // double from layer to layer, which no machine could finish for 1,000 layers.
    for (int i = 0; i < count; ++i)
        for (const auto& side : {left, right}) reactions.Add({left[i], right[i]}, {side[i + 1]});
    Fire(state, left.front(), right.back());
    ShowTimeOfEach(state);
}
BENCHMARK(LayersOfReactions)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
} // namespace
