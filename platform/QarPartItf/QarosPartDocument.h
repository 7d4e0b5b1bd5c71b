#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarosPartDocument);

// A document of a part, as automation sees it.
class QarosPartDocument : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosPartDocument)

    // The root feature, with one reference for the caller.
    virtual HRESULT get_Part(QarBaseUnknown*& part) = 0;
};
