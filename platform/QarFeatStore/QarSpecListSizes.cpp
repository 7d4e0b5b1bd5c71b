/*
 * Reports the sizes of attributes, with 0 where the handle gives no object to ask.
 */
#include "QarSpecListSizes.h"

#include "QarISpecAttrAccess.h"
#include "QarSpecObject.h"

int QarSpecGetListAnySize(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key, int& resolved,
                          int& unresolved)
{
    const QarSpecObject* object = QarSpecObject::Of(feature);
    const int size = object ? object->GetListSize(key) : 0;
    resolved = object ? object->CountResolved(key) : 0;
    // With 5 entries of which 3 resolve, resolved is 3 and unresolved 2.
    unresolved = size - resolved;
    return size;
}

int QarSpec_ListSize(const QarBaseUnknown_var& feature, const QarISpecAttrKey_var& key)
{
    const QarISpecAttrAccess_var access = feature;
    return access ? access->GetListSize(key) : 0;
}
