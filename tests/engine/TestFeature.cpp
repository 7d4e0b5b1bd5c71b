#include "TestFeature.h"

#include "QarGlobalFunctions.h"
#include "QarIType.h"
#include "QarITypeDictionary.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebInstanceAdapter.h"
#include "TestDocument.h"

class TestFeature : public QarZebInstanceAdapter
{
    QAR_CLASS(TestFeature, QarZebInstanceAdapter, QarIInstance, QarIParmPublisher, QarIZebFeature)
  public:
    QarIZebType_var GetType() override { return QarParmDictionary::FindType(GetImpl(0)->IsA()); }
};
QAR_EXTENSION(TestFeature, "TestShape", "AssemblyProduct");

namespace
{
void DeclareType(const char* name, const QarIType_var& super)
{
    QarIType_var type;
    QarGlobalFunctions::GetTypeDictionary()->CreateType(name, name, super, type, {}, nullptr);
}
} // namespace

QarISpecObject_var MakeFeature(const char* lateType, const char* name, const QarISpecObject_var& father)
{
    const QarUnicodeString type = lateType;
    const bool isKind = type == "TestHole" || type == "TestSlot" || type == "TestBore";
    DeclareType("TestShape", QarIType_var(QarParmDictionary::FeatureType));
    DeclareType(lateType, QarIType_var(QarParmDictionary::FindType(isKind ? "TestShape" : "Feature")));
    const QarISpecObject_var feature = MakeStored(lateType, isKind ? "TestShape" : nullptr, name);
    if (const QarIParmPublisher_var publisher = father) publisher->Append(feature);
    return feature;
}

QarIZebParm_var MakeStoredLength(const char* name, double value, const QarIParmPublisher_var& father)
{
    const QarIZebParm_var length = QarIZebParmFactory_var(TestContainer())->CreateLength(name, value);
    father->Append(length);
    return length;
}
