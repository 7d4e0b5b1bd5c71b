#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarISpecFollower);

// Answered by an extension that keeps its own picture of what the feature's attributes hold.
class QarISpecFollower : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecFollower)

    // Undo or redo has put other values into the attributes.
    virtual void AttributesChanged() = 0;
    // The feature was made as a copy of another one: with copies of its components, and the same references.
    virtual void Copied() {}
    // The feature is being deleted; it can still be read.
    virtual void BeingDeleted() = 0;
};
