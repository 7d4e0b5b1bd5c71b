/*
 * Times how the parameters of a rule are read and written as one list through its "Parameters"
 * value. Each benchmark function builds a Rule of the requested size before its timed loop, and
 * the rule's document is removed when the function returns. The results are shown per input, so
 * the rows can be compared directly.
 */
#include "QarDocumentServices.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIValue.h"
#include "QarIZebRelationFactory.h"
#include "StartEngine.h"
#include "SumRelation.h"
#include "TimeOfEach.h"

#include <string>

// The language reads and writes the parameters of a rule with 100 to 10,000 inputs. The time of an input stays the
// same.
namespace
{
class Rule
{
  public:
    explicit Rule(std::int64_t inputs)
    {
        StartEngine();
        document_->EnableUndo(0);
        QarListValQarBaseUnknown_var parameters = {MakeLength(*document_, "Last", 0)};
        std::string text;
        // In the text, a1 stands for the first parameter, "Last", so the inputs start at a2. For
        // 100 inputs the loop runs from 2 to 101 and writes the lines from "a1 = a2" to "a1 =
        // a101".
        for (int i = 2; i <= inputs + 1; ++i) {
            parameters.Append(MakeLength(*document_, ("Width" + std::to_string(i)).c_str(), 0.001));
            text += "a1 = a" + std::to_string(i) + "\n";
        }
        const QarIZebRelationFactory_var factory = document_->Containers().front();
        const QarIZebRelation_var rule =
            factory->CreateProgram("", "", "", &parameters, text.c_str(), document_->GetLiteralsRoot(), QarZeb::False);
        rule->Desactivate();
        instance_ = rule;
    }
    // A copy would remove the same document a second time.
    Rule(const Rule&) = delete;
    ~Rule() { QarDocumentServices::Remove(document_); }

    QarIValue_var Read() const { return QarTake(instance_->GetValue("Parameters")); }
    void Write(const QarIValue_var& parameters) const { instance_->SetValue("Parameters", parameters); }

  private:
    QarDocument* const document_ = QarDocumentServices::New("QarPart");
    QarIInstance_var instance_;
};

void ReadParameters(benchmark::State& state)
{
    const Rule rule(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(rule.Read());
    ShowTimeOfEach(state);
}
// Runs with 100, 1,000 and 10,000 inputs.
BENCHMARK(ReadParameters)->RangeMultiplier(10)->Range(100, 10000);

// Each time two of them have changed their places.
void WriteParameters(benchmark::State& state)
{
    const Rule rule(state.range(0));
    const QarIValue_var parameters = rule.Read();
    const QarIList_var list = parameters->AsObject();
    for (auto _ : state) {
        // Belongs to the timed part, so its cost is included in the time for each input.
        list->Reorder(2, 3);
        rule.Write(parameters);
    }
    ShowTimeOfEach(state);
}
BENCHMARK(WriteParameters)->RangeMultiplier(10)->Range(100, 10000)->Unit(benchmark::kMicrosecond);
} // namespace
