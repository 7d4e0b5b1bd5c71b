/*
 * Finds places in documents, builds names that a user can read and creates parameters under a
 * publisher. Conversions between handles serve as interface queries, so a null object and one of
 * the wrong kind take the same fallback. Document lookups go through GetDocument. A new parameter
 * gets its type from the dictionary and its factory from the publisher's container.
 */
#include "QarZebParmServices.h"

#include "QarDocument.h"
#include "QarGlobalFunctions.h"
#include "QarGlobalFunctions2.h"
#include "QarIAlias.h"
#include "QarIOmiSet.h"
#include "QarIParmValuator.h"
#include "QarISpecAttribute.h"
#include "QarITechnoLinkable.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarSpecAttrKey.h"
#include "QarosNameOf.h"
#include "QarosProduct.h"
#include "QarosPublication.h"

// Places

QarIParmPublisher_var QarZebParmServices::GetLocalLiteralsRoot(const QarISpecObject_var& feature,
                                                               const QarIContainer_var& container)
{
    // The feature has precedence; the container is asked when the feature is null or lies in no
    // document.
    QarDocument* document = GetDocument(feature);
    if (!document) document = GetDocument(container);
    return document ? document->GetLiteralsRoot() : QarIParmPublisher_var();
}

QarISpecObject_var QarZebParmServices::GetRootFather(const QarISpecObject_var& feature)
{
    // Moves up while there is a father, so it ends on the last feature found and not on null. A
    // null feature stays null.
    QarISpecObject_var top = feature;
    while (const QarISpecObject_var father = top ? top->GetFather() : QarISpecObject_var()) top = father;
    return top;
}

QarISpecObject_var QarZebParmServices::GetNearestNamed(const QarISpecObject_var& feature)
{
    // The father is tested before the step up, which keeps the top feature when no name is found.
    QarISpecObject_var named = feature;
    while (named && !named->GetDisplayName().GetLengthInChar() && named->GetFather()) named = named->GetFather();
    return named;
}

QarDocument* QarZebParmServices::GetDocument(const QarILinkableObject_var& object)
{
    return object ? object->GetDocument() : nullptr;
}

// The named container wins. Otherwise the result is the container of the root itself, or null when
// the root is no feature.
QarBaseUnknown_var QarZebParmServices::GetFactory(const QarBaseUnknown_var& root, const QarUnicodeString& name)
{
    const QarDocument* document = GetDocument(root);
    if (QarContainer* named = document ? document->FindContainer(name) : nullptr) return named;
    const QarISpecObject_var feature = root;
    return feature ? feature->GetFeatContainer() : QarIContainer_var();
}

// Names

QarUnicodeString QarZebParmServices::GetObjectPathname(const QarBaseUnknown_var& object,
                                                       const QarIParmPublisher_var& publisher)
{
    if (!object) return "";
    // The naming manager alone can give a path relative to the publisher. Without it the publisher
    // is ignored, and the object's own name comes from the first interface it answers: parameter,
    // naming, then alias.
    if (const QarIJuxNamingManager_var names = QarGlobalFunctions2::GetNamingManager())
        return names->GetName(object, publisher, 0, 1, nullptr);
    if (const QarIZebParm_var parameter = object) return parameter->Name();
    if (const QarIZebNaming_var named = object) return named->Name();
    const QarIAlias_var feature = object;
    return feature ? feature->GetAlias() : QarUnicodeString();
}

namespace
{
// Tells whether there was a name, as a length of 0 converts to false.
template <class Named>
bool AppendName(const QarVar<Named>& object, QarUnicodeString& path)
{
    const QarUnicodeString name = QarosNameOf(object);
    path += name;
    return name.GetLengthInChar();
}
} // namespace

HRESULT QarZebParmServices::ComputePublicationName(QarUnicodeString& name, const QarBaseUnknown_var& object,
                                                   const QarListPtrQarITechnoLinkable& products)
{
    // Built aside so that the caller's name stays as it was when a nameless product or publication
    // ends the work with E_FAIL.
    QarUnicodeString path;
    for (QarITechnoLinkable* product : products) {
        if (!AppendName(QarosProduct_var(product), path)) return E_FAIL;
        // The separator follows each product, so products A and B with publication P give A\B\P,
        // and no products give just P.
        path += "\\";
    }
    if (!AppendName(QarosPublication_var(object), path)) return E_FAIL;
    name = path;
    return S_OK;
}

// Reader and writer both take the key from here, which keeps them on the same attribute.
static QarISpecAttrKey_var VariableNameKey() { return QarSpecAttrKey::Get("_VariableName", TCText); }

QarUnicodeString QarZebParmServices::GetVariableName(const QarISpecObject_var& feature)
{
    const QarISpecAttrAccess_var access = feature;
    return access ? access->GetString(VariableNameKey()) : QarUnicodeString();
}

void QarZebParmServices::SetVariableName(const QarBaseUnknown_var& object, const QarUnicodeString& name)
{
    const QarISpecObject_var feature = object;
    // A volatile parameter is no feature and has no attribute to hold the name, so the call does
    // nothing.
    if (!feature) return;
    // Added first so that the attribute exists when the text is written.
    feature->AddAttribute(VariableNameKey()->GetName(), TCText);
    QarISpecAttrAccess_var(feature)->SetString(VariableNameKey(), name);
}

// Parameters

QarIZebParm_var QarZebParmServices::BasicParameterCreation(const QarUnicodeString& typeName,
                                                           const QarUnicodeString& name, const QarUnicodeString& value,
                                                           const QarIParmPublisher_var& publisher)
{
    const QarIZebType_var type = QarParmDictionary::FindType(typeName);
    const QarIZebParmFactory_var factory = publisher ? publisher->GetContainer() : QarIContainer_var();
    // A null publisher yields no factory, so it ends in null here like an unknown type, with
    // nothing appended.
    const QarIZebParm_var made = type && factory ? factory->CreateParm(type, name) : QarIZebParm_var();
    if (!made) return NULL_var;
    // The value goes in before Append, so the publisher receives a parameter that already has it.
    if (value.GetLengthInChar()) made->Valuate(value);
    publisher->Append(made);
    return made;
}

// A null relation takes the place of the present one. Objects that are no parameters are ignored.
void QarZebParmServices::FreeValuating(const QarBaseUnknown_var& parameter)
{
    if (const QarIZebParm_var valuated = parameter) valuated->SetRelation(NULL_var, QarZeb::False);
}

// Called for its effect on the dictionary; the result isn't needed.
void QarZebParmServices::ForceDictionaryInit() { QarGlobalFunctions::GetTypeDictionary(); }

// The raw pointer carries a reference that the caller must release, as IsAExternalLink does
// through QarTake.
QarIOmiSet* QarZebParmServices::GetClusterSet(const QarBaseUnknown_var& object)
{
    return QarGive(QarIOmiSet_var(object));
}

HRESULT QarZebParmServices::IsAExternalLink(const QarBaseUnknown_var& pointing, const QarBaseUnknown_var& object)
{
    // QarTake takes over the references, so they are released on return whatever the outcome.
    const auto from = QarTake(GetClusterSet(pointing)), to = QarTake(GetClusterSet(object));
    // Two objects in the same set give E_FAIL, as does one without a set.
    return from && to && from != to ? S_OK : E_FAIL;
}
