/*
 * Finds the name of one object by trying three sources in turn: parameter name or role, custom
 * name, alias. The first source that applies decides, even if what it gives is empty.
 */
#include "QarJuxLocalName.h"

#include "QarAttributeInfos.h"
#include "QarEnvironment.h"
#include "QarIAlias.h"
#include "QarIAttributesDescription.h"
#include "QarIInstance.h"
#include "QarIJuxCustomNaming.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebFeature.h"
#include "QarIZebParm.h"
#include "QarParmDictionary.h"
#include "QarZebValueServices.h"

#include <memory>

namespace
{
// One that stands for a feature is named like that.
bool IsNamedAsParameter(const QarIZebParm_var& parameter)
{
    // A parameter that is also a feature is excluded unless it is a list.
    if (!parameter || (QarIZebFeature_var(parameter) && !QarIList_var(parameter))) return false;
    // Until FeatureType is set up no type can be compared with it, and the parameter counts as an
    // ordinary one.
    if (!QarParmDictionary::FeatureType || !parameter->Type()->IsaKindOf(QarParmDictionary::FeatureType)) return true;
    const QarISpecObject_var feature = parameter;
    // Enumerations keep their parameter name although their type is a kind of feature.
    return feature && feature->IsSubTypeOf("Enumere");
}

// Falls back to the role as written when the owner is no instance or its type lacks such an
// attribute.
QarUnicodeString InLanguageOfUser(const QarUnicodeString& role, const QarBaseUnknown_var& owner)
{
    const QarIInstance_var instance = owner;
    const QarIAttributesDescription_var type = instance ? QarTake(instance->Type()) : QarIType_var();
    const std::unique_ptr<const QarAttributeInfos> attribute(type ? type->FindByName(role) : nullptr);
    return attribute ? attribute->NLSName() : role;
}

QarUnicodeString RoleOf(const QarIZebParm_var& parameter, const QarBaseUnknown_var& hider)
{
    // Read once per process; later changes of the environment have no effect.
    static const bool keepsQuotes = QarGetEnv("DontRemoveQuotesInsideNames");
    const QarUnicodeString written = parameter->Role(NULL_var),
                           role = keepsQuotes ? written : QarZebValueServices::SuppressBackQuote(written);
    const bool isOfUserFeature = hider && hider->GetImpl(0)->IsA() == std::string_view("UdfFeature");
    return isOfUserFeature ? InLanguageOfUser(role, hider) : role;
}
} // namespace

QarUnicodeString QarJuxLocalName(const QarBaseUnknown_var& object, const QarBaseUnknown_var& hider)
{
    if (const QarIZebParm_var parameter = object; IsNamedAsParameter(parameter))
        return parameter->IsNamed() ? parameter->Name() : RoleOf(parameter, hider);
    // A default relation set without cluster ends here with an empty name, and its alias isn't
    // tried.
    if (const QarIJuxCustomNaming_var custom = object; custom && custom->HasCustomName())
        return custom->GetCustomName();
    const QarIAlias_var named = object;
    return named ? named->GetAlias() : QarUnicodeString();
}
