/*
 * Answers questions about parameters and features by converting the handle to the interface that
 * knows the answer. A null argument and an object without that interface therefore end alike, in
 * null, 0 or E_FAIL. Functions that return a list pointer allocate the list and leave its deletion
 * to the caller. Writing goes through QarZeb_SetSpecObject, also for a replacement, so the choice
 * between link and object is made in one place.
 */
#include "QarZebParmFunctions.h"

#include "QarIContainer.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttrTechno.h"
#include "QarZebParmTechno.h"

#include <memory>

// A volatile parameter is no feature and gives null, just as a feature at the top of its chain
// does; the result doesn't tell the two apart.
QarISpecObject_var QarZeb_GetFather(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var feature = parameter;
    return feature ? feature->GetFather() : QarISpecObject_var();
}

QarIContainer_var QarZeb_GetFeatContainer(const QarBaseUnknown_var& object)
{
    const QarISpecObject_var feature = object;
    return feature ? feature->GetFeatContainer() : QarIContainer_var();
}

QarCallbackManager* QarZeb_GetCallbackManager(const QarIZebParm_var& parameter, int)
{
    const QarIParmEvents_var events = parameter;
    return events ? events->GetCallbackManager() : nullptr;
}

// Tests the implementing class and not an interface. The null test must come first because GetImpl
// is called on the parameter.
int QarZeb_IsTechno(const QarIZebParm_var& parameter)
{
    return parameter && QarCast<QarZebParmTechno>(parameter->GetImpl());
}

// Children

using GetChildren = void (QarIParmPublisher::*)(const char* interfaceName, QarListValQarISpecObject_var& children);

// Shared by both child functions, which differ in the publisher method they pass in. A null
// publisher gives an empty list, not null, so callers can iterate without a test but must still
// delete it.
static QarListValQarBaseUnknown_var* ListChildren(const QarIParmPublisher_var& publisher, const char* interfaceName,
                                                  GetChildren operation)
{
    QarListValQarISpecObject_var children;
    if (publisher) ((*publisher).*operation)(interfaceName, children);
    auto* list = new QarListValQarBaseUnknown_var;
    for (const QarISpecObject_var& child : children) list->Append(child);
    return list;
}

QarListValQarBaseUnknown_var* QarZeb_GetDirectChildren1(const QarIParmPublisher_var& publisher,
                                                        const char* interfaceName)
{
    return ListChildren(publisher, interfaceName, &QarIParmPublisher::GetDirectChildren);
}

QarListValQarBaseUnknown_var* QarZeb_GetAllChildren1(const QarIParmPublisher_var& publisher, const char* interfaceName)
{
    return ListChildren(publisher, interfaceName, &QarIParmPublisher::GetAllChildren);
}

// Objects in attributes

HRESULT QarZeb_GetSpecObject(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key,
                             QarBaseUnknown_var& object, int position)
{
    // The caller's handle is overwritten on failure too: it becomes null and doesn't keep its
    // former object.
    object = access ? access->GetObject(key, position) : NULL_var;
    return object ? S_OK : E_FAIL;
}

// What another product publishes is stored as the link to it, where the feature can have such links.
HRESULT QarZeb_SetSpecObject(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key,
                             const QarBaseUnknown_var& object, int position)
{
    // The cast needs an implementation to look at, so a null object skips it and goes on to
    // SetObject below.
    if (const auto* published = object ? QarCast<QarZebParmTechno>(object->GetImpl()) : nullptr)
        if (const QarISpecAttrTechno_var links = access)
            return links->SetLinkText(key, position, published->GetTechnicalPath());
    // Reached by ordinary and null objects, and by published ones whose feature can't hold link
    // texts.
    return access ? access->SetObject(key, object, position) : E_FAIL;
}

HRESULT QarZeb_ReplaceSpecObject(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key,
                                 const QarBaseUnknown_var& object, int position)
{
    // Positions count from 1. With three entries, 1 to 3 pass while 0 and 4 give E_FAIL. Refusing
    // 0 matters because QarZeb_SetSpecObject would append there and make the list longer.
    const bool isThere = access && position > 0 && position <= access->GetListSize(key);
    return isThere ? QarZeb_SetSpecObject(access, key, object, position) : E_FAIL;
}

QarListValQarBaseUnknown_var* QarZeb_ListSpecObjects(const QarISpecAttrAccess_var& access,
                                                     const QarISpecAttrKey_var& key, const IID& id)
{
    // Owned here until something is found; an empty list is deleted on return and null goes out
    // instead.
    auto list = std::make_unique<QarListValQarBaseUnknown_var>();
    const int size = access ? access->GetListSize(key) : 0;
    // Empty places and objects without the interface are skipped, so an index in the result isn't
    // a position in the attribute. If the second of three doesn't answer, the third object comes
    // out second.
    for (int i = 1; i <= size; ++i)
        if (const QarBaseUnknown_var object = access->GetObject(key, i); object && object->FindInterface(id))
            list->Append(object);
    return list->Size() ? list.release() : nullptr;
}

// The HRESULT can be dropped since a failure leaves the object null. The position stays at its
// default of 0.
QarBaseUnknown_var QarZeb_GetSpecObjectAtt(const QarISpecObject_var& feature, const QarISpecAttribute_var& attribute)
{
    QarBaseUnknown_var object;
    if (attribute) QarZeb_GetSpecObject(feature, attribute->GetKey(), object);
    return object;
}

// The conversion on return also gives null when the stored object is no parameter.
QarIZebParm_var QarZeb_GetParm(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key, int)
{
    return access ? access->GetObject(key) : NULL_var;
}
