#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarosPublication);

// What a product shows to others under a name: one of its parameters or features.
class QarosPublication : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosPublication)

    // As the user sees it; freed by the caller.
    virtual HRESULT get_Name(BSTR& name) = 0;
    // With one reference for the caller, or null.
    virtual HRESULT get_ValuedObject(QarBaseUnknown*& object) = 0;
};
