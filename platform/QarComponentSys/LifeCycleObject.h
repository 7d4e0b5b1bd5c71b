#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(LifeCycleObject);

// Ends an object that lives in a document. Answered by every feature.
class LifeCycleObject : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(LifeCycleObject)
    // 0: deletes the object and the children that it owns, with its deletion event. Not 0: its document closes.
    virtual HRESULT remove(int closing) = 0;
};

// Deletes it with its children. Nothing for null.
inline void QarDelete(const LifeCycleObject_var& object)
{
    if (object) object->remove(0);
}
