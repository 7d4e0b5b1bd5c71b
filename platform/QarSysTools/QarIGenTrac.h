#pragma once

#include "QarBaseDispatch.h"
#include "QarICallTrac2.h"

QAR_INTERFACE(QarIGenTrac);

// Optional on the parent of an automation object.
class QarIGenTrac : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIGenTrac)

    // The call by which a script reaches the object, with one reference for the caller. Null when there is none.
    virtual QarICallTrac2* GiveTrace(QarBaseDispatch* object) = 0;
};
