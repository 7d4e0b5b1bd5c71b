/*
 * Makes a parameter of the object type in a container and lets it point at an object if one is
 * given.
 */
#include "QarJUXPointerServices.h"

#include "QarZebContext.h"
#include "QarZebParmAdapter.h"

HRESULT QarJUXPointerServices::CreatePointerCont(const QarIContainer_var& container, const QarUnicodeString& name, int,
                                                 const QarUnicodeString&, const QarBaseUnknown_var& object,
                                                 QarIZebParm_var& parameter)
{
    // The kind and the type name have no influence; without a container the call fails and the
    // parameter is null.
    parameter = container ? QarZebParmAdapter::Make(container, QarZebContext::ObjectType, name) : NULL_var;
    if (!parameter) return E_FAIL;
    if (object) parameter->ValuateObject(object);
    return S_OK;
}
