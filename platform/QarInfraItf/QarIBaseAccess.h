#pragma once

#include "QarBaseDispatch.h"

QAR_INTERFACE(QarIBaseAccess);

// Optional on a component: tells the one automation object that stands for it.
class QarIBaseAccess : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBaseAccess)

    // With one reference for the caller.
    virtual HRESULT GetAutomationObject(QarBaseDispatch*& object) = 0;
};

// Through which scripts see the object. Null when they can't.
inline QarBaseDispatch_var QarAutomationObjectOf(const QarBaseUnknown_var& object)
{
    QarBaseDispatch* found = nullptr;
    if (const QarIBaseAccess_var access = object) access->GetAutomationObject(found);
    return found ? QarTake(found) : QarBaseDispatch_var(object);
}
