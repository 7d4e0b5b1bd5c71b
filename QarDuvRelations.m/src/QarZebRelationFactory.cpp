#include "QarZebRelationFactory.h"

#include "QarAssertion.h"
#include "QarISpecAttrKey.h"
#include "QarISpecObject.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarJUXPointerServices.h"
#include "QarStartUps.h"
#include "QarZebContext.h"
#include "QarZebEngine.h"
#include "QarZebExprServices.h"

QAR_EXTENSION(QarZebRelationFactory, "QarFeatCont");

void QarZebRelationFactory::Init() { QarZebEngine::Init(GetImpl(0)); }
void QarZebRelationFactory::End() { QarZebEngine::End(); }

QarIZebRelation_var QarZebRelationFactory::CreateSymetricalRelation(const QarUnicodeString&, const QarUnicodeString&,
                                                                    const QarUnicodeString&, const QarIZebParm_var&,
                                                                    const QarIZebParm_var&, double, double)
{
    return NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::CreateEquivalentDimensions(const QarUnicodeString&, const QarUnicodeString&,
                                                                      const QarUnicodeString&)
{
    return NULL_var;
}

void QarZebRelationFactory::CreateEquality(const QarIZebParm_var&, const QarIZebParm_var&) {}

static QarIZebParm_var CreatePointer(const QarIContainer_var& container)
{
    QarIZebParm_var pointer;
    QarJUXPointerServices::CreatePointerCont(container, "deleted_clone", TCLink, "ObjectType", NULL_var, pointer);
    return pointer;
}

QarIZebParm_var QarZebRelationFactory::CreateParameter(const QarUnicodeString& name, const QarIZebInst_var& value,
                                                       QarZeb::Boolean)
{
    const QarIZebType_var type = value ? value->Type() : QarIZebType_var();
    if (!type) return NULL_var;
    QarIZebParm_var parameter = QarIZebParmFactory_var(GetImpl(0))->CreateParm(type, name);
    if (!parameter && (type->IsaKindOf(QarZebExprServices::PointerType) || type->IsaKindOf(QarZebContext::ObjectType)))
        parameter = CreatePointer(GetImpl(0));
    if (parameter) parameter->Valuate(value);
    return parameter;
}

QarIParmPublisher_var QarZebRelationFactory::CreateRelationSet(const QarUnicodeString& name)
{
    return Instanciate("RelationSet", name);
}

QarIParmPublisher_var QarZebRelationFactory::CreateParameterSet(const QarUnicodeString& name)
{
    return Instanciate("ParameterSet", name);
}

QarIParmPublisher_var QarZebRelationFactory::CreateOptimizationSet() { return Instanciate("OptOptimizationSet", ""); }

QarISpecObject_var QarZebRelationFactory::Instanciate(const char* lateType, const QarUnicodeString& name) const
{
    const QarISpecObject_var startup = QarStartUps::Find(lateType);
    QAR_ASSERT(!!startup);
    const QarISpecObject_var made = startup->Instanciate(name, GetImpl(0));
    QAR_ASSERT(!!made);
    return made;
}

QarISpecObject_var QarZebRelationFactory::InstanciateNamed(const QarIZebType_var& startup,
                                                           const QarUnicodeString& name) const
{
    return QarISpecObject_var(startup)->Instanciate(name, GetImpl(0));
}
