#include "QarZebRelationFeatureFactory.h"

#include "QarParmDictionary.h"
#include "QarZebParmAdapter.h"
#include "QarZebRelativeParameter.h"

QAR_EXTENSION(QarZebRelationFeatureFactory, "QarFeatCont");

QarIZebParm_var QarZebRelationFeatureFactory::CreateParm(const QarIZebType_var& type, const QarUnicodeString& name)
{
    if (!type) return NULL_var;
    if (type->IsaKindOf(QarParmDictionary::ListType)) return CreateList(name);
    const bool isPlain = QarZebInst::KindOf(type) != QarZebInst::Kind::Object;
    const bool isStored = isPlain && QarParmDictionary::FindType(type->Name()) == type;
    if (!isStored && !type->IsaKindOf(QarParmDictionary::FeatureType)) return NULL_var;
    return QarZebParmAdapter::Make(GetImpl(0), type, name);
}

QarIRelativeParameter_var QarZebRelationFeatureFactory::CreateRelativeParameter(const QarUnicodeString& key)
{
    return QarZebRelativeParameter::Make(GetImpl(0), key);
}

QarIZebParm_var QarZebRelationFeatureFactory::Make(const QarUnicodeString& name, const QarIZebInst_var& value)
{
    const QarIZebParm_var parameter = CreateParm(value->Type(), name);
    if (parameter) parameter->Valuate(value);
    return parameter;
}
