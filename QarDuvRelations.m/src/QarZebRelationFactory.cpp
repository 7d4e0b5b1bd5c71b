/*
 * Creates relations, parameters, lists, sets and scripts in the container that the extension sits
 * on. Several methods share one path: a start-up feature is instantiated in that container, filled
 * in where needed, and returned through the interface that the caller asked for. Others pass the
 * container on to a class that makes the object. The container is looked up anew for each
 * creation, and a missing one raises an error instead of giving null. Init and End bracket the
 * engine's work for the container.
 */
#include "QarZebRelationFactory.h"

#include "QarAssertion.h"
#include "QarDuvListFactory.h"
#include "QarIEquivalentDimensions.h"
#include "QarIJuxActivable.h"
#include "QarIJuxVBScript.h"
#include "QarILiteralsRoot.h"
#include "QarIParmRestore.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarISpecObject.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarJUXPointerServices.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebContext.h"
#include "QarZebEngine.h"
#include "QarZebParmServices.h"
#include "QarZebRaiseExc.h"
#include "QarZebRelationSym.h"
#include "QarZebSpecKeys.h"

QAR_EXTENSION(QarZebRelationFactory, "QarFeatCont");

QarZebRelationFactory* QarZebRelationFactory::Of(const QarBaseUnknown_var& container)
{
    // The conversion to the interface finds the extension of the container, and only then can the
    // cast reach the class that implements it.
    const QarIZebRelationFactory_var factory = container;
    return QarCast<QarZebRelationFactory>(factory);
}

QarIContainer_var QarZebRelationFactory::GetContainer() const
{
    // Raises an error on null, so the creators here can use the result without a test of their
    // own.
    const QarIContainer_var container = GetImpl(0);
    if (!container) QarZebRaiseExc::RaiseNullPtrAccess();
    return container;
}

void QarZebRelationFactory::Init() { QarZebEngine::Init(GetImpl(0)); }
void QarZebRelationFactory::End()
{
    // The engine ends first, while the design tables are still in the list; afterwards the list
    // lets go of them.
    QarZebEngine::End();
    designTables_.RemoveAll();
}

QarIZebRelation_var
QarZebRelationFactory::CreateSymetricalRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                const QarUnicodeString& unused, const QarIZebParm_var& input,
                                                const QarIZebParm_var& output, double coefficient, double offset)
{
    return QarZebRelationSym::Create(name, comment, unused, input, output, coefficient, offset, GetContainer());
}

QarIZebRelation_var QarZebRelationFactory::CreateEquivalentDimensions(const QarUnicodeString& name,
                                                                      const QarUnicodeString& comment,
                                                                      const QarUnicodeString&)
{
    // The third argument has no name because nothing reads it. The name may end up unset on the
    // feature if it equals the automatic one, see InstanciateNamed.
    const QarISpecObject_var feature = InstanciateNamed(QarZebContext::EquivalentDimensionsType, name);
    QarISpecAttrAccess_var(feature)->SetString(QARZEB_SPECKEY_relcomment, comment);
    QarIEquivalentDimensions_var(feature)->SetEqDimType(QarParmDictionary::LengthType);
    // Comment and dimension type are already set when the feature is restored, and it is activated
    // last, once it is complete.
    QarIParmRestore_var(feature)->Restore();
    QarIJuxActivable_var(feature)->SetActivationStatus(1);
    return feature;
}

// The equality is no feature of its own: it is a reference stored on the output that leads to the
// input.
void QarZebRelationFactory::CreateEquality(const QarIZebParm_var& output, const QarIZebParm_var& input)
{
    const QarISpecObject_var specOutput = output, specInput = input;
    if (!specOutput || !specInput) QarZebRaiseExc::RaiseNullPtrAccess();
    // The reference may not cross documents. The check comes before AddAttribute, so a refused
    // call leaves the output as it was.
    if (QarZebParmServices::GetDocument(specOutput) != QarZebParmServices::GetDocument(specInput))
        QarZebRaiseExc::RaiseInvalidArg(input->Name());
    specOutput->AddAttribute(QARZEB_SPECATTR_Equals, TCReference);
    QarISpecAttrAccess_var(specOutput)->SetSpecObject(QARZEB_SPECKEY_Equals, specInput);
}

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
    // No value, or a value without a type, gives null before anything is created.
    if (!type) return NULL_var;
    QarIZebParm_var parameter;
    // A stored parameter with the type of a feature stands for a deleted one.
    if (!type->IsaKindOf(QarZebContext::FeatureType))
        parameter = QarIZebParmFactory_var(GetContainer())->CreateParm(type, name);
    // Reached in two cases: the type is a feature type, so no stored parameter was tried, or
    // CreateParm gave nothing for the type.
    if (!parameter) parameter = CreatePointer(GetContainer());
    if (parameter) parameter->Valuate(value);
    return parameter;
}

QarIList_var QarZebRelationFactory::CreateList(const QarUnicodeString& name)
{
    return QarDuvListFactory::CreateList(GetContainer(), name);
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

QarIZebFunction_var QarZebRelationFactory::CreateJuxMacro(const QarUnicodeString& arguments,
                                                          const QarUnicodeString& text)
{
    const QarISpecObject_var feature = Instanciate("juxVBScript", "");
    const QarIJuxVBScript_var script = feature;
    script->SetArgumentsString(arguments);
    script->SetEntryPoint("main");
    script->SetScriptText(text);
    feature->SetUpToDate(1); // nothing builds it, and relations that run it would wait for that
    return feature;
}

QarISpecObject_var QarZebRelationFactory::Instanciate(const char* lateType, const QarUnicodeString& name) const
{
    const QarISpecObject_var startup = QarStartUps::Find(lateType);
    // The start-up is found by its late type, so a wrong string shows up here and not at compile
    // time.
    QAR_ASSERT(!!startup);
    const QarISpecObject_var made = startup->Instanciate(name, GetContainer());
    QAR_ASSERT(!!made);
    return made;
}

// The feature itself takes its automatic name to compare, so that none is made and deleted only to ask.
QarISpecObject_var QarZebRelationFactory::InstanciateNamed(const QarISpecObject_var& startup,
                                                           const QarUnicodeString& name) const
{
    const QarILiteralsRoot_var document = GetContainer();
    const QarISpecObject_var root = document ? document->GetLiteralsRoot() : NULL_var;
    // With a root the feature starts nameless, so that the name it shows next is the automatic
    // one. Without a root there is nothing to compare with, and the given name is used directly.
    const QarISpecObject_var made = startup->Instanciate(root ? "" : name, GetContainer());
    QAR_ASSERT(!!made);
    if (!root) return made;
    made->SetAutoNameFather(root);
    // SetAutoNameFather must come first, as it gives the name to compare. If the feature shows
    // "Relation.1", then "Relation.1" or an empty name leaves it automatic, while "Width" is set.
    if (name.GetLengthInChar() && name != made->GetDisplayName()) made->SetName(name);
    return made;
}
