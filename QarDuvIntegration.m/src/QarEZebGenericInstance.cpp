/*
 * Tells which type an object has for texts and which types it supports. Type looks the object's
 * type name up in a fixed package and falls back to the general feature type, and IsSupporting
 * tries that answer before it turns to the adapter beneath.
 */
#include "QarEZebGenericInstance.h"

#include "QarGlobalFunctions.h"
#include "QarISpecObject.h"
#include "QarITypeDictionary.h"
#include "QarParmDictionary.h"

static QarIType_var Find(const QarUnicodeString& typeName, const QarUnicodeString& packageName)
{
    QarIType_var type;
    QarGlobalFunctions::GetTypeDictionary()->LookupTypeInPackage(typeName, packageName, type);
    return type;
}

QarIType* QarEZebGenericInstance::ChercherTypePackage(const QarUnicodeString& typeName,
                                                      const QarUnicodeString& packageName) const
{
    const QarIType_var type = Find(typeName, packageName);
    // An unknown name gives the feature type, so callers can't tell it from a name that was found.
    return QarGive(type ? type : QarIType_var(QarParmDictionary::FeatureType));
}

QarIType* QarEZebGenericInstance::Type() const
{
    if (!TypeName()) return QarZebInstanceAdapter::Type();
    // Just a type that was found is kept. After a miss the next call searches again, so a type
    // declared later is still found.
    if (!type_) type_ = Find(TypeName(), "Pellam");
    return QarGive(type_ ? type_ : QarIType_var(QarParmDictionary::FeatureType));
}

QarIZebType_var QarEZebGenericInstance::GetType()
{
    const QarIInstance_var instance = GetImpl(0);
    return instance ? QarIZebType_var(QarTake(instance->Type())) : NULL_var;
}

// Mostly asked for the type that texts know, which is found faster than the late type.
QarIInstance* QarEZebGenericInstance::IsSupporting(const QarIType_var& type) const
{
    const QarIType_var known = QarTake(Type());
    if (type && known && known->IsaSortOf(type)) return QarGive(QarIInstance_var(Instance()));
    return QarZebInstanceAdapter::IsSupporting(type);
}

HRESULT QarEZebGenericInstance::ListSupportedTypes(QarListValQarIType_var& types) const
{
    const QarISpecObject_var feature = GetImpl(0);
    // The start-up goes ahead of the adapter's types; an object without one adds nothing here.
    if (const QarIType_var lateType = feature ? feature->GetStartUp() : feature) types.Append(lateType);
    return QarZebInstanceAdapter::ListSupportedTypes(types);
}
