#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIOleInsertedObject);

// The link to a workbook as what its program edits.
class QarIOleInsertedObject : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIOleInsertedObject)

    // Opens the workbook in its program.
    virtual HRESULT Edit() = 0;
    // Its events come from now on, or no longer.
    virtual void Connect() = 0;
    virtual void Disconnect() = 0;
};
