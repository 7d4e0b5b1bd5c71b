/*
 * Works on the features of a document: deletes them, detaches them from their sets and looks
 * through their ancestors. The functions take general objects and convert them first, and an
 * object that is no feature becomes null, which the callers learn as a failure, a zero or no
 * effect.
 */
#include "QarZebServices.h"

#include "LifeCycleObject.h"
#include "QarDocument.h"
#include "QarIContainer.h"
#include "QarICutAndPastable.h"
#include "QarIRedrawEvent.h"
#include "QarNotificationClass.h"
#include "QarZebParmServices.h"

HRESULT QarZebServices::DeleteObject(const QarBaseUnknown_var& object)
{
    const QarISpecObject_var feature = object;
    if (!feature) return E_FAIL;
    if (feature->GetFather()) {
        const QarICutAndPastable_var container = feature->GetFeatContainer();
        QarListValQarBaseUnknown_var boundary;
        // A feature with a father goes together with all that the container counts to its
        // boundary. An empty boundary is a failure, as nothing could be removed.
        if (!container || FAILED(container->ExtractBoundary({feature}, boundary)) || !boundary.Size()) return E_FAIL;
        container->Remove(boundary);
    } else if (const LifeCycleObject_var alone = feature)
        alone->remove(0);
    // The handle itself tells whether the deletion worked: if it still refers to a feature, the
    // result is E_FAIL, whatever the calls above did.
    return feature->IsNull() ? S_OK : E_FAIL;
}

void QarZebServices::RemoveFromRelationSet(const QarBaseUnknown_var& object, int)
{
    const QarISpecObject_var feature = object;
    const QarIParmPublisher_var set = feature ? feature->GetFather() : QarISpecObject_var();
    if (!set) return;
    set->RemoveChild(feature);
    QarRedraw(set);
}

int QarZebServices::IsSpecUnderUdF(const QarBaseUnknown_var& object)
{
    QarBaseUnknown_var instance;
    return IsSpecUnderUdF(object, instance);
}

int QarZebServices::IsSpecUnderUdF(const QarBaseUnknown_var& object, QarBaseUnknown_var& instance)
{
    const QarISpecObject_var feature = object;
    // Starts at the father, so a UdfFeature doesn't count as being under itself. With several
    // around the object, the nearest is found.
    QarISpecObject_var father = feature ? feature->GetFather() : QarISpecObject_var();
    while (father && !father->GetImpl(0)->IsAKindOf("UdfFeature")) father = father->GetFather();
    // Without a match, the caller's instance keeps its old value.
    if (father) instance = father;
    return bool(father);
}

void QarZebServices::ConvertListBUtoSO(const QarListValQarBaseUnknown_var& objects,
                                       QarListValQarISpecObject_var& features)
{
    // An entry that is no feature is handed on as null and not left out.
    for (const QarISpecObject_var feature : objects) features.Append(feature);
}

const char* QarZebServices::ParameterChangedAndRelationsEvaluated()
{
    return QarNotificationClass("QarZebServicesParameterChangedAndRelationsEvaluatedEvt");
}
