/*
 * Times RelativeName for parameters that lie in a parameter set, seen from the root above it. The
 * set is added to the root first and then filled with p0, p1 and so on, before the timed loop asks
 * for the names.
 */
#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarStartUps.h"
#include "QarZebParmServices.h"
#include "TimeOfEach.h"

// The names of that many parameters in one set, as the texts of relations show them.
static void NameParameters(benchmark::State& state)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    {
        const QarIContainer_var container = document->Containers().front();
        const QarIParmPublisher_var root = document->GetLiteralsRoot(),
                                    set = QarStartUps::Find("ParameterSet")->Instanciate("Plate", container);
        QarZebParmServices::AddToCurrentParameterSet(set, root);
        std::vector<QarIZebParm_var> parameters;
        for (int i = 0; i < state.range(0); ++i) {
            parameters.push_back(QarIZebParmFactory_var(container)->CreateReal("p" + QarNumberText(i), i));
            set->Append(parameters.back());
        }
        // One iteration names all the parameters once, so its time grows with their number.
        for (auto _ : state)
            for (const QarIZebParm_var& parameter : parameters) benchmark::DoNotOptimize(parameter->RelativeName(root));
    }
    QarDocumentServices::Remove(document);
    ShowTimeOfEach(state);
}
BENCHMARK(NameParameters)->Arg(1'000)->Arg(10'000);
