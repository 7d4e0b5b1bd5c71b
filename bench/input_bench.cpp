/*
 * Compares ways to read the inputs of a relation: straight from the stored attribute, or through
 * QarJuxServices::GetParameter for a type without and a type with a link extension. ReadInputs
 * builds one relation with a list attribute, fills it, and then reads the list from start to end
 * with the function it is given. The name of the late type decides whether NoLinks takes part.
 */
#include "QarDocumentServices.h"
#include "QarISpecAttrTechno.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarMetaClass.h"
#include "QarZebParmFunctions.h"
#include "TimeOfEach.h"

// A relation reads all its inputs, from 100 to 10,000. The time of an input stays the same.
namespace
{
// Belongs to a relation that could read what other products publish.
class NoLinks : public virtual QarISpecAttrTechno
{
    QAR_CLASS(NoLinks, QarBaseUnknown, QarISpecAttrTechno)
  public:
    // The answers are the same for any key: not techno, and no linked object or text. So the
    // extension can be asked, but there is never a link to follow.
    int IsTechno(const QarISpecAttrKey_var&) override { return 0; }
    HRESULT GetLinkedObject(const QarISpecAttrKey_var&, QarBaseUnknown*&, int, int) override { return E_FAIL; }
    HRESULT GetLinkedObjectWithPath(const QarISpecAttrKey_var&, QarBaseUnknown*&, QarListPtrQarITechnoLinkable*, int,
                                    int) override
    {
        return E_FAIL;
    }
    HRESULT GetLinkText(const QarISpecAttrKey_var&, QarUnicodeString&, int) override { return E_FAIL; }
    HRESULT SetLinkText(const QarISpecAttrKey_var&, int, const QarUnicodeString&) override { return E_FAIL; }
};
// The extension is tied to the type by this string, so the GetParameterOrLink benchmark must pass
// the same one.
QAR_EXTENSION(NoLinks, "BenchLinkedRelation");

// Puts the arguments into the order that GetParameter has, so that one function pointer type fits
// both.
HRESULT ReadStored(QarBaseUnknown_var& result, const QarISpecObject_var& feature, const QarISpecAttrKey_var& key,
                   const int& index)
{
    return QarZeb_GetSpecObject(feature, key, result, index);
}

void ReadInputs(benchmark::State& state, decltype(&ReadStored) read, const char* lateType)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const QarISpecObject_var relation =
        QarMake<QarSpecObject>(QarMetaClass::Declare(lateType, nullptr))->Instanciate("", container);
    const QarISpecAttrKey_var inputs = relation->AddAttribute("inputs", TCList, TCReference)->GetKey();
    // Inputs are stored in the order of their values but read by indexes that start at 1: with 100
    // inputs, index 1 holds length 0 and index 100 holds length 99.
    for (int i = 0; i < state.range(0); ++i)
        QarISpecAttrAccess_var(relation)->SetObject(inputs, QarIZebParmFactory_var(container)->CreateLength("", i));
    for (auto _ : state)
        for (int i = 1; i <= state.range(0); ++i) {
            // A new handle for each read, so letting go of the input is part of the time.
            QarBaseUnknown_var input;
            read(input, relation, inputs, i);
            benchmark::DoNotOptimize(input);
        }
    ShowTimeOfEach(state);
    QarDocumentServices::Remove(document);
}
BENCHMARK_CAPTURE(ReadInputs, AsStored, &ReadStored, "BenchRelation")->RangeMultiplier(10)->Range(100, 10000);
BENCHMARK_CAPTURE(ReadInputs, GetParameter, &QarJuxServices::GetParameter, "BenchRelation")
    ->RangeMultiplier(10)
    ->Range(100, 10000);
BENCHMARK_CAPTURE(ReadInputs, GetParameterOrLink, &QarJuxServices::GetParameter, "BenchLinkedRelation")
    ->RangeMultiplier(10)
    ->Range(100, 10000);
} // namespace
