#include "QarZebServices.h"

#include "LifeCycleObject.h"
#include "QarISpecObject.h"

HRESULT QarZebServices::DeleteObject(const QarBaseUnknown_var& object)
{
    const QarISpecObject_var feature = object;
    const LifeCycleObject_var removed = feature;
    if (!removed || FAILED(removed->remove(0))) return E_FAIL;
    return feature->IsNull() ? S_OK : E_FAIL;
}
