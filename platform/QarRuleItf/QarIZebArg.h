#pragma once

#include "QarKnowledgeInterfaces.h"

// An argument of a signature: one typed slot with a direction.
class QarIZebArg : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebArg)

    // Joined with OR. Other stored values must survive.
    enum Mode : int { Undefined = 0, In = 1, Out = 2, InOut = 3 };

    // May be empty.
    virtual QarUnicodeString Name() const = 0;
    virtual void Rename(const QarUnicodeString& name) = 0;
    // Name, mode, displayed name of the type.
    virtual QarUnicodeString Show() const = 0;
    virtual QarIZebType_var Type() const = 0;
    virtual Mode GetMode() const = 0;
    virtual void SetMode(Mode mode) = 0;
};
