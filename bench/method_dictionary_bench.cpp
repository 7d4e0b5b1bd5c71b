/*
 * Times how the method dictionary finds the overload of an operator for given operand types.
 * DeclareSums registers four overloads of "sum", and ResolveSum asks for the best match again and
 * again with two operands of one type. The overloads are looked up but not called.
 */
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarParmDictionary.h"
#include "QarZebEvaluatorFct.h"
#include "QarZebMethodDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebSignature.h"
#include "StartEngine.h"

#include <benchmark/benchmark.h>

namespace
{
// Gives the signatures an evaluator to hold; the benchmark never runs it.
void Nothing(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {}

// As the built-in library declares its operators: in the dictionary and in a package.
void DeclareSums()
{
    const QarITypeDictionary_var types = QarGlobalFunctions::GetTypeDictionary();
    types->CreatePackage("Sums", {});
    const QarIZebType_var &real = QarParmDictionary::RealType, &integer = QarParmDictionary::IntegerType,
                          &text = QarParmDictionary::StringType;
    const QarIZebType_var operands[][2] = {{text, text}, {text, real}, {real, real}, {integer, integer}};
    for (const auto& [left, right] : operands) {
        const QarIZebSignature_var sum = QarZebMethodFactory::myFactory_.CreateOperator("sum", left, left, right);
        QarCast<QarZebSignature>(sum)->SetEvaluator(QarMake<QarZebEvaluatorFct>(&Nothing, nullptr));
        QarZebMethodDictionary::GetMethodDictionary()->AddMethod(sum);
        types->AddSignatureToPackage(sum, "Sums");
    }
}

// What a parser does for an operator whose operands have that type.
void ResolveSum(benchmark::State& state, const QarIZebType_var& type)
{
    StartEngine();
    // The three benchmarks below share this function, which the library may also call several
    // times for one of them. The static makes the declarations happen once, after the engine has
    // started, so the dictionary doesn't fill up with repeated overloads.
    [[maybe_unused]] static const bool declared = (DeclareSums(), true);
    QarZebMethodDictionary& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
    const QarUnicodeString name = "sum";
    const QarIZebType_var operands[] = {type, type};
    // Built once, before the loop, so that the time is that of the search alone.
    const QarZebCall call{name, QarIZebSignature::OperatorMode, QarZebContext::ObjectType, operands};
    for (auto _ : state) benchmark::DoNotOptimize(dictionary.FindBestMethod(call, QarZeb::False, nullptr));
}
BENCHMARK_CAPTURE(ResolveSum, Texts, QarParmDictionary::StringType);
BENCHMARK_CAPTURE(ResolveSum, Reals, QarParmDictionary::RealType);
// DeclareSums has no overload for this type, so unlike the two above, this search finds no operand
// types that are the same.
BENCHMARK_CAPTURE(ResolveSum, Lengths, QarParmDictionary::LengthType);
} // namespace
