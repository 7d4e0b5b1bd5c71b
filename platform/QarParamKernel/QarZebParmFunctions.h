#pragma once

#include "QarCallbackManager.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"

// Where a parameter lies, and what it is, whatever its value.

// Feature that owns it, or null.
QarISpecObject_var QarZeb_GetFather(const QarIZebParm_var& parameter);
// Container of a parameter or another feature.
QarIContainer_var QarZeb_GetFeatContainer(const QarBaseUnknown_var& object);
// That of its events.
QarCallbackManager* QarZeb_GetCallbackManager(const QarIZebParm_var& parameter, int);
// In no document. Volatile parameters are compared by value, others by identity.
inline int QarZeb_IsVolatile(const QarIZebParm_var& parameter) { return !QarISpecObject_var(parameter); }
// Stands for a parameter that another product publishes.
int QarZeb_IsTechno(const QarIZebParm_var& parameter);
// Whether it is stored without being a feature, which no parameter is here.
inline int QarZeb_IsNewLitt(const QarIZebParm_var&) { return 0; }
// The attribute behind such a parameter.
inline QarISpecAttrKey_var QarZeb_GetObjKey(const QarIZebParm_var&) { return NULL_var; }

// New lists of what the publisher's operation of that name appends.
QarListValQarBaseUnknown_var* QarZeb_GetDirectChildren1(const QarIParmPublisher_var& publisher,
                                                        const char* interfaceName);
QarListValQarBaseUnknown_var* QarZeb_GetAllChildren1(const QarIParmPublisher_var& publisher, const char* interfaceName);

// Objects in the attributes of a feature. A parameter that is no feature reads back as that parameter. E_FAIL and null
// for a place without object.

HRESULT QarZeb_GetSpecObject(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key,
                             QarBaseUnknown_var& object, int position = 0);
// 0 appends to a list.
HRESULT QarZeb_SetSpecObject(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key,
                             const QarBaseUnknown_var& object, int position);
HRESULT QarZeb_ReplaceSpecObject(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key,
                                 const QarBaseUnknown_var& object, int position);
// New list of those that answer the interface, in order. Null when there is none.
QarListValQarBaseUnknown_var* QarZeb_ListSpecObjects(const QarISpecAttrAccess_var& access,
                                                     const QarISpecAttrKey_var& key, const IID& id);
QarBaseUnknown_var QarZeb_GetSpecObjectAtt(const QarISpecObject_var& feature, const QarISpecAttribute_var& attribute);
QarIZebParm_var QarZeb_GetParm(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key, int);
