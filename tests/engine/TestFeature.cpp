#include "TestFeature.h"

#include "QarGlobalFunctions.h"
#include "QarISpecAttrKey.h"
#include "QarIType.h"
#include "QarITypeDictionary.h"
#include "QarMetaClass.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebInstanceAdapter.h"
#include "QarZebParm.h"

class TestFeature : public QarZebInstanceAdapter
{
    QAR_CLASS(TestFeature, QarZebInstanceAdapter, QarIInstance, QarIParmPublisher, QarIZebFeature)
  public:
    QarIZebType_var GetType() override { return QarParmDictionary::FindType(GetImpl(0)->IsA()); }
};
QAR_EXTENSION(TestFeature, "TestShape", "AssemblyProduct");

class TestStoredLength : public QarZebParm
{
    QAR_CLASS(TestStoredLength, QarZebParm)
  public:
    TestStoredLength() : QarZebParm(QarParmDictionary::LengthType, "", QarZeb::False, NULL_var, QarZeb::False) {}
};
QAR_EXTENSION(TestStoredLength, "TestStoredLength");

namespace
{
void DeclareType(const char* name, const QarIType_var& super)
{
    QarIType_var type;
    QarGlobalFunctions::GetTypeDictionary()->CreateType(name, name, super, type, {}, nullptr);
}

QarISpecObject_var Make(const char* lateType, const char* base, const char* name, const QarISpecObject_var& father)
{
    const QarISpecObject_var feature = QarMake<QarSpecObject>(QarMetaClass::Declare(lateType, base));
    feature->SetName(name);
    if (const QarIParmPublisher_var publisher = father) publisher->Append(feature);
    return feature;
}
} // namespace

QarISpecObject_var MakeFeature(const char* lateType, const char* name, const QarISpecObject_var& father)
{
    const QarUnicodeString type = lateType;
    const bool isKind = type == "TestHole" || type == "TestSlot";
    DeclareType("TestShape", QarIType_var(QarParmDictionary::FeatureType));
    DeclareType(lateType, QarIType_var(QarParmDictionary::FindType(isKind ? "TestShape" : "Feature")));
    return Make(lateType, isKind ? "TestShape" : nullptr, name, father);
}

QarIZebParm_var MakeStoredLength(const char* name, double value, const QarISpecObject_var& father)
{
    const QarIZebParm_var length = Make("TestStoredLength", nullptr, name, father);
    length->SetInternalRole(name);
    length->Valuate(value);
    return length;
}
