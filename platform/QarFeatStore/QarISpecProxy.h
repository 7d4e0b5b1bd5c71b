#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarISpecProxy);

// What documents tell the features that stand for others.
class QarISpecProxy : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecProxy)

    // Whether anybody has counted a reference, or a list holds it. Another one isn't saved.
    virtual bool IsUsed() const = 0;
    // The proxy is going to be saved, or its target to close: what the target shows now is kept.
    virtual void KeepTarget() = 0;
    // The target's document was opened or closed.
    virtual void TargetMoved() = 0;
    // Not when the target only isn't there since its document is closed.
    virtual bool IsTargetDeleted() const = 0;
    // When it has last found the target with another value than that had before: as QarSession::Changes counts.
    virtual unsigned FoundChangeAt() const = 0;
};
