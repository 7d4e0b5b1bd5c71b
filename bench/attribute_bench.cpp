/*
 * Times the evaluation of "c.Severity + 1" on a check while the type dictionary holds few or many
 * types. Everything but the evaluation is done before the timed loop: the types are declared, the
 * check is created, and the expression is parsed and given its argument.
 */
#include "QarAttributeInfos.h"
#include "QarDocumentServices.h"
#include "QarGlobalFunctions.h"
#include "QarIInstance.h"
#include "QarIType.h"
#include "QarITypeDictionary.h"
#include "QarIZebEvaluator.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebTerm.h"
#include "QarParmDictionary.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebUsrFactory.h"
#include "StartEngine.h"

#include <benchmark/benchmark.h>

#include <string>

// A formula that reads an attribute of a check takes the same time whatever the number of declared types.
namespace
{
// Brings the number of declared types up to count and never lowers it. The static counter outlives
// the call, because the library may call a benchmark function several times and the types stay in
// the dictionary. After a run with 10, one with 10,000 adds only the missing 9,990.
void DeclareTypes(int count)
{
    static int declared = 0;
    const QarITypeDictionary_var dictionary = QarGlobalFunctions::GetTypeDictionary();
    while (declared < count) {
        const std::string name = "BenchType" + std::to_string(declared++);
        QarIType_var type;
        dictionary->CreateType(name.c_str(), "", QarParmDictionary::FeatureType, type,
                               {QarAttributeInfos(QarParmDictionary::RealType, "Weight", "", 1, 1, 1, "")}, nullptr);
    }
}

void ReadAttributeInFormula(benchmark::State& state)
{
    StartEngine();
    DeclareTypes(static_cast<int>(state.range(0)));

    QarDocument* document = QarDocumentServices::New("QarPart");
    QarIInstance_var check;
    QarGlobalFunctions::GetTypeDictionary()->InstanciateType(document->Root(), "", "OrvelCheck", check);
    QarZebUsrFactory* values = QarZebUsrFactory::Current();
    const QarIZebExpression_var expression = QarIZebExpressionFactory_var(values)->CreateFunctionalExpression(
        "f", "", "(c : #In OrvelCheck) : #Integer", "c.Severity + 1");
    QarListValQarBaseUnknown_var arguments = {values->CreateObjectReference(check)};
    QarIZebEvaluator_var(expression)->SetParameters(&arguments);
    // The loop evaluates the body of the function directly, so the argument is set only once.
    const QarIZebTerm_var body = QarIZebExpressionTree_var(expression)->AccessTreeRoot()->GetSubExpr(0);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    for (auto _ : state) {
        body->Eval(&context);
        // A severity of 1 gives 2. Any other result means that the time measured wasn't that of
        // reading the attribute.
        if (body->Result()->Value()->AsInteger() != 2) state.SkipWithError("the severity wasn't read");
    }
    QarDocumentServices::Remove(document);
}
// The small size has to come first, since the types of the large one would still be there.
BENCHMARK(ReadAttributeInFormula)->Arg(10)->Arg(10000);
} // namespace
